// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UndoStep } from '../../lib/undoStep'
import { alone } from '../household.fixture'
import { isLocalEditGuardActive } from './dayReset'
import { useRoutines } from './useRoutines'

const yesterday = '2024-05-09'
const today = '2024-05-10'
/**
 * Local midnight written in UTC, the form in which the stamps are stored.
 */
const midnight = new Date(2024, 4, 10).toISOString()

// Fifteen seconds into the new day, whatever date a test passes as today. The faked clock stands
// still unless a test moves it.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2024, 4, 10, 0, 0, 15) })
})
afterEach(() => {
  vi.useRealTimers()
})

const pushUndoAction = vi.fn<(step: UndoStep) => void>()

/**
 * The argument is the date that the application's clock shows at first, which may lag behind the
 * device's. State goes in and out through the storage slices, as text.
 */
function start(firstDay = today) {
  const { result, rerender } = renderHook(
    day => useRoutines({ ...alone, today: day, playUISound() {}, pushUndoAction }),
    {
      initialProps: firstDay,
    },
  )
  const slice = (name: string) => result.current.slices.find(({ key }) => key === `dar-adarave-${name}`)
  const load = (stored: Record<string, unknown>) =>
    act(() => {
      // All values are loaded within one act, so the effect that may begin a new day sees them
      // together.
      for (const [name, value] of Object.entries(stored)) {
        slice(name)?.load(typeof value === 'string' ? value : JSON.stringify(value))
      }
    })
  const stored = (name: string) => JSON.parse(slice(name)?.text() ?? 'null')
  return { result, rerender, load, stored }
}

const stretch = { id: 'a', name: 'Stretch', bucket: 'everyday', isAllDay: true }

test('a planner last open yesterday begins the day with an empty list, cleared as of midnight', () => {
  const { result, load, stored } = start()
  // The stored date replaces the initial one and differs from today, which makes the effect clear
  // the day.
  load({ 'routines-date': yesterday, 'today-routines': [stretch], 'routine-completions': { a: yesterday } })
  expect(result.current.todayRoutines).toEqual([])
  expect(result.current.routinesDate).toBe(today)
  expect(stored('removed-today-routine-ids')).toEqual({ a: midnight })
  expect(isLocalEditGuardActive(new Date())).toBe(true)
  // The guard lasts 2000 ms from the start of the day, so at 2001 it is over.
  expect(isLocalEditGuardActive(new Date(Date.now() + 2001))).toBe(false)
})

// The hook starts with yesterday as its date, so nothing is cleared until it is rendered with
// today.
test('the same happens when the clock passes midnight', () => {
  const { result, rerender, load, stored } = start(yesterday)
  load({ 'today-routines': [stretch], 'routine-completions': { a: yesterday, b: today } })
  load({ 'routine-completion-timestamps': { a: '2024-05-09T10:00:00.000Z' } })
  expect(result.current.todayRoutines).toHaveLength(1)
  rerender(today)
  expect(result.current.todayRoutines).toEqual([])
  expect(result.current.routineCompletions).toEqual({ b: today })
  // The stamp of a is older than midnight and b has none, so both are raised to midnight, though
  // only the completion of b is kept.
  expect(stored('routine-completion-timestamps')).toEqual({ a: midnight, b: midnight })
})

// The first press finds another date on the device, so it only begins the day. The effect then
// sees that routinesDate matches the device and does not clear a second time.
test('a press on yesterday’s routine begins the new day, and ticks nothing in it', () => {
  const { result, load } = start(yesterday)
  load({ 'today-routines': [stretch] })
  act(() => result.current.toggleRoutineCompletion('a'))
  expect(result.current).toMatchObject({ routinesDate: today, todayRoutines: [], routineCompletions: {} })
})

// The date of this window's clock differs from the loaded one, but the device agrees with the
// loaded one, so the list is kept.
test('a window whose clock has yet to tick leaves alone the day that another has begun', () => {
  const { result, load } = start(yesterday)
  load({ 'routines-date': today, 'today-routines': [stretch] })
  expect(result.current).toMatchObject({ routinesDate: today, todayRoutines: [stretch] })
})

test('today’s list stays, and a routine is ticked, unticked and given a time', () => {
  const { result, load, stored } = start()
  load({ 'routines-date': today, 'today-routines': [stretch] })
  act(() => result.current.toggleRoutineCompletion('a'))
  expect(result.current.routineCompletions).toEqual({ a: today })
  act(() => result.current.toggleRoutineCompletion('a'))
  expect(result.current.routineCompletions).toEqual({})
  // Unticking removes the completion but leaves a stamp, and that stamp is newer than midnight.
  expect(stored('routine-completion-timestamps').a > midnight).toBe(true)
  act(() => result.current.scheduleRoutineAt('a', '07:30'))
  // The routine has no duration of its own, so scheduling gives it the default 15.
  expect(result.current.todayRoutines).toMatchObject([{ startTime: '07:30', isAllDay: false, duration: 15 }])
})

test('a deleted routine returns to its place by undo, also among those of today, and a merge leaves it there', () => {
  const { result, load, stored } = start()
  const everyday = ['a', 'b'].map(id => ({ id, name: id, lastModified: midnight }))
  load({ 'routine-definitions': { everyday }, 'routines-date': today, 'today-routines': [stretch] })
  act(() => result.current.deleteRoutineChip('everyday', 'a'))
  expect([stored('routine-definitions').everyday, stored('today-routines')]).toMatchObject([[{ id: 'b' }], []])
  // The mock is shared by the tests above and keeps its calls; the last one belongs to the
  // deletion just made.
  const step = pushUndoAction.mock.lastCall?.[0]
  act(() => expect(step?.undo()).toEqual({ ok: true }))
  const [first] = stored('routine-definitions').everyday
  const deletedAt = JSON.parse(localStorage.getItem('dar-adarave-deleted-routine-chip-ids') ?? '').a
  expect(first.id).toBe('a')
  // The clock has not moved since the deletion, so passing time cannot be what makes this stamp
  // later. ISO stamps in UTC compare as text.
  expect(first.lastModified > deletedAt).toBe(true)
  // The entry in today's list takes over the stamp of the returned definition.
  expect(stored('today-routines')).toEqual([{ ...stretch, lastModified: first.lastModified }])
  act(() => expect(step?.redo()).toEqual({ ok: true }))
  expect(stored('today-routines')).toEqual([])
})

test('a claim takes what nobody owns, not what another user has picked for today, and is taken back as one step', () => {
  // A mock of its own, so that the count at the end is not disturbed by the steps of other tests.
  const pushUndoAction = vi.fn<(step: UndoStep) => void>()
  const { result } = renderHook(() => useRoutines({ ...alone, today, playUISound() {}, pushUndoAction }))
  act(() => {
    result.current.setRoutineDefinitions(all => ({ ...all, everyday: [{ id: 'a', name: 'Set the table' }] }))
    // The definition with the same id has no owner, while today's entry belongs to another user.
    result.current.setTodayRoutines([{ ...stretch, ownerSyncId: 'bo' }] as never)
  })
  const owners = () => [
    result.current.routineDefinitions.everyday[0]?.ownerSyncId,
    result.current.allTodayRoutines[0]?.ownerSyncId,
  ]
  act(() => result.current.claimUnownedRoutines('ann'))
  expect(owners()).toEqual(['ann', 'bo'])
  act(() => void pushUndoAction.mock.lastCall?.[0].undo())
  // Undo clears the owner that the claim gave and does not touch the one that was there before.
  expect(owners()).toEqual([undefined, 'bo'])
  expect(pushUndoAction).toHaveBeenCalledOnce()
})
