/*
 * Checks the order of a project's tasks in lists and on cards, and where ticking moves them in the
 * inbox. The tasks are named by id, so each expected order reads as one string.
 */
import { expect, it } from 'vitest'
import { projectCardRows, sendProjectTaskToBottom, sortByProjectOrder, topProjectOrder } from './projectTaskOrder'
import { withToggledProjectTask } from './projectTaskToggle'
import type { Task } from './records'

const task = (id: string, more: Partial<Task> = {}) => ({ id, title: id, ...more }) as Task
const ids = (tasks: Task[]) => tasks.map(({ id }) => id).join(' ')

it('puts numbered tasks first, and the others behind them as they stand', () => {
  const tasks = [task('new'), task('b', { projectOrder: 10 }), task('newer'), task('a', { projectOrder: -10 })]
  expect(ids(sortByProjectOrder(tasks))).toBe('a b new newer')
  // The lowest number is -10, and one step of 10 above it gives -20. Without any numbers the first
  // is 0.
  expect(topProjectOrder(tasks)).toBe(-20)
  expect(topProjectOrder([task('new')])).toBe(0)
})

it('sends an open task to the end of the open ones', () => {
  const tasks = [task('a'), task('b'), task('done', { completed: true }), task('c')]
  expect(sendProjectTaskToBottom(tasks, 'a')).toEqual(['b', 'c', 'a', 'done'])
  expect(sendProjectTaskToBottom(tasks, 'done')).toBeNull()
})

// "past" has no date and sorts before the dated ones, yet lands below all open tasks because what
// is done is split off after sorting.
it('shows on a card what is open, by date and then by order, above what is done', () => {
  const scheduled = [
    task('friday', { date: '2026-03-13' }),
    task('past', { completed: true }),
    task('monday', { date: '2026-03-09' }),
  ]
  const inbox = [
    task('second', { projectOrder: 10 }),
    task('first', { projectOrder: 0 }),
    task('over', { completed: true }),
  ]
  expect(ids(projectCardRows(scheduled, inbox))).toBe('monday friday first second past over')
})

// Without "a" the list is other, b, last: ticked it goes behind b, opened again before it. Tasks
// of other projects keep their order.
it('moves a ticked task behind its project in the inbox, and an opened one before it', () => {
  const now = new Date('2026-03-11T10:00:00')
  const inbox = [task('a', { projectId: 'p' }), task('other'), task('b', { projectId: 'p' }), task('last')]
  const ticked = withToggledProjectTask(inbox, 'a', now)
  expect(ids(ticked)).toBe('other b a last')
  // The time is given without a zone and so is local; only the offset differs between machines.
  expect(ticked[2]).toMatchObject({ completed: true, completedAt: expect.stringMatching(/^2026-03-11T10:00:00[+-]/) })
  const opened = withToggledProjectTask(ticked, 'a', now)
  expect(ids(opened)).toBe('other a b last')
  expect(opened[1]).toMatchObject({ completed: false, completedAt: null })
})
