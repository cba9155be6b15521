/*
 * Checks how stored settings, due dates, scope, planner fields and task ids are read, mostly with
 * tables that pair an input with its expected result. Instants are fixed and the zone is handed
 * in, so the expected days do not hang on the machine's own clock. Two of those instants lie
 * shortly before midnight UTC, when Berlin is already on the next day, so a rule that took the UTC
 * day would fail.
 */
import { describe, expect, it } from 'vitest'
import type { TodoistItem, TodoistSettings } from '../todoistTypes'
import { dateTimeInZone, parseTodoistDue } from './dates'
import { isLinkedToTodoistAccount, itemIdOf } from './items'
import { todoistScheduleFields } from './schedule'
import { isTodoistItemInScope } from './scope'
import { defaultTodoistSettings, normalizeTodoistSettings } from './settings'

const zone = 'Europe/Berlin'

// A stored mode of 'mirror' reads as 'all' with mirrorScope 'all' and as 'filtered' without it,
// and 'weekly' falls back to 'today'. Of the priorities '1', 2, 2 and 7 just one 2 remains, an
// interval of 2 minutes is raised to 5, and the project id 17 becomes text.
it.each([
  [undefined, defaultTodoistSettings],
  [
    { priorities: [4], projects: [17] },
    { mode: 'filtered', destination: 'inbox', priorities: [4], projects: ['17'], labels: [] },
  ],
  [
    { mode: 'mirror', mirrorScope: 'all', enabled: true, completionWriteback: true },
    { mode: 'all', destination: 'due', enabled: false, completionWriteback: false },
  ],
  [{ mode: 'mirror' }, { mode: 'filtered', destination: 'due' }],
  [
    { mode: 'weekly', priorities: ['1', 2, 2, 7], intervalMinutes: 2 },
    { mode: 'today', priorities: [2], intervalMinutes: 5 },
  ],
])('reads the settings %j', (stored, read) => {
  // Compares just the keys that a row names, so a row may leave out settings it says nothing
  // about.
  expect(normalizeTodoistSettings(stored)).toMatchObject(read)
})

// Berlin is one hour ahead of UTC in March, so 23:30Z becomes 00:30 on the next day, and 10:00 at
// -05:00 becomes 16:00. A `datetime` wins over `date`. 30 February has the right form but is no
// real day, and 24:00 fails the pattern, whose hours end at 23; either way both date and time are
// null.
it.each([
  [{ date: '2024-03-01T23:30:00Z' }, { date: '2024-03-02', time: '00:30' }],
  [
    { date: '2024-03-01', datetime: '2024-03-01T10:00:00.000000-05:00' },
    { date: '2024-03-01', time: '16:00' },
  ],
  [{ date: '2024-05-04T10:00:00' }, { date: '2024-05-04', time: '10:00' }],
  [{ date: '2024-05-04' }, { date: '2024-05-04', time: null }],
  [{ date: '2024-02-30' }, { date: null, time: null }],
  [{ date: '2024-05-04T24:00' }, { date: null, time: null }],
  [null, { date: null, time: null }],
])('reads the due date %j', (due, read) => {
  expect(parseTodoistDue(due, zone)).toEqual(read)
})

it('takes the clock of the device where a zone is unknown', () => {
  const now = new Date('2024-05-04T10:00:00Z')
  // An unknown zone makes the formatter throw, and the second attempt goes without a zone, just as
  // a call without one does.
  expect(dateTimeInZone(now, 'Mars/Olympus')).toEqual(dateTimeInZone(now))
  expect(dateTimeInZone(new Date('never'), zone)).toEqual({ date: null, time: null })
})

