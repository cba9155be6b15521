/*
 * Checks what `countGoals` answers for a list of one goal, with 2026-03-11 as today.
 */
import { expect, test } from 'vitest'
import type { Goal } from '../../goals'
import { countGoals } from './tabBadges'

const goal = (status: string, targetDate?: string) => ({ id: '', title: '', status, targetDate }) as Goal

// The first two rows hold the border: yesterday is late, today is not. The last two keep the late
// date and change only the status.
test.each([
  ['an open goal that is late', goal('active', '2026-03-10'), { count: 1, isLate: true }],
  ['one that is due today', goal('active', '2026-03-11'), { count: 1, isLate: false }],
  ['one without a date', goal('active'), { count: 1, isLate: false }],
  ['a completed one', goal('completed', '2026-03-10'), { count: 1, isLate: false }],
  ['an archived one', goal('archived', '2026-03-10'), { count: 0, isLate: false }],
])('the badge of %s', (_, shown, badge) => {
  expect(countGoals([shown], '2026-03-11')).toEqual(badge)
})
