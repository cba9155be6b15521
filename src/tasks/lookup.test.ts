/*
 * Tests what counts as overdue, which deadlines a date shows, and how a task is found by its id.
 * Each case builds small records from two factories whose defaults make a 09:00 task of today or a
 * daily all-day series. The overdue cases run through a helper that fixes the clock and turns
 * results into strings of type and id, so one comparison covers membership, type and order. Lookup
 * cases plant the same id in several lists, because the order in which these are searched decides
 * the result.
 */
import { describe, expect, it } from 'vitest'
import { collectOverdueItems, deadlineTasksForDate, locateTask } from './lookup'
import type { RecurringTask, Task } from './records'
import { expandRecurringForRange, recurringOccurrence } from './recurrence'

const everybody = () => true
const today = '2025-06-10'
const task = (id: string, more: Partial<Task> = {}): Task => ({
  id,
  title: id,
  date: today,
  startTime: '09:00',
  ...more,
})
const series = (id: string, more: Partial<RecurringTask> = {}): RecurringTask => ({
  id,
  title: id,
  isAllDay: true,
  recurrence: { type: 'daily', startDate: '2025-06-01' },
  ...more,
})

describe('overdue', () => {
  // Each series gets an occurrence for today without asking whether its rule falls on that day.
  // The clock has no zone, so it is read as local time.
  const overdueAt = (clock: string, lists: { tasks?: Task[]; recurringTasks?: RecurringTask[]; inbox?: Task[] }) => {
    const { tasks = [], recurringTasks = [], inbox: unscheduledTasks = [] } = lists
    return collectOverdueItems({
      now: new Date(`${today}T${clock}`),
      tasks,
      expandedRecurringTasks: recurringTasks.map(template => recurringOccurrence(template, today)),
      recurringTasks,
      unscheduledTasks,
      isVisibleForUser: item => !item.assignedUserSyncIds?.includes('other'),
    }).map(item => `${item._overdueType} ${item.id}`)
  }

  it('is a timed task once it has ended, an all-day one the day after', () => {
    const tasks = [
      task('short', { duration: 30 }),
      task('no length'),
      task('all day', { isAllDay: true }),
      task('yesterday', { date: '2025-06-09', isAllDay: true }),
    ]
    // The task ends at 09:00 + 30 minutes = minute 570, and 09:29 is minute 569. One without a
    // length ends at 09:30 too. Today's all-day task has to wait for tomorrow, since its date must
    // be before today.
    expect(overdueAt('09:29', { tasks })).toEqual(['scheduled yesterday'])
    expect(overdueAt('09:30', { tasks })).toEqual(['scheduled short', 'scheduled no length', 'scheduled yesterday'])
  })

  it('is what lasts past midnight only once it has ended, be it a task or a day of a series', () => {
    // 23:00 plus 180 minutes ends at 02:00, minute 120 of the next day, so 01:59 (119) is still
    // too early. The range has to begin on the day before, or the running occurrence would not be
    // among the expanded ones. The shift that starts tonight has not ended at either time.
    const train = { date: '2025-06-09', startTime: '23:00', duration: 180 }
    const template = series('shift', { ...train, isAllDay: false })
    const overdueAt = (clock: string) =>
      collectOverdueItems({
        now: new Date(`${today}T${clock}`),
        tasks: [task('train', train)],
        expandedRecurringTasks: expandRecurringForRange([template], { rangeStart: train.date, rangeEnd: today, today }),
        ...{ recurringTasks: [template], unscheduledTasks: [], isVisibleForUser: everybody },
      }).map(({ id }) => id)
    expect(overdueAt('01:59')).toEqual([])
    expect(overdueAt('02:00')).toEqual(['train', 'recurring-shift-2025-06-09'])
  })

  it('is a missed all-day occurrence for a week, a timed one only on its own day', () => {
    // Seven days before June 10 is June 3, the last day that is looked at; the series that ended
    // on June 2 lies one day beyond it. The timed series also ran on earlier days, but only the
    // occurrence of today is passed in. It comes first because missed all-day ones are appended
    // after the expanded ones.
    const weekly = { type: 'weekly' as const, startDate: '2025-06-03' }
    const older = { type: 'weekly' as const, startDate: '2025-06-02', endDate: '2025-06-02' }
    const recurringTasks = [
      series('week', { recurrence: weekly }),
      series('older', { recurrence: older, completedDates: [today] }),
      series('timed', { isAllDay: false, startTime: '08:00' }),
    ]
    expect(overdueAt('12:00', { recurringTasks })).toEqual([
      `scheduled recurring-timed-${today}`,
      'scheduled recurring-week-2025-06-03',
    ])
  })

  it('leaves out what is done, imported, an example, somebody else’s or in a bucket', () => {
    // With both a date and a deadline, the same records serve as calendar tasks and as inbox
    // tasks. One that stands in both lists is reported twice, once for each type.
    const past = { date: '2025-06-01', deadline: '2025-06-01' }
    const items = [
      task('mine', past),
      task('done', { ...past, completed: true }),
      task('example', { ...past, isExample: true }),
      task('theirs', { ...past, assignedUserSyncIds: ['other'] }),
    ]
    const tasks = [...items, task('event', { ...past, imported: true })]
    // A deadline of today is not overdue yet: it must be before today.
    const inbox = [...items, task('someday', { ...past, bucketId: 'b2' }), task('due today', { deadline: today })]
    expect(overdueAt('12:00', { tasks, inbox })).toEqual(['scheduled mine', 'deadline mine'])
  })
})

it('lists the deadlines of a date, of past dates only those met', () => {
  const inbox = [
    task('open', { deadline: today }),
    task('done', { deadline: today, completed: true }),
    task('bucket', { deadline: today, bucketId: 'b1' }),
  ]
  // The date asked for stays the same and only today moves. A day later the open task drops out
  // here, as it now belongs to the overdue items, while the completed one stays.
  const idsAt = (now: string) => deadlineTasksForDate(today, inbox, everybody, now).map(({ id }) => id)
  expect([idsAt(today), idsAt('2025-06-11')]).toEqual([['open', 'done'], ['done']])
})

it('finds a task wherever it lives', () => {
  const occurrenceId = 'recurring-7-2025-06-02'
  // The numeric ids 5 and 7 must be found by strings. The bin also holds the occurrence's id,
  // which shows that a series is searched before it. Former ids come last: the record that bears
  // one is located again by its present id, which tells the list it is in.
  const lists = {
    tasks: [task('both', { title: 'day' }), task('renamed', { obsidianLegacyId: 'former' })],
    unscheduledTasks: [task('both', { title: 'inbox' }), { id: 5, title: 'old' }],
    recurringTasks: [series('x', { id: 7, title: 'series' })],
    recycleBin: [task('binned'), task(occurrenceId), task('gone line', { obsidianLegacyId: 'gone' })],
  }
  const found = (id: string | number) => {
    const located = locateTask(id, lists)
    return located && [located.where, located.task.title]
  }
  expect(found('both')).toEqual(['calendar', 'day'])
  expect(found('5')).toEqual(['inbox', 'old'])
  expect(found(occurrenceId)).toEqual(['recurring', 'series'])
  expect(found('binned')).toEqual(['deleted', 'binned'])
  expect(found('former')).toEqual(['calendar', 'renamed'])
  expect(found('gone')).toEqual(['deleted', 'gone line'])
  expect([found('nowhere'), found('')]).toEqual([null, null])
})
