/*
 * Checks the times handed to a device calendar: those worked out from a start and a length, and
 * those kept from the device.
 */
import { expect, test } from 'vitest'
import { presentDeviceTimes, timedDeviceTimes } from './deviceEventTimes'

// 22:30 is minute 1350; 180 more make 1530, which is one day and 90 minutes, so 01:30 on the next
// date.
test.each([
  ['within a day', '2026-03-29', '09:05', 60, '2026-03-29T10:05:00'],
  ['until midnight', '2026-12-31', '23:00', 60, '2027-01-01T00:00:00'],
  ['past midnight', '2026-02-28', '22:30', 180, '2026-03-01T01:30:00'],
  ['for days', '2026-02-28', '12:00', 3000, '2026-03-02T14:00:00'],
])('an event has an end that exists: %s', (_, date, startTime, duration, end) => {
  expect(timedDeviceTimes(date, startTime, duration)).toEqual({ start: `${date}T${startTime}:00`, end, allDay: false })
})

test('an event whose times are left alone keeps those that the device gave', () => {
  const deviceTimes = { start: '2026-08-01', end: '2026-08-05', allDay: true }
  const item = { date: '2026-08-03', startTime: null, duration: 60, isAllDay: true }
  // The item knows only August 3, so rebuilding the times from it would shrink five days to one.
  expect(presentDeviceTimes({ ...item, deviceTimes })).toBe(deviceTimes)
  expect(presentDeviceTimes(item)).toEqual({ start: '2026-08-03', end: '2026-08-03', allDay: true })
})
