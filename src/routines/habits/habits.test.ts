/*
 * Checks streaks, new habits, counts, changes of aim over time and the order of habits. Dates are
 * fixed around one Friday and the time zone is set, so the results do not depend on when or where
 * the tests run.
 */
import { expect, test } from 'vitest'
import { addDays } from '../../lib/civilDate'
import {
  type Habit,
  type HabitLogs,
  habitStreak,
  habitsOn,
  newHabit,
  withHabitChanges,
  withHabitCount,
  withHabitMoved,
} from './habits'

// 7 o'clock in the morning here is the day before in UTC.
process.env.TZ = 'Asia/Shanghai'

const today = '2024-05-10' // a Friday
const water: Habit = { id: 'w', name: 'Water', icon: 'Droplets', color: 'blue', type: 'doMore', target: 8 }

/** Counts of today and the days before it. */
const logs = (...counts: number[]): HabitLogs =>
  Object.fromEntries(counts.map((count, days) => [addDays(today, -days), { w: count }]))

// With Monday, Wednesday and Friday scheduled, places 0, 2 and 4 hold 8 and the zeros between are
// skipped; the Friday a week earlier, at place 7, has 1 and ends the run at 3.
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
  expect('ownerSyncId' in newHabit(water, null, 'fresh', now)).toBe(false)
})

test('a count never falls below nothing', () => {
  expect(withHabitCount({ [today]: { x: 1 } }, today, 'w', -2)).toEqual({ [today]: { x: 1, w: 0 } })
})

test('a new target and new weekdays hold from today on, and leave the past as it was', () => {
  // Without a zone the time is local, so 07:00 on the 10th is still the 9th in UTC, and a change
  // dated by UTC would fail here.
  const change = (habits: Habit[], changes: Partial<Habit>, date = today) =>
    withHabitChanges(habits, 'w', changes, new Date(`${date}T07:00:00`))
  const sixADay = { ...water, target: 6, createdAt: '2024-01-01T08:00:00.000Z' }
  const renamed = change([sixADay], { name: 'Tea' })
  // A new name alone changes no aim, so no history is kept.
  expect(renamed[0]?.earlierAims).toBeUndefined()

  // Two changes on one day: 9 replaces 8 before a day has passed, so the days before today still
  // show 6.
  const mondays = change(change(renamed, { target: 8 }), { target: 9, scheduledDays: [1] })
  const aimOn = (date: string) => habitsOn(mondays, date).map(({ name, target }) => [name, target])
  // 10 May is empty because it is a Friday and only Mondays are scheduled from then on.
  expect(['2024-05-06', '2024-05-09', today, '2024-05-13'].map(aimOn)).toEqual([
    [['Tea', 6]],
    [['Tea', 6]],
    [],
    [['Tea', 9]],
  ])
  const [habit = water] = change(mondays, { type: 'limit', target: 3 }, '2024-05-15')
  expect(habitsOn([habit], '2024-05-13')).toMatchObject([{ type: 'doMore', target: 9 }])
  // Today is no longer scheduled, so its 0 is skipped; the four days before it meet the 6 that
  // held then, and 5 May has no count and ends the run.
  expect(habitStreak(habit, logs(0, 6, 6, 6, 6), today)).toEqual({ current: 4, best: 4 })
  // A habit made today has no earlier day whose aim would need keeping. Its making falls on 9 May
  // in UTC, so the local day must decide.
  expect(change([{ ...water, createdAt: `${today}T00:10:00+08:00` }], { target: 3 })[0]).not.toHaveProperty(
    'earlierAims',
  )
})

test('moves a habit among those that are shown; the others keep their places, and archived ones come last', () => {
  const named = (id: string, more: Partial<Habit> = {}) => ({ id, ...more }) as Habit
  const [a, b, c, old] = [named('a'), named('b'), named('c'), named('old', { archived: true })]
  // Places count within the shown habits: the first goes to place 2, behind the other two, and the
  // archived one moves to the end.
  expect(withHabitMoved([a, old, b, c], [a, b, c], 0, 2)).toEqual([b, c, a, old])
  // The habit that is not shown stays first while the two shown ones swap.
  expect(withHabitMoved([a, b, c], [b, c], 0, 1)).toEqual([a, c, b])
})
