/*
 * Pins down the figures that the calm pages share: the month grid, due and done habits, the marks
 * of a day, and the sums and words for a period. The builders `habit` and `task` give valid
 * defaults, so each case names only the fields it is about. Dates are fixed and today is passed
 * in, so the results do not depend on the day of the run.
 */
import { describe, expect, it } from 'vitest'
import type { Habit } from '../routines'
import type { RecurringTask, Task } from '../tasks'
import { buildJournalEntries } from './journal/journalEntries'
import {
  computeDayMarks,
  computePeriodStats,
  habitBegin,
  habitCountAfterTap,
  habitsDueOn,
  isHabitDone,
  monthGrid,
  periodReviewText,
  seriesDaysIn,
} from './periodFigures'

const habit = (fields: Partial<Habit> = {}): Habit => ({
  id: 'water',
  name: 'Water',
  icon: 'Droplets',
  color: 'blue',
  type: 'doMore',
  target: 3,
  ...fields,
})
const task = (fields: Partial<Task> = {}): Task => ({ id: 'a', title: 'A', date: '2025-03-03', ...fields })

it.each([
  ['2025-09', '2025-09-01', '2025-10-12'],
  ['2025-06', '2025-05-26', '2025-07-06'],
  ['2025-03', '2025-02-24', '2025-04-06'],
])('lays %s on six weeks from a Monday', (month, first, last) => {
  // September 2025 begins on a Monday and has no days before it; June begins on a Sunday and needs
  // six days of May.
  const cells = monthGrid(month)
  expect([cells.length, cells[0]?.date, cells.at(-1)?.date]).toEqual([42, first, last])
  expect(cells.find(cell => cell.inMonth)).toEqual({ date: `${month}-01`, day: 1, inMonth: true })
})

describe('habits', () => {
  // The local zone of the run must be at least half an hour ahead of UTC, else the habit would
  // already be due on the 3rd.
  it('are due from the local day of their making, on their weekdays', () => {
    // Half past midnight on Tuesday here.
    const made = habit({ createdAt: '2025-03-03T23:30:00.000Z' })
    const habits = [made, habit({ id: 'b', scheduledDays: [1] }), habit({ id: 'c', archived: true })]
    // On Monday the 3rd, the first habit is not yet made and the archived one is left out, so only
    // `b` remains. On Tuesday `b` is not scheduled.
    expect(habitsDueOn(habits, '2025-03-03').map(({ id }) => id)).toEqual(['b'])
    expect(habitsDueOn(habits, '2025-03-04')).toEqual([made])
  })

  it.each([
    ['limit', [true, true, true, true, false]],
    ['doMore', [false, false, false, true, true]],
  ] as const)('of the type %s are done by their counts', (type, done) => {
    // The target is 3 in both types. A limit holds up to and including 3, while `doMore` is
    // reached from 3 on.
    const isDone = (count: number) => isHabitDone(habit({ type }), { '2025-03-03': { water: count } }, '2025-03-03')
    expect([0, 1, 2, 3, 4].map(isDone)).toEqual(done)
  })

  it('begin anew after the target', () => {
    const tap = (count: number) => habitCountAfterTap(habit(), { '2025-03-03': { water: count } }, '2025-03-03')
    expect([0, 1, 2, 3].map(tap)).toEqual([1, 2, 3, 0])
  })
})

describe('marks of a day', () => {
  const marksOf = (tasks: Task[], habits: Habit[] = [], date = '2025-03-03') => {
    // The default date is one day before today, so `overdue` can be set. The logs are empty, so a
    // due habit with a target of 3 counts as missed.
    const marks = computeDayMarks({ date, today: '2025-03-04', tasks, habits, habitLogs: {}, hasEntry: false })
    return Object.entries(marks).flatMap(([name, isSet]) => (isSet ? [name] : []))
  }
  // An imported task is planned but never open, so the day counts as done. A sample is not even
  // planned, yet it makes the list non-empty, which is enough for `done`.
  it.each([
    ['no task', [], []],
    ['only done tasks', [task({ completed: true })], ['planned', 'done']],
    ['an open task', [task()], ['overdue', 'planned']],
    ['an open event of a calendar', [task({ imported: true })], ['planned', 'done']],
    ['a sample', [task({ isExample: true })], ['done']],
  ])('with %s', (_, tasks, marks) => expect(marksOf(tasks)).toEqual(marks))

  it('tell of a missed habit only on past days', () => {
    expect(marksOf([], [habit()])).toEqual(['overdue'])
    expect(marksOf([], [habit()], '2025-03-04')).toEqual([])
  })
})

