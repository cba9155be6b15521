/*
 * Checks at which minute the facts about a task at ten change.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { rowFacts } from './rowFacts'

const atTen: Task = { id: 't', title: 'Call', date: '2026-03-11', startTime: '10:00', duration: 60 }

// Sixty minutes from 10:00 end before 11:00, when a task is overdue; an event is over only after
// that minute, at 11:01.
it.each<[string, Partial<Task>, string[]]>([
  ['09:59', {}, []],
  ['10:59', {}, ['isRunning']],
  ['11:00', {}, ['isOverdue']],
  ['10:30', { duration: undefined }, ['isOverdue']],
  ['09:00', { date: '2026-03-10' }, ['isOverdue']],
  ['12:00', { isAllDay: true }, []],
  ['10:30', { completed: true }, ['isOver']],
  ['10:30', { imported: true }, ['isEvent', 'isRunning']],
  ['11:01', { imported: true }, ['isEvent', 'isOver']],
  ['11:01', { imported: true, isTaskCalendar: true }, ['isOverdue']],
])('at %s, a task from ten with %o is %o', (time, fields, expected) => {
  const facts = rowFacts({ ...atTen, ...fields }, new Date(`2026-03-11T${time}`))
  // Facts come in the order in which `rowFacts` returns them.
  expect(Object.entries(facts).flatMap(([fact, holds]) => (holds ? fact : []))).toEqual(expected)
})
