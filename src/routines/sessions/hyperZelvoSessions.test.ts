/*
 * Checks on which dates of a month a project shows a session, and when that session can be
 * started. A helper asks for each date in turn and puts the answers into short texts, so a case
 * reads as a list of days.
 */
import { expect, test } from 'vitest'
import type { HyperZelvoSessionConfig } from '../../goals'
import { hyperZelvoSessionsForDate, isHyperZelvoSessionReachable } from './hyperZelvoSessions'

// A Wednesday.
const now = new Date(2026, 4, 6, 9, 59)
const dates = Array.from({ length: 30 }, (_, day) => `2026-05-${String(day + 1).padStart(2, '0')}`)

/**
 * At 9:00 with the default 60 minutes it lasts until 10:00, so at 9:59 today's session is not yet
 * overdue.
 */
const weekly = {
  enabled: true,
  isRecurring: true,
  scheduledDays: ['monday', 'wednesday'],
  scheduledTime: '9:00',
  createdAt: '2026-05-01T08:00:00Z',
}
const once = { enabled: true, isRecurring: false, scheduledDate: '2026-05-02' }

/** The dates that show a session, with how they show it. */
function shown(hyperzelvo: HyperZelvoSessionConfig, at = now) {
  const projects = [{ id: 'p', status: 'active', hyperzelvo }]
  return dates.flatMap(date =>
    hyperZelvoSessionsForDate(projects, date, at).map(
      ({ isCompleted, isOverdue }) => `${date.slice(8)}${isCompleted ? ' done' : isOverdue ? ' overdue' : ''}`,
    ),
  )
}

// The search begins seven days back, on Wednesday 29 April, but that is before createdAt, so
// Monday the 4th comes first. Only one open date is shown per project: the 6th appears once the
// 4th is done, and the 11th when both are skipped.
test.each([
  ['a missed one comes first', weekly, ['04 overdue']],
  ['done ones stay, the next follows', { ...weekly, completions: [{ date: '2026-05-04' }] }, ['04 done', '06']],
  ['none is older than the series', { ...weekly, createdAt: '2026-05-05T08:00:00Z' }, ['06']],
  ['skipped dates are passed over', { ...weekly, skippedDates: ['2026-05-04', '2026-05-06'] }, ['11']],
  ['one that happens once waits until it is done', once, ['02 overdue']],
  ['switched off', { ...weekly, enabled: false }, []],
])('sessions of a month: %s', (_, config, sessions) => expect(shown(config)).toEqual(sessions))

test("today's session is overdue when its hour has passed", () => {
  // Created after Monday the 4th, so no earlier date is open and today's comes first. 540 + 60 =
  // 600 minutes is exactly 10:00, and the end itself already counts as passed.
  const today = { ...weekly, createdAt: '2026-05-06T01:00:00Z' }
  expect(shown(today, new Date(2026, 4, 6, 10, 0))).toEqual(['06 overdue'])
})

test('a session can be started from its time on', () => {
  const session = { date: '2026-05-06', isOverdue: false }
  // The override replaces the usual 9:00 for this date. Its very minute, 599, is enough to start;
  // 9:58 is too early, and tomorrow's session is refused whatever the time.
  const config = { ...weekly, scheduledTimeOverrides: { '2026-05-06': '9:59' } }
  expect(isHyperZelvoSessionReachable(session, config, now)).toBe(true)
  expect(isHyperZelvoSessionReachable(session, config, new Date(2026, 4, 6, 9, 58))).toBe(false)
  expect(isHyperZelvoSessionReachable({ ...session, date: '2026-05-07' }, config, now)).toBe(false)
})
