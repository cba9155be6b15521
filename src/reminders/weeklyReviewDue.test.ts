/*
 * Pins the edges of a week's key and of the hours in which the review is due.
 */
import { expect, it } from 'vitest'
import { reminderSettingsDefaults } from './reminderSettings'
import { isWeeklyReviewDue, weekKey } from './weeklyReviewDue'

// The Thursday gives the year: that of Sunday 2027-01-03 is 2026-12-31.
it.each([
  ['2026-03-09T00:00', '2026-W10'],
  ['2026-03-15T23:59', '2026-W10'],
  ['2027-01-03T12:00', '2026-W52'],
  ['2030-07-15T00:10', '2030-W29'],
  ['2030-07-15T23:50', '2030-W29'],
])('%s lies in %s', (time, key) => expect(weekKey(new Date(time))).toBe(key))

// Day 0 is Sunday, here March 15th. 23:55 ends the window, unless the review itself starts that
// late.
it.each([
  ['19:00', '2026-03-15T18:59', false],
  ['19:00', '2026-03-15T19:00', true],
  ['19:00', '2026-03-15T23:55', false],
  ['19:00', '2026-03-14T19:00', false],
  ['23:55', '2026-03-15T23:55', true],
])('a review at %s is due at %s: %s', (time, now, expected) => {
  const settings = { ...reminderSettingsDefaults, weeklyReview: { enabled: true, day: 0, time } }
  expect(isWeeklyReviewDue(settings, new Date(now))).toBe(expected)
})
