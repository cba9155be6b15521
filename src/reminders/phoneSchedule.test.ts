/*
 * Checks the list handed to a phone's shell: its range, order, texts and the mix of task reminders
 * with focus sessions. One planner serves all tests, each overriding what it needs, and the clock
 * is fixed so that the expected moments can be written out.
 */
import { expect, it } from 'vitest'
import type { Project } from '../goals'
import type { Task } from '../tasks'
import { phoneSchedule, type SchedulePlanner } from './phoneSchedule'
import { reminderSettingsDefaults } from './reminderSettings'

/**
 * A Wednesday. The project's session on Friday therefore falls on 27 March, within the range.
 */
const now = new Date('2026-03-25T09:50')
const task = (id: string, date: string, startTime: string, more: Partial<Task> = {}): Task => ({
  id,
  title: id,
  date,
  startTime,
  ...more,
})
const project = {
  id: 'p',
  title: 'Novel',
  status: 'active',
  hyperzelvo: {
    enabled: true,
    scheduledDays: ['friday'],
    scheduledTime: '08:00',
    createdAt: '2026-03-25T08:00:00.000Z',
  },
} as unknown as Project

/**
 * Each task stands for one rule. "Call" is ten minutes away, so its reminder of 09:45 has passed
 * and only the start remains. "Far" lies on 2 April, one day after the last date covered. "Done"
 * is completed and must not appear.
 */
const planner: SchedulePlanner = {
  tasks: [
    task('Dentist [[teeth]]', '2026-03-26', '09:00'),
    task('Call', '2026-03-25', '10:00'),
    task('Summer time', '2026-03-29', '09:00'),
    task('Far', '2026-04-02', '09:00'),
    task('Done', '2026-03-25', '12:00', { completed: true }),
  ],
  unscheduledTasks: [task('Chapter', '', '', { projectId: 'p' })],
  recurringTasks: [],
  projects: [project],
  goalsProjectsEnabled: true,
  isVisibleForUser: () => true,
  reminderSettings: { ...reminderSettingsDefaults, enabled: true },
}
/**
 * Returns the key followed by the values in the order they were passed, so the tests can see which
 * text was chosen and with what numbers.
 */
const t = ((key: string, values = {}) => [key, ...Object.values(values)].join(' ')) as never
const at = (time: string) => new Date(time).getTime()

// The task on 29 March is there for zones that change their clocks that day: its reminders must
// stay at 08:45 and 09:00 local time.
it('holds the coming week, soonest first', () => {
  const schedule = phoneSchedule(planner, now, t)
  expect(schedule.map(({ taskId, type, triggerAtMillis }) => [taskId, type, triggerAtMillis])).toEqual([
    ['Call', 'start', at('2026-03-25T10:00')],
    ['Dentist [[teeth]]', 'before15', at('2026-03-26T08:45')],
    ['Dentist [[teeth]]', 'start', at('2026-03-26T09:00')],
    ['hz-p', 'hz-upnext', at('2026-03-27T07:50')],
    ['hz-p', 'hz-start', at('2026-03-27T08:00')],
    ['Summer time', 'before15', at('2026-03-29T08:45')],
    ['Summer time', 'start', at('2026-03-29T09:00')],
  ])
  // The bracketed part is dropped from the title shown, while the task's id above keeps it.
  expect(schedule[1]).toMatchObject({ title: 'Dentist', body: 'reminders.before15', isCalendarEvent: false })
  expect(schedule[3]?.id).toBe('hz-upnext-p-2026-03-27')
  // The 10 is the minutes left when the reminder fires, not now. The 1 is "Chapter", which is
  // found among the unscheduled tasks.
  expect(schedule[3]?.body).toBe('reminders.hzUpNextWithTasks Novel 10 1')
})

// The override is stored without leading zeros, as "9:0", and must still be read as 09:00, with
// the earlier reminder at 08:50.
it('reminds of a session that was pulled to a full hour', () => {
  const hyperzelvo = { ...project.hyperzelvo, scheduledTimeOverrides: { '2026-03-27': '9:0' } } as Project['hyperzelvo']
  const schedule = phoneSchedule({ ...planner, tasks: [], projects: [{ ...project, hyperzelvo }] }, now, t)
  expect(schedule.map(({ triggerAtMillis }) => triggerAtMillis)).toEqual([
    at('2026-03-27T08:50'),
    at('2026-03-27T09:00'),
  ])
})

// The defaults have task reminders switched off and say nothing of focus sessions, which counts as
// on.
it('keeps the focus sessions when tasks are to be quiet', () => {
  const schedule = phoneSchedule({ ...planner, reminderSettings: reminderSettingsDefaults }, now, t)
  expect(schedule.map(({ type }) => type)).toEqual(['hz-upnext', 'hz-start'])
})
