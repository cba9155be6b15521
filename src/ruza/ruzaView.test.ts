/*
 * Pins down the rounding, limits and fallbacks of the helpers that lay out a day. Where the time
 * matters, the clock is passed in as a value, so the results don't depend on when the tests run.
 */
import { expect, test } from 'vitest'
import { newDoMinute, openingMinute } from './openingTimes'
import { sideWidths } from './sideWidths'
import { hoursOfWindow } from './windowHours'

test.each([
  ['07:30', '21:15', { startHour: 7, endHour: 22 }],
  ['00:00', '23:30', null],
  ['07:00', null, { startHour: 7, endHour: 24 }],
  ['21:00', '07:00', null],
])('a day from %s to %s has the hours %j', (start, stop, hours) => {
  expect(hoursOfWindow({ start, stop })).toEqual(hours)
})

// 10:07 is minute 607 and goes down to 600, while 608 goes up to 615. 23:52 shows the upper limit,
// as its nearest quarter would be 1425.
test.each([
  ['10:07', 600],
  ['10:08', 615],
  ['23:52', 1410],
])('at %s, a new Do of today begins at minute %i', (time, minute) => {
  const now = new Date(`2024-05-01T${time}:00`)
  expect(newDoMinute('2024-05-01', now)).toBe(minute)
  expect(newDoMinute('2024-04-30', now)).toBe(540)
})

test('another day opens where its first thing stands, at eight at the latest', () => {
  const now = new Date('2024-05-01T14:20:00')
  expect(openingMinute('2024-05-01', now, [390])).toBe(840)
  expect(openingMinute('2024-04-30', now, [600, 580])).toBe(480)
  expect(openingMinute('2024-04-30', now, [600, 390])).toBe(390)
})

// In the first row 390 − 48 − 2 leaves 340, which is 296 beside the bars or 170 for each half.
test.each([
  [390, 48, { wide: 296, half: 170 }],
  [820, 64, { wide: 710, half: 377 }],
])('%i pixels with hours of %i leave the sides %j', (width, gutter, { wide, half }) => {
  const widths = (isBalanced: boolean, isPlanWide: boolean) => sideWidths({ width, gutter, isBalanced, isPlanWide })
  expect(widths(false, true)).toEqual({ plan: gutter + wide, deed: 44 })
  expect(widths(false, false)).toEqual({ plan: gutter + 44, deed: wide })
  expect(widths(true, false)).toEqual({ plan: gutter + half, deed: half })
})
