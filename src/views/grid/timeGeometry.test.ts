/*
 * Checks the conversion between minutes and pixels in both kinds of view: grids with measured hour
 * rows, and columns that show part of a day at one hour height. Expected values come from simple
 * heights, so each can be worked out by hand.
 */
import { expect, test } from 'vitest'
import {
  blockBox,
  clipBlockToColumn,
  columnPointerTime,
  type HourRows,
  minutesToPosition,
  noHourRows,
  positionToMinutes,
} from './timeGeometry'

const rowsOf = (height: number): HourRows => ({
  tops: Array.from({ length: 24 }, (_, hour) => hour * height),
  bottom: 24 * height,
})

test('measured and unmeasured rows agree, also past midnight', () => {
  for (const minute of [0, 90, 1439, 1440, 1530]) {
    // Unmeasured hours spread their minutes over 160 of 161 px, so the two results drift apart by
    // less than one pixel within an hour.
    const unmeasured = minutesToPosition(noHourRows, minute)
    expect(Math.abs(minutesToPosition(rowsOf(161), minute) - unmeasured)).toBeLessThanOrEqual(1)
  }
  expect(minutesToPosition(noHourRows, 90)).toBe(241)
})

test.each([129, 161, 241])('at %i px an hour, a minute is found where it stands', height => {
  const rows = rowsOf(height)
  for (const minute of [0, 59, 60, 725, 1439]) {
    expect(positionToMinutes(rows, minutesToPosition(rows, minute))).toBeCloseTo(minute)
  }
  // A position below the last row is held to that row's bottom, which is 1440.
  expect(positionToMinutes(rows, 25 * height)).toBe(1440)
  // Until midnight, and past it.
  expect(blockBox(rows, { startTime: '23:00', duration: 60 })).toEqual({ top: 23 * height, height: height - 1 })
  expect(blockBox(rows, { startTime: '23:00', duration: 120 }).height).toBe(2 * height - 1)
})

const morning = { startHour: 0, endHour: 8 }
const day = { startHour: 8, endHour: 16 }

// The boundary at 08:00 splits the block into 30 and 60 minutes, 20 and 40 px at 40 px an hour.
// The lower limit then raises the 20 to 27.
test.each([
  ['before the boundary', morning, { top: 300, height: 20, clippedTop: false, clippedBottom: true }],
  ['after it', day, { top: 0, height: 40, clippedTop: true, clippedBottom: false }],
  ['elsewhere', { startHour: 16, endHour: 24 }, null],
])('a block from 07:30 to 09:00: %s', (_, column, box) => {
  const clipped = clipBlockToColumn({ startTime: '07:30', duration: 90 }, column, 40)
  expect(clipped).toEqual(box && { ...box, height: Math.max(27, box.height) })
})

test('what ends at a boundary belongs to the column before it', () => {
  const item = { startTime: '07:00', duration: 60 }
  expect([clipBlockToColumn(item, morning, 40), clipBlockToColumn(item, day, 40)]).toEqual([expect.anything(), null])
})

const element = { getBoundingClientRect: () => ({ top: 100, height: 40 }) } as Element

// With the column's top at 100, 106 means 9 minutes past 08:00, nearer to 08:15. At 420 the
// pointer is at the column's end, so the 60-minute task is held back to 07:00.
test.each([
  ['the nearest quarter hour', day, 106, 0, '08:15'],
  ['the whole task in the column', morning, 420, 60, '07:00'],
  ['a task longer than the column', morning, 420, 600, '00:00'],
  ['no start at midnight', { startHour: 16, endHour: 24 }, 420, undefined, '23:45'],
])('the pointer means a time: %s', (_, column, clientY, taskDuration, time) => {
  expect(columnPointerTime({ clientY }, element, { ...column, hourHeight: 40, taskDuration })).toBe(time)
})
