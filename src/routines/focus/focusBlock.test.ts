/*
 * Checks which tasks make up a focus block and when focus mode is offered, using short spans of
 * time as tasks.
 */
import { expect, it } from 'vitest'
import { timeToMinutes } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import { focusBlockAt, isFocusTime } from './focusBlock'

/** "09:00-10:00" */
const item = (span: string, more: Partial<Task> = {}): Task => {
  const [startTime = '', end] = span.split('-')
  return { id: span, title: span, startTime, duration: timeToMinutes(end) - timeToMinutes(startTime), ...more }
}
/**
 * Out of order on purpose: the block has to sort by start.
 */
const day = ['11:45-12:00', '09:00-10:00', '08:30-09:35', '09:50-11:00', '11:00-11:30'].map(span => item(span))

it('takes in what runs now and what follows without a gap', () => {
  // At 09:30 the first two run until 10:00; 09:50 stretches that to 11:00, and 11:00 to 11:30. The
  // task at 11:45 leaves a gap and stays out.
  const { tasks, end } = focusBlockAt(day, 9 * 60 + 30)
  expect(tasks.map(({ id }) => id)).toEqual(['08:30-09:35', '09:00-10:00', '09:50-11:00', '11:00-11:30'])
  expect(end).toBe(11 * 60 + 30)
})

// At least 45 minutes must lie ahead: 10:30 leaves 30, 11:00 leaves 60.
it.each([
  ['09:30-10:30 alone', [item('09:30-10:30')], false],
  ['followed by another', [item('09:30-10:30'), item('10:30-11:00')], true],
  ['followed by one that is done', [item('09:30-10:30'), item('10:30-11:00', { completed: true })], false],
  ['nothing running', [item('10:01-12:00')], false],
  ['a task without a length', [item('09:59-12:00', { duration: undefined })], false],
])('offers focus mode at ten: %s', (_, items, isOffered) => expect(isFocusTime(items, 600)).toBe(isOffered))
