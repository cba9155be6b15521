/*
 * Checks the size and range of month grids, and how far a step goes in different views.
 */
import { expect, test } from 'vitest'
import { toDateKey } from '../../lib/civilDate'
import { buildMonthGrid, stepDate } from './dates'

// August 2026 begins on a Saturday: from Sunday that is 6 leading cells, 6 + 31 = 37 needs 6 rows,
// and 42 - 37 leaves 5 trailing.
test.each([
  ['four weeks', 2026, 2, 0, { rows: 4, leading: 0, trailing: 0 }, ['2026-02-01', '2026-02-28']],
  ['six weeks', 2026, 8, 0, { rows: 6, leading: 6, trailing: 5 }, ['2026-07-26', '2026-09-05']],
  ['weeks from Monday', 2026, 8, 1, { rows: 6, leading: 5, trailing: 6 }, ['2026-07-27', '2026-09-06']],
])('a month grid: %s', (_, year, month, weekStartDay, size, range) => {
  const grid = buildMonthGrid(year, month, weekStartDay)
  expect(grid).toMatchObject(size)
  expect([grid.cells[0]?.dateStr, grid.cells.at(-1)?.dateStr]).toEqual(range)
  // Date counts months from 0, so day 0 of this one is the last day of the month meant.
  expect(grid.cells.filter(cell => cell.inMonth).map(cell => cell.day)).toHaveLength(new Date(year, month, 0).getDate())
  expect(grid.weekdays[0]).toBe(weekStartDay)
})

test.each([
  ['month', 'multi', true, -1, '2026-02-28'],
  ['three days', 'multi', false, 1, '2026-04-03'],
  ['a week', 'week', false, -1, '2026-03-24'],
  ['one day, over the change of the clocks', 'day', false, -3, '2026-03-28'],
])('a step goes by %s', (_, effectiveViewMode, monthViewActive, steps, date) => {
  // 31 March at noon: February has no such day, so a month back must clamp.
  const from = new Date(2026, 2, 31, 12)
  expect(toDateKey(stepDate(from, steps, { effectiveViewMode, monthViewActive, visibleDays: 3 }))).toBe(date)
})
