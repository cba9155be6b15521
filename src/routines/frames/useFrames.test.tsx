// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Frame } from '../../lib/busyTime'
import { alone } from '../household.fixture'
import { fieldsOfFrame } from './frameFields'
import type { frameDayStep } from './frameRules'
import { useFrames } from './useFrames'

const today = '2026-03-11'
const frame = (id: string, fields = {}): Frame => ({ ...fieldsOfFrame(), id, label: id, ...fields })
/**
 * Takes the place of the undo history: the tests fetch the last step pushed here and run it
 * themselves.
 */
const pushUndoAction = vi.fn<(step: ReturnType<typeof frameDayStep>) => void>()

/**
 * The data counts as loaded, so expired frames are removed within this act, before the hook is
 * returned.
 */
function open(frames: Frame[]) {
  const input = { ...alone, today, dataLoaded: true, hrOwner: 'ann', pushUndoAction, playUISound() {} }
  const { result } = renderHook(() => useFrames(input))
  act(() => result.current.setGtdFrames(frames))
  return result
}
const idsOf = (hook: ReturnType<typeof open>) => hook.current.gtdFrames.map(({ id }) => id)

// Deleted ids are written to localStorage and would otherwise reach the next test.
beforeEach(() => localStorage.clear())
// Brings back the real localStorage after the test that replaces it, and forgets the steps that
// were pushed.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.clearAllMocks()
})

test('a day that was skipped comes back by undo; what has changed since stays', () => {
  const hook = open([frame('work', { exceptions: { [today]: { start: '10:00' } } })])
  act(() => hook.current.skipFrameForDay('work', today))
  // Skipping adds to the exception of that date; the moved start stays beneath it.
  expect(hook.current.gtdFrames[0]?.exceptions).toEqual({ [today]: { start: '10:00', deleted: true } })
  // A change from elsewhere after the skip. Undo may touch only the exception, so the new label
  // has to survive.
  act(() => hook.current.setGtdFrames(frames => frames.map(other => ({ ...other, label: 'Deep work' }))))
  const step = pushUndoAction.mock.lastCall?.[0]
  act(() => expect(step?.undo()).toEqual({ ok: true }))
  expect(hook.current.gtdFrames[0]).toMatchObject({ label: 'Deep work', exceptions: { [today]: { start: '10:00' } } })
  expect(hook.current.gtdFrames[0]?.exceptions?.[today]).not.toHaveProperty('deleted')
  act(() => expect(step?.redo()).toEqual({ ok: true }))
  expect(hook.current.gtdFrames[0]?.exceptions?.[today]).toMatchObject({ deleted: true })
  act(() => hook.current.setGtdFrames([]))
  // The frame is gone, so the step has nothing to write to and says so.
  act(() => expect(step?.undo()).toEqual({ ok: false }))
})

test('new frames get an id and an owner, changed ones a later stamp', () => {
  // Far ahead of the clock, so the present time would be an earlier stamp. The next one is
  // therefore a millisecond after this one.
  const lastModified = '2099-01-01T00:00:00.000Z'
  const hook = open([frame('work', { lastModified, ownerSyncId: 'bob' })])
  act(() => hook.current.saveFrame({ ...frame('work', { lastModified, ownerSyncId: 'bob' }), color: 'bg-teal-200' }))
  act(() => hook.current.saveFrame({ ...frame('x'), id: undefined }))
  // The changed frame keeps its owner, while the new one gets hrOwner. An id from randomUUID has
  // 36 characters.
  expect(hook.current.gtdFrames).toMatchObject([
    { id: 'work', color: 'bg-teal-200', ownerSyncId: 'bob', lastModified: '2099-01-01T00:00:00.001Z' },
    { id: expect.stringMatching(/.{36}/), ownerSyncId: 'ann' },
  ])
})

test('a saved frame goes back by undo, but not what another window has changed in it', () => {
  const hook = open([frame('work')])
  // Looks up the last step at each call, so it undoes whichever save came last.
  const undo = () => act(() => expect(pushUndoAction.mock.lastCall?.[0].undo()).toEqual({ ok: true }))
  act(() => hook.current.saveFrame({ ...frame('work'), color: 'bg-teal-200' }))
  act(() => hook.current.setGtdFrames(frames => frames.map(other => ({ ...other, label: 'Deep work' }))))
  undo()
  // Only the colour was saved, so only the colour goes back.
  expect(hook.current.gtdFrames).toMatchObject([{ color: frame('work').color, label: 'Deep work' }])
  act(() => hook.current.saveFrame({ ...frame('x'), id: undefined }))
  undo()
  expect(idsOf(hook)).toEqual(['work'])
  act(() => expect(pushUndoAction.mock.lastCall?.[0].redo()).toEqual({ ok: true }))
  // Redo puts the frame that undo took away back into the list.
  expect(hook.current.gtdFrames).toMatchObject([{ id: 'work' }, { label: 'x' }])
})

test('old frames of one day are deleted for all devices, but none while the store is full', () => {
  // Ten days before today, and so past the week for which such frames are kept.
  const old = frame('old', { singleDate: '2026-03-01' })
  expect(idsOf(open([old, frame('work')]))).toEqual(['work'])
  expect(JSON.parse(localStorage.getItem('dar-adarave-deleted-frame-ids') ?? '')).toHaveProperty('old')

  // Each write fails as it does in a full store.
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem })
  const hook = open([old, frame('work')])
  act(() => expect(hook.current.deleteFrame('work')).toBe(false))
  // The old frame is still there for the same reason: its deletion couldn't be recorded either
  // when the hook was opened.
  expect(idsOf(hook)).toEqual(['old', 'work'])
})
