/*
 * Checks both size functions against worked tables, in which each row is named after the bound
 * that decides its result.
 */
import { expect, test } from 'vitest'
import { computeDockedPanelWidth, computeMonthCellSize } from './monthGridSize'

// In the first row 700 / 5 = 140 is below 1400 / 7 = 200, so the height decides. In the last, 300
// / 6 = 50 is raised to 64, and 6 × 64 = 384 no longer fits in 300.
test.each([
  ['as tall as the area allows', 1400, 700, 5, { cellWidth: 140, cellHeight: 140, scrolls: false }],
  ['at most 200 px wide', 3000, 1000, 4, { cellWidth: 200, cellHeight: 250, scrolls: false }],
  ['at least 64 px tall', 390, 300, 6, { cellWidth: 55, cellHeight: 64, scrolls: true }],
])('cells are %s', (_, width, height, rows, size) => {
  expect(computeMonthCellSize(width, height, rows)).toEqual(size)
})

// Five rows in 700 give cells of 140, so 1500 − 7 × 140 = 520 beats a third of the view, 500.
test.each([
  ['a third of the view', 1500, 1000, 500],
  ['what the cells leave', 1500, 700, 520],
  ['no more than a day needs', 2000, 700, 640],
  ['enough for a day', 900, 1000, 380],
  ['enough for a day, before anything is measured', 0, 0, 380],
])('the day beside them gets %s', (_, viewWidth, gridHeight, panelWidth) => {
  expect(computeDockedPanelWidth(viewWidth, gridHeight, 5)).toBe(panelWidth)
})
