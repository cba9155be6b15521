/*
 * Checks the arithmetic of the week view's shown hours, the counts and places of the toggles for
 * hidden ones, and their labels.
 */
import { expect, test } from 'vitest'
import { hiddenHoursToggleLabel, hiddenHoursTogglePlacement, hiddenTaskCounts, hourWindow } from './hourWindow'

// An end before the start is raised to one hour after it, so 22 to 5 becomes 22 to 23. Fractions
// are cut off, and a missing or NaN bound falls back to the day's edge.
test.each([
  [{ startHour: 22, endHour: 5 }, false, { startHour: 22, endHour: 23, visibleHours: 1 }],
  [{ startHour: 7.9, endHour: 20.2 }, false, { startHour: 7, endHour: 20, visibleHours: 13 }],
  [{ startHour: Number.NaN }, false, { startHour: 0, endHour: 24, visibleHours: 24 }],
  [{ startHour: 7, endHour: 20 }, true, { startHour: 0, endHour: 24, visibleHours: 24 }],
])('%o, all shown: %s', (chosen, showAll, shown) => expect(hourWindow(chosen, showAll)).toEqual(shown))

test('toggles tell how many items lie outside', () => {
  const items = ['06:30', '21:00', '23:15', '12:00', null].map(startTime => ({ startTime }))
  const shown = { startHour: 7, endHour: 21 }
  // 06:30 lies above; 21:00 and 23:15 lie below, as the end hour is no longer shown. The null
  // start and the all-day item count nowhere.
  expect(hiddenTaskCounts([...items, { startTime: '00:00', isAllDay: true }], shown)).toEqual({ above: 1, below: 2 })
  const rows = Array.from({ length: 24 }, (_, hour) => hiddenHoursTogglePlacement(hour, shown))
  expect([rows.indexOf('top'), rows.indexOf('bottom')]).toEqual([7, 20])
  // With a single shown hour both toggles would fall in the same row, and the top one wins.
  expect(hiddenHoursTogglePlacement(7, { startHour: 7, endHour: 8 })).toBe('top')
})

test('labels follow the clock', () => {
  expect([0, 7, 12, 21].map(hour => hiddenHoursToggleLabel(hour, false))).toEqual(['12AM', '7AM', '12PM', '9PM'])
  expect(hiddenHoursToggleLabel(24, true)).toBe('00:00')
})
