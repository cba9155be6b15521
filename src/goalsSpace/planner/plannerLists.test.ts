/*
 * Checks how the planner sorts, groups and hides tasks. Tasks are built with only the fields that
 * matter and compared by id, so a failure shows the order at a glance.
 */
import { expect, test } from 'vitest'
import type { Task } from '../../tasks'
import { dayGroups, waitingTasks } from './plannerLists'

const task = (id: string, fields: Partial<Task>): Task => ({ id, title: id, ...fields }) as Task
const idsOf = (tasks: Task[]) => tasks.map(({ id }) => id)

test('planned tasks stand day by day, and what is done below them', () => {
  const tasks = [
    task('late', { date: '2026-03-12', startTime: '18:00' }),
    task('done', { date: '2026-03-10', startTime: '08:00', completed: true }),
    task('early', { date: '2026-03-12', startTime: '09:00' }),
    task('next', { date: '2026-03-11', startTime: '20:00' }),
  ]
  const shown = (hidesCompleted: boolean) =>
    dayGroups(tasks, hidesCompleted).map(group => [group.date, ...idsOf(group.tasks)])
  // The done task has the earliest date of all and still comes last, under null instead of its
  // day.
  expect(shown(false)).toEqual([
    ['2026-03-11', 'next'],
    ['2026-03-12', 'early', 'late'],
    [null, 'done'],
  ])
  // Hiding what is done removes its whole group; no empty one stays behind.
  expect(shown(true)).toHaveLength(2)
})

test('the others stand in the order of the project', () => {
  const tasks = [
    task('new', {}),
    task('done', { projectOrder: 0, completed: true }),
    task('second', { projectOrder: 20 }),
    task('first', { projectOrder: 10 }),
  ]
  // A task without a place in the order comes after those that have one, and the done one is taken
  // out although its 0 would put it first.
  const { open, done } = waitingTasks(tasks, false)
  expect([idsOf(open), idsOf(done)]).toEqual([['first', 'second', 'new'], ['done']])
  expect(waitingTasks(tasks, true).done).toEqual([])
})
