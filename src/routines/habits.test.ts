/*
 * Checks streaks, the making of a habit and the lower bound of a count. The streak cases share one
 * fixed Friday and one habit with a target of 8; each row overrides fields of that habit and gives
 * its counts from today backwards.
 */
import { expect, test } from 'vitest'
import { addDays } from '../lib/civilDate'
import { type Habit, type HabitLogs, habitStreak, newHabit, withHabitCount } from './habits'

// 7 o'clock in the morning here is the day before in UTC.
process.env.TZ = 'Asia/Shanghai'

const today = '2024-05-10' // a Friday
const water: Habit = { id: 'w', name: 'Water', icon: 'Droplets', color: 'blue', type: 'doMore', target: 8 }

/** Counts of today and the days before it. */
const logs = (...counts: number[]): HabitLogs =>
  Object.fromEntries(counts.map((count, days) => [addDays(today, -days), { w: count }]))

// In the second row today and the two days before it reach 8 and the 2 ends the run, so both
// figures are 3. In the last row 23:00 UTC on 8 May is 07:00 on 9 May here, which leaves two days.
test.each([
  ['today is not met yet', {}, logs(3, 8, 9, 2), { current: 0, best: 2 }],
  ['today is met', {}, logs(8, 8, 9, 2), { current: 3, best: 3 }],
  ['days between do not count', { scheduledDays: [1, 3, 5] }, logs(8, 0, 8, 0, 8, 0, 0, 1), { current: 3, best: 3 }],
  ['a ceiling is met without counts', { type: 'limit' as const, target: 2 }, {}, { current: 365, best: 365 }],
  [
    'nothing before the local day of its making counts',
    { type: 'limit' as const, target: 2, createdAt: '2024-05-08T23:00:00.000Z' },
    {},
    { current: 2, best: 2 },
  ],
])('streak: %s', (_, changes, counts, expected) => {
  expect(habitStreak({ ...water, ...changes }, counts, today)).toEqual(expected)
})

test('a new habit has its own id and belongs to the current user', () => {
  const now = new Date('2024-05-10T08:00:00Z')
  const habit = newHabit({ ...water, archived: true }, 'me', 'fresh', now)
  expect(habit).toMatchObject({ id: 'fresh', ownerSyncId: 'me', archived: false, createdAt: now.toISOString() })
  // Without an owner the key itself is absent, not set to null.
  expect('ownerSyncId' in newHabit(water, null, 'fresh', now)).toBe(false)
})

test('a count never falls below nothing', () => {
  expect(withHabitCount({ [today]: { x: 1 } }, today, 'w', -2)).toEqual({ [today]: { x: 1, w: 0 } })
})
