/*
 * Checks the list and plan functions against small hand-made tasks and plans. The day and overdue
 * tests share one set of scheduled and inbox tasks, in which nearly every task stands for one
 * reason to be listed or left out; its title is its id, so an expected list reads as a string of
 * ids in order.
 */
import { expect, it } from 'vitest'
import type { Project } from '../goals'
import { indexBy } from '../lib/longLists'
import type { Task } from '../tasks'
import { dayList, indexDeadlines, overdueList, planProgress, plansOfPeriod, workingTasks } from './dayLists'

const task = (id: string, fields: Partial<Task> = {}): Task => ({ id, title: id, ...fields })
const idsOf = (list: { id: unknown }[]) => list.map(({ id }) => id).join(' ')

/**
 * The last task is planned for a later day than its deadline, which shows that `date` goes before
 * `deadline`.
 */
const tasks = [
  task('past', { date: '2025-03-01' }),
  task('done', { date: '2025-03-01', completed: true }),
  task('event', { date: '2025-03-01', imported: true }),
  task('today', { date: '2025-03-03', deadline: '2025-03-01' }),
]
const inbox = [
  task('due', { date: null, deadline: '2025-03-02' }),
  task('archived', { deadline: '2025-03-02', archived: true }),
  task('some day'),
]

it('puts what is due below what is planned', () => {
  // `dayList` trusts its caller for the scheduled tasks and uses the date only to look up
  // deadlines, so tasks of March 1 pass here. The imported one is dropped, and the archived one
  // never enters the index.
  expect(idsOf(dayList(tasks.slice(0, 3), indexDeadlines(inbox), '2025-03-02'))).toBe('past done due')
})

it('puts what has an hour first, in the order of the day', () => {
  // As text, "14:00" would sort before "9:30"; as minutes, 570 comes before 840. The midnight
  // start of the whole-day task must not count as an hour.
  const day = [
    task('late', { startTime: '14:00' }),
    task('whole day', { startTime: '00:00', isAllDay: true }),
    task('early', { startTime: '9:30' }),
  ]
  expect(idsOf(dayList(day, new Map(), '2025-03-02'))).toBe('early late whole day')
})

it('finds open tasks of past days by their date, else by their deadline', () => {
  expect(idsOf(overdueList(workingTasks(tasks, inbox), '2025-03-03'))).toBe('past due')
})

it('files a plan without a target date under the local day on which it was made', () => {
  const plans = [
    // Already New Year here.
    { id: 'new year', status: 'active', createdAt: '2024-12-31T23:30:00.000Z' },
    { id: 'planned', status: 'completed', createdAt: '2024-05-01T12:00:00.000Z', targetDate: '2025-12-31' },
    { id: 'archived', status: 'archived', targetDate: '2025-12-31' },
  ]
  expect(idsOf(plansOfPeriod(plans, '2025'))).toBe('new year planned')
  // The plan made in May 2024 has a target date in 2025, and that alone decides its year.
  expect(plansOfPeriod(plans, '2024')).toEqual([])
})

it('moves the bars of the monthly plan and of its goal', () => {
  const stamps = { createdAt: '', updatedAt: '' }
  const plan: Project = { id: 'read', title: 'Read', status: 'active', goalId: 'year', ...stamps }
  const actions = [task('a', { projectId: 'read', completed: true }), task('b', { projectId: 'read', duration: 60 })]
  const byProject = indexBy(actions, action => action.projectId)
  // By count, one of two tasks would give 50. The expected 33 has the open hour weigh twice as
  // much as the finished task without a duration.
  expect(planProgress(plan, 'month', [plan], byProject)).toBe(33)
  expect(planProgress({ id: 'year', status: 'active' }, 'year', [plan], byProject)).toBe(33)
  expect(planProgress({ id: 'empty', status: 'active' }, 'month', [plan], byProject)).toBe(0)
  // A completed plan answers 100 before its tasks are looked at, so having none doesn't matter.
  expect(planProgress({ id: 'empty', status: 'completed' }, 'month', [plan], byProject)).toBe(100)
})
