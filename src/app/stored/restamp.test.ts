/*
 * Checks how records get their `lastModified`. The first tests pass single records and their
 * earlier copies to `restampRecord`; the others send whole lists through setters made by
 * `createStampedLists`. The clock stands still at noon, so the expected stamps are exact. Setters
 * from one `createStampedLists` call know each other's records, so a move is tested with two of
 * them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fromEvent, fromSync, isFromEvent } from '../../core/storedSlice'
import { fakeState } from './plannerStore.fixture'
import { createStampedLists, restampRecord, type StampedRecord } from './restamp'

interface Item extends StampedRecord {
  title?: string
  notes?: string
  priority?: number
  projectOrder?: number
  originalPlan?: object
}

const now = new Date('2026-03-01T12:00:00.000Z')
const earlier = '2026-03-01T09:00:00.000Z'
const future = '2026-03-01T13:00:00.000Z'
/**
 * One millisecond past `future`: a changed record has to be stamped later than the copy it
 * replaces, even when that copy is ahead of the clock.
 */
const afterFuture = '2026-03-01T13:00:00.001Z'

beforeEach(() => void vi.useFakeTimers({ now }))
afterEach(() => void vi.useRealTimers())

const stored: Item = { id: 'a', title: 'Tea', lastModified: earlier }
const fileImport = { imported: true, importSource: 'file' }

// An older copy from a file gets no special treatment: its 09:00 isn't later than the 13:00 of the
// copy in the list, so it counts as an ordinary change and ends at 13:00:00.001.
it.each<[string, Item, { here?: Item; elsewhere?: Item }, string | undefined]>([
  ['changed', { ...stored, title: 'Coffee' }, { here: stored }, now.toISOString()],
  ['changed back to the same', { ...stored, lastModified: now.toISOString() }, { here: stored }, earlier],
  ['defaults filled in', { ...stored, notes: '', priority: 0 }, { here: stored }, earlier],
  [
    'changed after a device with a fast clock',
    { ...stored, title: 'Coffee' },
    { here: { ...stored, lastModified: future } },
    afterFuture,
  ],
  [
    'given another place among the tasks of its project',
    { ...stored, projectOrder: 10, lastModified: now.toISOString() },
    { here: stored },
    '2026-03-01T09:00:00.001Z',
  ],
  ['new without a stamp', { id: 'b' }, {}, now.toISOString()],
  ['new with its own stamp', { id: 'b', lastModified: earlier }, {}, earlier],
  ['moved with its old stamp', stored, { elsewhere: stored }, now.toISOString()],
  ['moved with a newer stamp', { ...stored, lastModified: future }, { elsewhere: stored }, future],
  [
    'newer copy from a file',
    { ...stored, ...fileImport, title: 'Coffee', lastModified: future },
    { here: stored },
    future,
  ],
  [
    'older copy from a file',
    { ...stored, ...fileImport, title: 'Coffee' },
    { here: { ...stored, lastModified: future } },
    afterFuture,
  ],
])('%s', (_, record, copies, stamp) => {
  expect(restampRecord(record, copies, now).lastModified).toBe(stamp)
})

it('keeps the stamp when only the planner has noted something down', () => {
  const noted = { ...stored, lastModified: future, originalPlan: { date: '2026-03-01' } }
  expect(restampRecord(noted, { here: stored }, now)).toEqual({ ...noted, lastModified: earlier })
})

it('keeps a list in which nothing has changed, and takes what a sync brings as it is', () => {
  const setItems = createStampedLists()('items', fakeState<Item[]>([]))
  setItems(fromSync([stored, { id: 'b' }]))
  expect(setItems.now()).toEqual([stored, { id: 'b' }])
  const list = setItems.now()
  // Every record is a new object with the same content, so each is swapped for its earlier copy
  // and the setter hands back the previous list itself. That is why `toBe` can be asked for below.
  setItems(list.map(record => ({ ...record })))
  expect(setItems.now()).toBe(list)
})

it('stamps a record that moves, whichever list changes first', () => {
  const stamped = createStampedLists()
  const [setDay, setInbox] = [stamped('day', fakeState<Item[]>([])), stamped('inbox', fakeState<Item[]>([]))]
  setDay(fromSync([stored, { ...stored, id: 'b' }]))
  // Record a leaves `day` before it arrives in `inbox`, so its earlier copy is found among the
  // departed ones. Record b arrives while it is still in `day` and is found there.
  setDay(items => items.slice(1))
  setInbox([stored])
  setInbox(items => [...items, { ...stored, id: 'b' }])
  setDay([])
  expect(setInbox.now().map(record => record.lastModified)).toEqual([now.toISOString(), now.toISOString()])
})

it('leaves what an event has changed the stamps that it bears', () => {
  const state = fakeState<Item[]>([])
  const setItems = createStampedLists()('items', state, items => items.map(item => ({ ...item, originalPlan: {} })))
  setItems(fromSync([stored]))
  setItems(
    fromEvent([
      { ...stored, title: 'Coffee' },
      { id: 'b', lastModified: earlier },
    ]),
  )
  expect(state.now()).toEqual([
    { ...stored, title: 'Coffee', originalPlan: {} },
    { id: 'b', lastModified: earlier, originalPlan: {} },
  ])
  // The setter has built a new list, so the mark of the event has to be put on it again.
  expect(isFromEvent(state.now())).toBe(true)
})
