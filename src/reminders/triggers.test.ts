/*
 * Checks how a task turns into reminder moments, first in single steps and then along the whole
 * path. Tables feed tasks to `computeReminderTriggers` and `reminderCategory`; later cases pass a
 * planner to `remindersOn`, which joins dated tasks with the occurrences of series. The last case
 * compares real instants, and its UTC times hold where the clock runs one hour ahead of UTC in
 * winter and two in summer.
 */
import { expect, it } from 'vitest'
import { instantOn } from '../lib/civilDate'
import type { RecurringTask, Task } from '../tasks'
import { type ReminderSettings, reminderSettingsDefaults, withReminderPreset } from './reminderSettings'
import { computeReminderTriggers, reminderCategory, remindersOn } from './triggers'

const date = '2026-03-11'
const task = (id: string, startTime: string, more: Partial<Task> = {}): Task => ({
  id,
  title: id,
  date,
  startTime,
  ...more,
})
const { categories } = withReminderPreset(reminderSettingsDefaults, 'aggressive')

// Minutes count from midnight: 09:00 is 540, so the early reminders fall at 525 and 535, and a
// duration of 45 puts the end at 585. Without a duration the end equals the start. Only negative
// minutes are dropped, so an end after midnight stays, as 1460 does.
it.each([
  [task('a', '09:00', { duration: 45 }), ['b15-a 525', 'b5-a 535', 'start-a 540', 'end-a 585']],
  // What would lie before midnight is left out.
  [task('a', '00:10'), ['b5-a 5', 'start-a 10', 'end-a 10']],
  [task('a', '23:50', { duration: 30 }), ['b15-a 1415', 'b5-a 1425', 'start-a 1430', 'end-a 1460']],
  [task('a', '09:00', { isAllDay: true }), ['morning-a 480']],
  // Later days of an event neither begin anew nor end before the last one.
  [task('a', '00:00', { duration: 1440, beganEarlier: true, endsLater: true }), []],
  [task('a', '00:00', { duration: 60, beganEarlier: true }), ['end-a 60']],
  [task('a', ''), []],
])('%o reminds at %o', (item, expected) => {
  const triggers = computeReminderTriggers(item, categories[reminderCategory(item)], '08:00')
  expect(triggers.map(({ key, triggerMin }) => `${key} ${triggerMin}`)).toEqual(expected)
})

// The order of the checks matters: an all-day occurrence of a series counts as all-day, not as
// recurring.
it.each([
  [task('recurring-7-2026-03-11', '09:00'), 'recurringTasks'],
  [task('recurring-7-2026-03-11', '', { isAllDay: true }), 'allDayTasks'],
  [task('a', '09:00', { imported: true }), 'calendarEvents'],
  [task('a', '09:00', { imported: true, isTaskCalendar: true }), 'calendarTasks'],
  [task('a', '09:00'), 'scheduledTasks'],
])('%o counts among %s', (item, category) => expect(reminderCategory(item)).toBe(category))

const everybody = () => true
const series: RecurringTask = {
  id: 7,
  title: 'Stretch',
  startTime: '07:00',
  recurrence: { type: 'daily', startDate: '2026-03-01' },
  exceptions: { [date]: { startTime: '07:30' } },
}

it('finds the open tasks of a date, series among them', () => {
  const tasks = [
    task('open', '10:00'),
    task('done', '10:00', { completed: true }),
    task('past', '10:00', { date: '2026-03-10' }),
  ]
  const planner = {
    tasks,
    recurringTasks: [series],
    isVisibleForUser: everybody,
    reminderSettings: reminderSettingsDefaults,
  }
  // Dated tasks come before occurrences, without sorting by time. The exception moves the series
  // from 07:00 to 07:30, hence 450 and 435.
  expect(remindersOn(date, planner).map(({ key, triggerMin }) => `${key} ${triggerMin}`)).toEqual([
    'b15-open 585',
    'start-open 600',
    `b15-recurring-7-${date} 435`,
    `start-recurring-7-${date} 450`,
  ])
  expect(remindersOn(date, { ...planner, isVisibleForUser: () => false })).toEqual([])
})

it.each([{ enabled: true }, { enabled: true, categories: { allDayTasks: { morningReminder: true } } }])(
  'bears settings of which only a part is stored: %o',
  settings => {
    const tasks = [task('a', '10:00'), task('b', '', { isAllDay: true })]
    const planner = { tasks, recurringTasks: [series], isVisibleForUser: everybody }
    const reminders = remindersOn(date, { ...planner, reminderSettings: settings as unknown as ReminderSettings })
    // A category without stored flags yields nothing, so the timed task and the series stay
    // silent. The morning time is missing too and falls back to the default, 480 being 08:00.
    expect(reminders.map(({ triggerMin }) => triggerMin)).toEqual('categories' in settings ? [480] : [])
  },
)

it('means the time that the clock shows, also on the days on which the clocks change', () => {
  for (const day of ['2026-03-29', '2026-10-25']) {
    // Where the clocks change that night, 540 minutes added to midnight would show 10:00 in spring
    // and 08:00 in autumn.
    const nine = new Date(instantOn(day, 9 * 60))
    expect([nine.getDate(), nine.getHours(), nine.getMinutes()]).toEqual([Number(day.slice(8)), 9, 0])
  }
})

it('comes as many minutes before a start as were set, also in the nights in which the clocks change', () => {
  const nightOf = (date: string, startTime: string) => {
    const planner = { tasks: [task('a', startTime, { date })], recurringTasks: [], isVisibleForUser: everybody }
    const reminders = remindersOn(date, { ...planner, reminderSettings: reminderSettingsDefaults })
    return reminders.map(({ at }) => new Date(at).toISOString().slice(11, 16))
  }
  // 03:05 follows 01:59 by six minutes, and in autumn 02:59 comes twice.
  expect(nightOf('2026-03-29', '03:05')).toEqual(['00:50', '01:05'])
  // The start is 02:05 UTC, and fifteen real minutes earlier is the second 02:50 on the local
  // clock.
  expect(nightOf('2026-10-25', '03:05')).toEqual(['01:50', '02:05'])
})
