/*
 * Runs the figures of today, of all time and of missed tasks over small lists with a fixed date,
 * so that the expected sums can be checked by hand. A helper fills in the lists a test leaves out
 * and merges the three results into one record. The missed tasks also depend on the minute of the
 * day, which is noon unless a test passes another.
 */
import { expect, test } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { allTimeStatistics, missedTasks, openTasks, type StatisticsLists, todayStatistics } from './taskStatistics'

const today = '2026-03-11'

const daily: RecurringTask = {
  id: 'daily',
  title: 'Stretch',
  startTime: '07:00',
  duration: 20,
  recurrence: { type: 'daily', startDate: '2026-03-01' },
  completedDates: ['2026-03-05', '2026-03-10', '2026-03-11'],
}

/**
 * The minute counts from midnight, so the default is 720. It reaches missedTasks alone; the other
 * figures know just the date.
 */
function statisticsOf(lists: Partial<StatisticsLists>, minute = 12 * 60) {
  const all: StatisticsLists = {
    tasks: [],
    unscheduledTasks: [],
    recurringTasks: [],
    goals: [],
    projects: [],
    isVisibleForUser: item => !item.assignedUserSyncIds?.includes('her'),
    ...lists,
  }
  return {
    ...todayStatistics(all, today),
    ...allTimeStatistics(all, today),
    ...missedTasks(openTasks(all, today), today, minute),
  }
}

test('a series counts with every date up to today', () => {
  // The 1st to the 11th of March are 11 dates of 20 minutes, 220 in all. Three of them are
  // completed, which makes 60.
  expect(statisticsOf({ recurringTasks: [daily] })).toMatchObject({
    allTimeScheduledCount: 11,
    allTimeCompletedCount: 3,
    totalScheduledMinutes: 220,
    totalCompletedMinutes: 60,
    actualTodayNonImportedTasks: [{ id: 'recurring-daily-2026-03-11', completed: true }],
  })
})

test('today is what is planned for today or due, without calendars and without others’ tasks', () => {
  const { actualTodayNonImportedTasks, ...figures } = statisticsOf({
    tasks: [
      { id: 'done', title: 'Write', date: today, duration: 60, completed: true, focusMinutes: 25 },
      { id: 'open', title: 'Call', date: today, duration: 15 },
      { id: 'event', title: 'Feast', date: today, duration: 600, imported: true },
      { id: 'hers', title: 'Hers', date: today, duration: 60, assignedUserSyncIds: ['her'] },
      { id: 'later', title: 'Rest', date: '2026-03-12', duration: 60 },
    ],
    unscheduledTasks: [
      { id: 'due', title: 'Tax', deadline: today, duration: 30 },
      { id: 'idea', title: 'Sail', deadline: today, bucketId: 'b1' },
    ],
  })
  // The calendar event, her task, tomorrow's task and the one in a bucket drop out. Planned tasks
  // come before due ones.
  expect(actualTodayNonImportedTasks.map(task => task.id)).toEqual(['done', 'open', 'due'])
  // Planned are 60 + 15 + 30 minutes, the due task included; done are the 60 of 'done', whose
  // focus minutes are the 25.
  expect(figures).toMatchObject({
    actualTodayPlannedMinutes: 105,
    actualTodayCompletedMinutes: 60,
    actualTodayFocusMinutes: 25,
  })
})

test('an evening’s work counts for its own day, also when its stamp is in UTC', () => {
  const done: Task = { id: 1, title: 'Sweep', completed: true, duration: 10 }
  const plan = { title: 'Garden', status: 'completed' as const, createdAt: '' }
  const figures = statisticsOf({
    unscheduledTasks: [
      { ...done, completedAt: '2026-03-10T23:30:00.000Z' },
      { ...done, completedAt: '2026-03-11T23:30:00.000Z' },
      { ...done, completedAt: '2026-03-11T00:30:00+01:00' },
      { ...done, completedAt: '2026-03-11T08:00:00+01:00', projectId: 'p' },
    ],
    goals: [
      { ...plan, id: 'g1', updatedAt: '2026-03-10T23:30:00.000Z' },
      { ...plan, id: 'g2', updatedAt: '2026-03-11T23:30:00.000Z' },
    ],
  })
  // The first and third stamps are the same moment: 23:30 UTC on the 10th is 00:30 on the 11th one
  // hour further east. The second falls on the 12th there, so it counts for all time but not for
  // today. The task with a project is counted apart from the inbox.
  expect(figures).toMatchObject({
    inboxCompletedTodayCount: 2,
    inboxCompletedTodayMinutes: 20,
    allTimeInboxCompletedCount: 3,
    projectTasksCompletedTodayCount: 1,
    todayCompletedGoals: [{ id: 'g1' }],
  })
})

test('the streak ends at the first day without anything done, today included', () => {
  const tasks: Task[] = [{ id: 1, title: 'Write', date: '2026-03-09', completed: true }]
  // The 9th comes from the task, the 10th and 11th from the series. Nothing was done on the 8th,
  // so the 5th is out of reach.
  expect(statisticsOf({ tasks, recurringTasks: [daily] }).consecutiveDayStreak).toBe(3)
  const completedDates = ['2026-03-10']
  // Counting starts with today: without the 11th it stops at once, although the 9th and 10th were
  // active.
  expect(statisticsOf({ tasks, recurringTasks: [{ ...daily, completedDates }] }).consecutiveDayStreak).toBe(0)
})

test('a task is missed once its time is over, an all-day task or a deadline once its day is', () => {
  const lists = {
    tasks: [
      { id: 'timed', title: 'Call', date: today, startTime: '09:00', duration: 60 },
      { id: 'all day', title: 'Clean', date: today, startTime: '00:00', isAllDay: true },
      { id: 'old', title: 'Clean', date: '2026-03-08', startTime: '00:00', isAllDay: true },
    ],
    unscheduledTasks: [
      { id: 'due today', title: 'Tax', deadline: today, date: '2026-01-01', startTime: null },
      { id: 'was due', title: 'Tax', deadline: '2026-03-09' },
    ],
  }
  const missedAt = (minute: number) => statisticsOf(lists, minute).allTimeIncompleteTasks.map(task => task.id)
  // The call ends at 540 + 60 = 600. At 599 it is still running; at 600 it is over. 'due today' is
  // judged by its deadline, not by its older date.
  expect(missedAt(9 * 60 + 59)).toEqual(['old', 'was due'])
  expect(missedAt(10 * 60)).toEqual(['old', 'was due', 'timed'])
  expect(statisticsOf(lists, 600).todayIncompleteTasks.map(task => task.id)).toEqual(['timed'])
})

test('a planned task is missed by its own day, whatever deadline it has brought from the inbox', () => {
  const tasks = [
    { id: 'was due', title: 'Tax', deadline: '2026-03-09', date: today, startTime: '16:00', duration: 60 },
    { id: 'due later', title: 'Talk', deadline: '2026-03-20', date: '2026-03-10', startTime: '18:00', duration: 60 },
    { id: 'ended', title: 'Call', deadline: '2026-03-20', date: today, startTime: '09:00', duration: 60 },
  ]
  const { allTimeIncompleteTasks, todayIncompleteTasks } = statisticsOf({ tasks })
  // 'was due' starts at 16:00 today, so at noon it can still be done in spite of its past
  // deadline. 'due later' was planned for yesterday and 'ended' was over at 10:00.
  expect(allTimeIncompleteTasks.map(task => task.id)).toEqual(['due later', 'ended'])
  expect(todayIncompleteTasks.map(task => task.id)).toEqual(['ended'])
})
