import { expect, test } from 'vitest'
import { overlapsFocusSession } from './sessionLayout'

const date = '2026-05-04'
const sessionAt = (scheduledTime: string, isCompleted: boolean) => ({
  project: {
    id: 'p',
    hyperzelvo: { enabled: true, scheduledTime: '20:00', scheduledTimeOverrides: { [date]: scheduledTime } },
  },
  date,
  isCompleted,
  isOverdue: false,
})

test.each([
  ['10:10', true, '10:00', 30, true],
  ['10:30', true, '10:00', undefined, false],
  ['09:30', true, '10:00', 30, false],
  ['09:30', false, '10:00', 30, true],
])('a session at %s (done: %s) and a task at %s for %s minutes', (session, isDone, startTime, duration, overlaps) => {
  expect(overlapsFocusSession({ startTime, duration }, [sessionAt(session, isDone)])).toBe(overlaps)
})