// The 8th is a Saturday. Null means that the habit is due on the shown day itself; a past shown
// day does not count, so the search starts from today, which may be the answer.
it.each([
  ['at a weekend', [1, 2, 3, 4, 5], '2025-03-08', '2025-03-08', '2025-03-10'],
  ['on one of its days', [6, 0], '2025-03-08', '2025-03-08', null],
  ['while a day to come is shown', [1], '2025-03-10', '2025-03-08', null],
  ['while a past day is shown', [5, 6], '2025-03-07', '2025-03-08', '2025-03-08'],
])('tells when a habit begins that is added %s', (_, weekdays, shownDay, today, begin) => {
  expect(habitBegin(weekdays, shownDay, today)).toBe(begin)
})

it('counts the days of series up to today, missed ones as well, that the user sees', () => {
  const series = {
    id: 'run',
    title: 'Run',
    startTime: '07:00',
    recurrence: { type: 'daily', startDate: '2025-02-27' },
    completedDates: ['2025-03-01', '2025-03-03'],
    exceptions: { '2025-03-02': { deleted: true }, '2025-03-04': { assignedUserSyncIds: ['bo'] } },
  } as RecurringTask
  // The exception on the 4th assigns that day to someone, so this test hides it; the deleted 2nd
  // drops out by itself.
  const isVisible = ({ assignedUserSyncIds = [] }: { assignedUserSyncIds?: string[] }) => !assignedUserSyncIds.length
  const statsIn = (period: string, today: string) =>
    computePeriodStats(seriesDaysIn(period, [series], isVisible, today), [], {}, [], period)
  // Of March 1 to 5, the 2nd and 4th fall away. That leaves three days, of which the 1st and 3rd
  // are done.
  expect(statsIn('2025-03', '2025-03-05')).toMatchObject({ total: 3, completed: 2 })
  // The year adds February 27 and 28.
  expect(statsIn('2025', '2025-03-05')).toMatchObject({ total: 5, completed: 2 })
  // Once the month is over, its last day is the bound: 31 days less 2.
  expect(statsIn('2025-03', '2025-06-01').total).toBe(29)
  // July starts after today, so the range is empty.
  expect(statsIn('2025-07', '2025-06-01').total).toBe(0)
})

it('sums up a month and tells it in words', () => {
  const tasks = [
    task({ completed: true }),
    task({ date: null, deadline: '2025-03-20' }),
    task({ date: '2025-03-30', completed: true }),
    task({ date: '2025-04-01', deadline: '2025-03-01' }),
    task({ imported: true }),
  ]
  // Only March 1 gives a check-in: `gone` matches no habit, a count of 0 is none, and February
  // lies outside.
  const logs = { '2025-03-01': { water: 2, gone: 1 }, '2025-03-02': { water: 0 }, '2025-02-28': { water: 1 } }
  const note = { text: 'One', lastModified: '' }
  const notes = { '2025-03-01': note, '2025-03-02': 'Two', '2025-03-03': { ...note, deleted: true } }
  // The April task stays out although its deadline is in March, as a date goes before a deadline.
  // Two of the three remaining tasks are done: 67 percent.
  const stats = computePeriodStats(tasks, [habit()], logs, buildJournalEntries(notes, {}), '2025-03')
  expect(stats).toEqual({ total: 3, completed: 2, rate: 67, habitCheckins: 1, journals: 2 })
  expect(periodReviewText(stats, 59.6)).toBe(
    '这段时间安排了 3 件事，完成了 2 件（67%）。\n习惯打卡 1 次，留下了 2 篇随想，专注了 60 分钟。',
  )
  // Without tasks, the percentage is left out of the sentence.
  expect(periodReviewText({ ...stats, total: 0, completed: 0, rate: 0 }, 0)).toMatch(/完成了 0 件。\n/)
})