describe('scope', () => {
  // In Berlin this is 00:30 on 2 March, so 2 March is today and 1 March is already overdue.
  const now = new Date('2024-03-01T23:30:00Z')
  // Three levels, so that a match on 'home' for an item in 'shed' has to climb through 'garden'.
  const projects = {
    home: { id: 'home' },
    garden: { id: 'garden', parent_id: 'home' },
    shed: { id: 'shed', parent_id: 'garden' },
  }
  // Priorities are emptied before a row's own settings are spread over them, so a priority group
  // counts just in rows that choose one.
  const isIn = (item: Partial<TodoistItem>, settings: Partial<TodoistSettings>) =>
    isTodoistItemInScope(
      { id: 'a', ...item },
      { ...defaultTodoistSettings, priorities: [], ...settings },
      projects,
      now,
      zone,
    )

  it.each<[string, boolean, Partial<TodoistItem>, Partial<TodoistSettings>]>([
    ['due today in the account’s zone', true, { due: { date: '2024-03-02' } }, {}],
    ['due yesterday', false, { due: { date: '2024-03-01' } }, {}],
    ['due yesterday, with overdue ones', true, { due: { date: '2024-03-01' } }, { includeOverdue: true }],
    ['due tomorrow, with overdue ones', false, { due: { date: '2024-03-03' } }, { includeOverdue: true }],
    ['undated', false, {}, {}],
    ['undated, with all', true, {}, { mode: 'all' }],
    ['no filter chosen', false, {}, { mode: 'filtered' }],
    ['in a project below a chosen one', true, { project_id: 'shed' }, { mode: 'filtered', projects: ['home'] }],
    [
      'the same without subprojects',
      false,
      { project_id: 'shed' },
      { mode: 'filtered', projects: ['home'], subprojects: false },
    ],
    [
      'one group of two, any',
      true,
      { priority: 4 },
      { mode: 'filtered', priorities: [1], labels: ['x'], match: 'any' },
    ],
    ['one group of two, all', false, { priority: 4 }, { mode: 'filtered', priorities: [1], labels: ['x'] }],
    ['one of two labels', true, { labels: ['x'] }, { mode: 'filtered', labels: ['x', 'y'] }],
    ['both labels asked for', false, { labels: ['x'] }, { mode: 'filtered', labels: ['x', 'y'], labelMatch: 'all' }],
    ['filtered, but not of today', false, { priority: 4 }, { mode: 'filtered', priorities: [1], todayOnly: true }],
  ])('%s: %s', (_, expected, item, settings) => {
    expect(isIn(item, settings)).toBe(expected)
  })

  it('survives projects that stand above each other', () => {
    // From 'a' the climb goes to 'b' and back to 'a', where it has to stop. The line is then a, b,
    // which does not hold the chosen 'c'.
    const ring = { a: { id: 'a', parent_id: 'b' }, b: { id: 'b', parent_id: 'a' } }
    const settings = { ...defaultTodoistSettings, mode: 'filtered' as const, priorities: [], projects: ['c'] }
    expect(isTodoistItemInScope({ id: 'x', project_id: 'a' }, settings, ring, now)).toBe(false)
  })
})

it.each<[string, Partial<TodoistItem>, TodoistSettings['destination'], object]>([
  [
    'a day',
    { due: { date: '2024-05-04' } },
    'due',
    { date: '2024-05-04', startTime: '00:00', isAllDay: true, duration: 30 },
  ],
  ['no day', { due: { date: '2024-02-30' } }, 'due', { date: null, startTime: '09:00', isAllDay: false }],
  [
    'today, at its own time',
    { due: { date: '2024-05-09T10:15' } },
    'today',
    { date: '2024-05-04', startTime: '10:15' },
  ],
  ['the inbox', { due: { date: '2024-05-09T10:15' } }, 'inbox', { date: null, startTime: '09:00', isAllDay: false }],
  ['two days long', { duration: { amount: 2, unit: 'day' } }, 'due', { duration: 2880 }],
  ['ten days long', { duration: { amount: 10, unit: 'day' } }, 'due', { duration: 10080 }],
  ['of no length', { duration: { amount: -5, unit: 'minute' } }, 'due', { duration: 30 }],
])('places an item: %s', (_, item, destination, placed) => {
  // In Berlin, two hours ahead in May, this is 00:30 on 4 May, the date expected for the
  // destination 'today'. Ten days are 14400 minutes and are cut to 10080, while a negative length
  // gives the usual 30.
  const now = new Date('2024-05-03T22:30:00Z')
  expect(todoistScheduleFields({ id: 'a', ...item }, { destination }, now, zone)).toMatchObject(placed)
})

it('knows a task by its own id: a copy of it stands for no item', () => {
  const todoist = { accountId: '7', id: 'a' }
  // The date after the item id sets apart the tasks of a repeating item and is no part of the
  // item's id.
  expect(itemIdOf({ id: 'todoist:7:a:2024-05-04' }, '7')).toBe('a')
  expect(isLinkedToTodoistAccount({ id: 'todoist:7:a', todoist }, '7')).toBe(true)
  expect(isLinkedToTodoistAccount({ id: 'copy', todoist }, '7')).toBe(false)
  expect(isLinkedToTodoistAccount({ id: 'todoist:7:a', todoist }, '8')).toBe(false)
})
