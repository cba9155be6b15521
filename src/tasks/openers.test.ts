/*
 * Tests what the task form holds when it opens for a new task, an existing one, a day of a series
 * or a follow-up. Two moments serve the cases: 10:05, when the next quarter hour is still today,
 * and 23:50, when it is already tomorrow.
 */
import type { TFunction } from 'i18next'
import { expect, it } from 'vitest'
import { allDayDraft, dayDraft, editingDraft, followUpDraft, inboxDraft } from './openers'
import type { RecurringTask } from './records'
import { recurringOccurrence } from './recurrence'

const at = { now: new Date(2026, 2, 11, 10, 5), selectedDate: '2026-03-11' }
const lateEvening = { ...at, now: new Date(2026, 2, 11, 23, 50) }

it.each([
  ['the next quarter hour', at, { date: '2026-03-11', startTime: '10:15' }],
  ['tomorrow when today is over', lateEvening, { date: '2026-03-12', startTime: '00:00' }],
  ['the chosen day', { ...lateEvening, selectedDate: '2026-03-20' }, { date: '2026-03-20' }],
])('a new task begins at %s', (_, opened, expected) => {
  expect(dayDraft(opened)).toMatchObject(expected)
  expect(inboxDraft(opened)).toMatchObject({ ...expected, openInInbox: true })
})

it.each([
  ['the next quarter hour', at, '10:15'],
  ['the last one of its day', lateEvening, '23:45'],
])('an all-day task that gets an hour gets %s', (_, opened, startTime) => {
  // The stored 00:00 is not taken over, because an all-day task has no hour of its own. At 23:50
  // the next quarter hour would be on March 12, so the task gets 23:45 and keeps its date.
  const task = { id: 'a', title: 'Market', date: '2026-03-11', startTime: '00:00', isAllDay: true }
  const lists = { tasks: [task], unscheduledTasks: [], recycleBin: [], recurringTasks: [] }
  expect(editingDraft(task, false, lists, opened)).toMatchObject({ startTime, date: '2026-03-11', isAllDay: true })
  expect(allDayDraft('2026-03-11', opened)).toMatchObject({ startTime, date: '2026-03-11' })
})

it('opens one day of a series with the rule of the series', () => {
  const recurrence = { type: 'weekly' as const, startDate: '2026-03-04' }
  // The series has a numeric id, while its occurrence carries it inside a string, so the match
  // must not depend on the type. The project does not make the draft unscheduled, since the
  // occurrence has a date.
  const series: RecurringTask = { id: 5, title: 'Gym', startTime: '18:00', projectId: 'p', recurrence }
  const lists = { tasks: [], unscheduledTasks: [], recycleBin: [], recurringTasks: [series] }
  const draft = editingDraft(recurringOccurrence(series, '2026-03-18'), false, lists, at)
  expect(draft).toMatchObject({ date: '2026-03-18', startTime: '18:00', recurrence, keepUnscheduled: false })
})

it('follows up on a task with the day on which that was done', () => {
  const t = ((key: string, values?: object) => `${key} ${JSON.stringify(values)}`) as unknown as TFunction
  // Finished on March 10 and followed up on March 11: the note names the first day, the new task
  // gets the second.
  const done = { id: 'a', title: 'Ask Ana #work', completed: true, completedAt: '2026-03-10T23:30:00+01:00' }
  const { newTask } = followUpDraft(done, { ...at, projects: [], tag: 'waiting', t, language: 'en' })
  expect(newTask).toMatchObject({ openInInbox: true, date: '2026-03-11' })
  expect(newTask.title).toMatch(/Ask Ana #work #waiting$/)
  expect(newTask.notes).toContain('Tue, Mar 10')
})
