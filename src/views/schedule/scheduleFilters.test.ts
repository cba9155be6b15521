/*
 * Checks the pure filter functions with small literal tasks: matching and comparing filters,
 * telling whether an imported event is over, and reading presets from stored text. Nothing is
 * shared between the tests but a fixed time, so they can run in any order.
 */
import { expect, test } from 'vitest'
import type { Task } from '../../tasks'
import {
  isPastCalendarEvent,
  matchesScheduleFilter,
  noFilters,
  parsePresets,
  sameScheduleFilter,
  toggleFilterValue,
} from './scheduleFilters'

/**
 * Months count from 0 here: this is 11 March 2026, 12:00 local time, the date that the event cases
 * fall back on.
 */
const noon = new Date(2026, 2, 11, 12)

test('the lists of a filter have to match together, the values of a list one by one', () => {
  const filters = { ...noFilters, tags: ['work', 'home'], projectIds: ['none'] }
  const task: Task = { id: 1, title: 'Plan #Work' }
  // "#Work" meets the tag "work", and a task without a project counts as "none", so both lists
  // match.
  expect(matchesScheduleFilter(task, filters)).toBe(true)
  expect(matchesScheduleFilter({ ...task, projectId: 'p' }, filters)).toBe(false)
  expect(matchesScheduleFilter(task, { ...filters, colors: ['bg-blue-500'] })).toBe(false)
  expect(sameScheduleFilter(filters, { ...filters, tags: ['home', 'work'] })).toBe(true)
  // "work" is in the list already, so toggling takes it out and leaves "home" alone.
  expect(sameScheduleFilter(filters, toggleFilterValue(filters, 'tags', 'work'))).toBe(false)
})

// The end itself counts as over: 11:00 plus 60 minutes is minute 720, which is noon, while 11:30
// plus 60 gives 750. An all-day event lasts until its date has passed.
test.each([
  ['a timed one at its end', { startTime: '11:00', duration: 60 }, true],
  ['a timed one before its end', { startTime: '11:30', duration: 60 }, false],
  ['one of all day', { startTime: '00:00', isAllDay: true }, false],
  ['yesterday’s', { date: '2026-03-10', isAllDay: true }, true],
  ['tomorrow’s', { date: '2026-03-12', startTime: '01:00' }, false],
  ['an item of a task calendar', { startTime: '08:00', duration: 30, isTaskCalendar: true }, false],
])('an event is over: %s', (_, event, isOver) => {
  expect(isPastCalendarEvent({ id: 1, title: '', date: '2026-03-11', imported: true, ...event }, noon)).toBe(isOver)
})

test('what is no preset is left out, and a preset lacks no list', () => {
  // The second entry has neither a name nor filters and the third is null, so one preset remains,
  // with its missing lists filled in as empty.
  const stored = [{ id: '1', name: 'Work', filters: { tags: ['work'] } }, { id: '2', name: '' }, null]
  expect(parsePresets(JSON.stringify(stored))).toEqual([
    { id: '1', name: 'Work', filters: { colors: [], tags: ['work'], projectIds: [] } },
  ])
  expect([parsePresets('{'), parsePresets('{}'), parsePresets(null)]).toEqual([[], [], []])
})
