/*
 * Checks the rules for day windows on plain maps, without React: which window a date gets, what
 * one of several people sees and changes, and which entry wins when two maps meet. The functions
 * give back maps, so results can be fed into the next call. A fixed time takes the place of the
 * clock, which makes the stamps predictable.
 */
import { expect, test } from 'vitest'
import type { NotesReader } from '../../tasks'
import {
  dayWindowOf,
  mergeDayWindows,
  normalizeDayWindows,
  seenWindows,
  withDayWindow,
  withoutDayWindow,
  withSeenWindows,
} from './dayWindows'

const now = new Date('2026-05-04T08:00:00Z')
const longAgo = '1970-01-01T00:00:00.000Z'
const dayAndNight = { start: '07:00', stop: '23:00' }

test('a window holds for every day without one of its own', () => {
  const first = withDayWindow({}, '2026-05-04', dayAndNight, now)
  // This also rewrites the defaults, which is why 6 May follows 5 May, while 4 May keeps its own
  // entry.
  const later = withDayWindow(first, '2026-05-05', { start: '08:00', stop: null }, now)
  expect(dayWindowOf(later, '2026-05-04')).toEqual(dayAndNight)
  expect(dayWindowOf(later, '2026-05-06')).toEqual({ start: '08:00', stop: null })
  // Clearing writes an entry with two nulls instead of removing it; without that entry 4 May would
  // fall back to 08:00.
  const cleared = withoutDayWindow(later, '2026-05-04', now)
  expect(dayWindowOf(cleared, '2026-05-04')).toBeNull()
  expect(dayWindowOf(cleared, '2026-05-06')).toEqual({ start: '08:00', stop: null })
})

test('what somebody sets is theirs, and their other days stay as they were', () => {
  const ann: NotesReader = { users: ['ann'], isShared: true }
  const bo = { ...ann, users: ['bo'] }
  const common = withDayWindow({}, '2026-05-04', dayAndNight, now)
  // Ann has nothing under her id yet, so her first change copies all that she sees to her keys.
  // The common entries stay for the others.
  const windows = withSeenWindows(common, ann, seen =>
    withDayWindow(seen, '2026-05-05', { start: '11:00', stop: null }, now),
  )
  const startsOf = (reader: NotesReader) =>
    ['2026-05-04', '2026-05-05', '2026-05-06'].map(date => dayWindowOf(seenWindows(windows, reader), date)?.start)
  expect(startsOf(ann)).toEqual(['07:00', '11:00', '11:00'])
  for (const other of [bo, { users: [], isShared: false }]) expect(startsOf(other)).toEqual(['07:00', '07:00', '07:00'])
  // Reading looks at the users alone; isShared matters when a change is written.
  expect(startsOf({ ...ann, isShared: false })).toEqual(startsOf(ann))
})

test('a change wins over the entry that it replaces, even one from a fast clock', () => {
  // This stamp is an hour ahead of now. A change stamped with plain now would lose the merge.
  const ahead = normalizeDayWindows({ defaults: { ...dayAndNight, lastModified: '2026-05-04T09:00:00.000Z' } })
  const changed = withDayWindow(ahead, '2026-05-04', { start: '06:00', stop: null }, now)
  expect(mergeDayWindows(ahead, changed).defaults?.start).toBe('06:00')
})

test('only newer entries are taken from elsewhere', () => {
  const own = withDayWindow({}, '2026-05-04', dayAndNight, now)
  const entry = (lastModified: string) => ({ '2026-05-04': { start: '05:00', lastModified } })
  // An equal stamp is not newer, and the very same map must come back: useDayWindows compares by
  // identity to skip a write.
  expect(mergeDayWindows(own, entry(now.toISOString()))).toBe(own)
  expect(dayWindowOf(mergeDayWindows(own, entry('2026-05-04T08:00:00.001Z')), '2026-05-04')?.start).toBe('05:00')
  // An unreadable stamp counts as 0 and loses; a window that is no object is dropped.
  expect(mergeDayWindows(own, { ...entry('broken'), '2026-05-09': 'no window' })).toBe(own)
})

// A null day in the older form is dropped, so that date follows the defaults.
test.each([
  ['nothing', null, {}],
  [
    'the older form',
    { defaults: { start: '07:00' }, byDate: { '2026-05-04': dayAndNight, '2026-05-05': null } },
    {
      defaults: { start: '07:00', stop: null, lastModified: longAgo },
      '2026-05-04': { ...dayAndNight, lastModified: longAgo },
    },
  ],
  [
    'entries without a stamp',
    { defaults: { stop: '22:00' }, rest: 5 },
    { defaults: { start: null, stop: '22:00', lastModified: longAgo } },
  ],
])('stored values are read: %s', (_, stored, windows) => expect(normalizeDayWindows(stored)).toEqual(windows))
