/*
 * Checks which reminders each look reports, given the look before it. The cases build real
 * reminders from two tasks and feed a series of clock times through the function, comparing the
 * keys that come out. A last test covers the change of day.
 */
import { expect, it } from 'vitest'
import type { Task } from '../tasks'
import { type Look, lookForReminders } from './dueReminders'
import { reminderSettingsDefaults, withReminderPreset } from './reminderSettings'
import { remindersOn } from './triggers'

const today = '2026-03-11'
/**
 * Without a zone, such a string is read as local time, so the cases hold wherever they run.
 */
const at = (time: string, date = today) => new Date(`${date}T${time}`)
const dentist: Task = { id: '5', title: 'Dentist', date: today, startTime: '10:00', duration: 30 }
const rent: Task = { id: '25', title: 'Rent', date: today, isAllDay: true }

/**
 * This preset adds the reminders five minutes ahead and at the end to those of the standard one,
 * which gives the cases more moments to pass.
 */
const remindersOf = (tasks: Task[]) =>
  remindersOn(today, {
    tasks,
    recurringTasks: [],
    isVisibleForUser: () => true,
    reminderSettings: withReminderPreset(reminderSettingsDefaults, 'aggressive'),
  })

/** What the user is told at each look. */
function told(looks: [Date, Task[]][], first: Look = { at: null, told: [] }) {
  // Each look is handed to the next, as a running page would do. Without that, every step would
  // count as a first look.
  let last = first
  return looks.map(([now, tasks]) => {
    const { due, look } = lookForReminders(remindersOf(tasks), last, now)
    last = look
    return due.map(({ key }) => key).join(' ')
  })
}

/**
 * A first look reaches back two minutes, its far edge excluded. Opened at 09:46:50 it starts from
 * 09:44:50 and finds the reminder of 09:45; at 09:47:00 it starts from exactly 09:45 and does not.
 * In the case of the sleeping device, 09:45 and 09:55 have both passed by 09:57, and only the
 * later is told for the dentist.
 */
const plan = [dentist, rent]
it.each<[string, [Date, Task[]][], string[]]>([
  [
    'once, as the clock ticks',
    ['09:44:55', '09:45:10', '09:45:25', '09:46:40', '09:55:05'].map(time => [at(time), plan]),
    ['', 'b15-5', '', '', 'b5-5'],
  ],
  ['of what the page was opened for in time', [[at('09:46:50'), plan]], ['b15-5']],
  ['of nothing that a closed page has missed', [[at('09:47:00'), plan]], ['']],
  [
    'what a sleeping device has missed, of each task the latest, all-day ones too',
    [
      [at('07:00'), plan],
      [at('09:57'), plan],
      [at('09:57:15'), plan],
    ],
    ['', 'morning-25 b5-5', ''],
  ],
  [
    'nothing that is over',
    [
      [at('08:30'), plan],
      [at('10:20'), plan],
    ],
    ['', ''],
  ],
  [
    'again after the task has moved',
    [
      [at('10:00'), plan],
      [at('13:59:50'), [{ ...dentist, startTime: '14:00' }]],
      [at('14:00:05'), [{ ...dentist, startTime: '14:00' }]],
    ],
    ['start-5', '', 'start-5'],
  ],
])('tells %s', (_, looks, expected) => expect(told(looks)).toEqual(expected))

// The last look was 15 seconds ago, but the two-minute window reaches further, to 23:58:05, and so
// takes in the start at midnight. The single id left in `told` is the new one: "old" went with its
// day.
it('begins each day afresh, and looks back to yesterday', () => {
  const yesterday = { at: at('23:59:50', '2026-03-10').getTime(), told: ['old'] }
  const { due, look } = lookForReminders(remindersOf([{ ...dentist, startTime: '00:00' }]), yesterday, at('00:00:05'))
  expect(due.map(({ key }) => key)).toEqual(['start-5'])
  expect(look.told).toHaveLength(1)
})
