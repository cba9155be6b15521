/*
 * Checks how much room a frame leaves for a task, and which tasks may fill it.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { nudgeCandidates, nudgeWindow } from './nudgeRules'

// The smaller number wins, as in 60 and 40. Exactly 30 minutes left is too few, and so is a gap of
// 14.
it.each([
  [60, 200, 60],
  [60, 40, 40],
  [30, 200, 0],
  [60, 14, 0],
  [60, -5, 0],
])('with %i minutes left in the frame and %i until the next item, a task may take %i', (left, gap, window) => {
  const moment = { activeFrameForNudge: { minutesRemaining: left }, agendaNowMarker: { gapMinutes: gap } }
  expect(nudgeWindow(moment)).toBe(window)
})

it('chooses among the inbox and what today has left behind', () => {
  const item = (id: string, fields: Partial<Task>): Task => ({ id, title: id, ...fields })
  const candidates = nudgeCandidates({
    today: '2026-03-11',
    thisMinute: new Date(2026, 2, 11, 10),
    isVisibleForUser: () => true,
    unscheduledTasks: [item('inbox', {}), item('bucket', { bucketId: 'b1' })],
    // At 10:00 "running" still lasts until 10:30 and is left out. "ended" has no duration and is
    // measured by the usual one. An all-day task counts whatever its start time.
    getTasksForDate: () => [
      item('ended', { startTime: '09:30' }),
      item('running', { startTime: '09:30', duration: 60 }),
      item('all day', { startTime: '12:00', isAllDay: true }),
      item('done', { startTime: '08:00', completed: true }),
      item('event', { startTime: '08:00', imported: true }),
    ],
  })
  expect(candidates.map(({ task }) => task.id)).toEqual(['inbox', 'ended', 'all day'])
})
