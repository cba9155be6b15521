/*
 * Tests how much of a plan is left and when a task can be continued tomorrow. The remainder is
 * rounded up to quarter hours but never exceeds the plan: 60 - 20 = 40 gives 45, while 50 - 1 = 49
 * would give 60 and is held at 50.
 */
import { expect, it } from 'vitest'
import { continueTomorrowAction, noNextStep, remainingMinutes } from './nextStep'
import type { Task } from './records'

const task: Task = { id: 'a', title: 'Call Ann', projectId: 'p', startTime: '09:00', duration: 30 }

it.each([
  [60, 20, 45],
  [60, 50, 15],
  [60, 10, 60],
  [50, 1, 50],
  [60, 75, 60],
  [60, 0, 60],
])('of %i minutes with %i recorded leaves %i', (planned, recorded, expected) => {
  expect(remainingMinutes(planned, recorded)).toBe(expected)
})

it('continues an unstarted task tomorrow, but no repeating one', () => {
  expect(continueTomorrowAction(task, { today: '2025-12-31' })).toMatchObject({
    kind: 'continue',
    slot: { date: '2026-01-01', startTime: '09:00', duration: 30, isAllDay: false },
    unschedule: 'project',
    remove: true,
  })
  expect(continueTomorrowAction({ ...task, imported: true }, { today: '2025-12-31' })).not.toHaveProperty('remove')
  // The prefix of the id alone marks it as repeating.
  expect(continueTomorrowAction({ ...task, id: 'recurring-a-2025-12-31' }, { today: '2025-12-31' })).toBe(noNextStep)
  expect(continueTomorrowAction(task, { today: 'today' })).toBe(noNextStep)
})
