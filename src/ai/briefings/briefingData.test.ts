/*
 * Runs one made-up day through `morningData` and `eveningData` and compares what comes out of
 * each. The fixture holds items that should appear beside items that should be left out, and most
 * titles hint at the reason, so a missing or extra title in a failure points to the rule that
 * changed. Variants spread the same day with one field replaced.
 */
import { expect, it } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { type BriefingDay, eveningData, morningData } from './briefingData'

/**
 * Must stay the same day as `now` below, whose month counts from 0, because the functions derive
 * their date from `now` and not from this key.
 */
const today = '2026-03-11'
const task = (title: string, fields: Partial<Task> = {}): Task => ({ id: title, title, duration: 60, ...fields })
const series = (title: string, fields: Partial<RecurringTask>): RecurringTask => ({
  id: title,
  title,
  startTime: '07:00',
  duration: 45,
  recurrence: { type: 'daily', startDate: '2026-01-01' },
  ...fields,
})
/**
 * Matches the visibility test of the fixture, so whatever carries it is hidden. "Cook" carries it
 * in the exception of today alone, which shows that a series is judged by its day.
 */
const ofBen = { assignedUserSyncIds: ['ben'] }

const day: BriefingDay = {
  now: new Date(2026, 2, 11, 9, 30),
  language: 'en',
  goalsProjectsEnabled: true,
  projects: [{ id: 'book', status: 'active' }],
  isVisibleForUser: ({ assignedUserSyncIds = [] }) => !assignedUserSyncIds.includes('ben'),
  // Seven items: the one dated today is dropped, then five of the other six are named. Cutting
  // before filtering would leave four.
  getOverdueTasks: () => [
    { ...task('ended today', { date: today }), _overdueType: 'scheduled' },
    ...['one', 'two', 'three', 'four', 'five', 'six'].map(title => ({
      ...task(title, { date: '2026-03-01' }),
      _overdueType: 'scheduled' as const,
    })),
  ],
  tasks: [
    task('Taxes #money', { date: today, startTime: '10:00', priority: 3 }),
    task('Run', { date: today, startTime: '06:00', completed: true }),
    task("Ben's dentist", { date: today, startTime: '11:00', ...ofBen }),
    task('Try this out', { date: today, startTime: '12:00', isExample: true }),
    task('Lunch', { date: today, startTime: '12:00', imported: true }),
    task('Holiday', { date: today, isAllDay: true, imported: true }),
    task("Ben's meeting", { date: today, startTime: '15:00', imported: true, ...ofBen }),
    task('To-do of a server', { date: today, startTime: '16:00', imported: true, isTaskCalendar: true }),
    task('Call Ann', { date: '2026-03-12', startTime: '09:00' }),
  ],
  recurringTasks: [
    series('Swim', { exceptions: { [today]: { startTime: '18:30', duration: 90 } } }),
    series('Bins', { isAllDay: true, startTime: '00:00', duration: 0 }),
    series('Stretch', { completedDates: [today] }),
    series('Cook', { exceptions: { [today]: ofBen } }),
    series('Moved', { exceptions: { [today]: { skipped: true } } }),
  ],
  unscheduledTasks: [
    task('Stamps', { deadline: today }),
    task('Gift', { deadline: '2026-03-18', priority: 1 }),
    task('Far off', { deadline: '2026-03-19', priority: 2 }),
    task('Chapter 1', { projectId: 'book', priority: 3 }),
    task('Some day', { bucketId: 'b1' }),
    task('Done', { completed: true }),
    task('Example', { isExample: true, deadline: today }),
    task("Ben's errand", ofBen),
  ],
}

it('tells the morning of the own day, with its own hours and lengths', () => {
  const data = morningData(day)
  expect(data.dayOfWeek).toBe('Wednesday')
  expect(data.scheduledTasks).toEqual([
    { title: 'Taxes #money', time: '10:00', priority: 3 },
    { title: 'Run', time: '06:00', priority: 0 },
  ])
  // The exception moves "Swim" from 07:00 to 18:30. "Stretch" is completed today, "Cook" is hidden
  // and "Moved" is skipped, so none of them is told.
  expect(data.recurringTasks).toEqual([
    { title: 'Swim', time: '18:30' },
    { title: 'Bins', time: null },
  ])
  // "Holiday" has no start time and sorts first. The to-do of a server is imported but no event,
  // so it appears neither here nor among the scheduled tasks.
  expect(data.calendarEvents.map(({ title, time }) => [title, time])).toEqual([
    ['Holiday', null],
    ['Lunch', '12:00'],
  ])
  // Two tasks, the swim and the lunch; an event that lasts all day takes no hour of it.
  expect(data.totalMinutes).toBe(60 + 60 + 90 + 60)
  expect(data.overdueTasks.map(({ title }) => title)).toEqual(['one', 'two', 'three', 'four', 'five'])
  expect(data.deadlinesToday).toEqual([{ title: 'Stamps' }])
  // The limit is seven days ahead and includes its last day: the 18th is told, the 19th is not.
  expect(data.upcomingDeadlines).toEqual([{ title: 'Gift', deadline: '2026-03-18' }])
  // Stamps, Gift and Far off are the inbox; Chapter 1 belongs to an active project.
  expect([data.inboxCount, data.projectTaskCount]).toEqual([3, 1])
  // Without projects, Chapter 1 counts as an inbox task, so 3 and 1 become 4 and 0.
  const withoutProjects = morningData({ ...day, goalsProjectsEnabled: false })
  expect([withoutProjects.inboxCount, withoutProjects.projectTaskCount]).toEqual([4, 0])
  const afterItsDeletion = morningData({ ...day, projects: [] })
  expect([afterItsDeletion.inboxCount, afterItsDeletion.projectTaskCount]).toEqual([4, 0])
})

it('tells the evening what was done, what is left, and what could come tomorrow', () => {
  const data = eveningData(day)
  expect(data.completedTasks).toEqual([{ title: 'Run', priority: 0 }])
  expect(data.incompleteTasks).toEqual([{ title: 'Taxes #money', priority: 3 }])
  expect(data.completionRate).toBe(50)
  expect(data.tomorrowTasks).toEqual([{ title: 'Call Ann', time: '09:00' }])
  // Priorities 2, 1 and none, in falling order. Chapter 1 has priority 3 but is left out because
  // of its project.
  expect(data.inboxSuggestions.map(({ title }) => title)).toEqual(['Far off', 'Gift', 'Stamps'])
  // No tasks at all must give 0 and not NaN.
  expect(eveningData({ ...day, tasks: [] }).completionRate).toBe(0)
})
