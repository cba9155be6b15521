/*
 * Checks the statistics from a history of tasks and records to the finished figures. Most cases go
 * through figuresOf, which builds a report for each date and merges them; the scope cases run the
 * generators to their end with finish. The helpers share one plan, 09:00 to 10:00 on the first of
 * two dates, and a fixed today, so that each expected figure can be worked out by hand.
 */
import { describe, expect, it } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { aDo } from '../dos.fixture'
import type { RuzaRecord } from '../records'
import { createRuzaTotal } from './mergeReports'
import { createRuzaReportBuilder, type RuzaHistory } from './reportBuilder'
import { collectRuzaEvidenceDates, datesOfMonth, reportOnScope } from './scopes'

/**
 * Both lie before the today of the history, 2024-05-10, so they count as days that are over, on
 * which a series needs some trace to be counted.
 */
const [date, next] = ['2024-05-01', '2024-05-02']
const planSnapshot = { date, startTime: '09:00', duration: 60 }
const task: Task = { id: 'task', title: 'Write', date, startTime: '09:00', duration: 60 }

/**
 * Records are taken as unknown so that a test can pass null for an entry that can't be read. The
 * lists come last and replace the defaults.
 */
const history = (records: unknown[], lists: Partial<RuzaHistory> = {}): RuzaHistory => ({
  tasks: [task],
  unscheduledTasks: [],
  recurringTasks: [],
  records: records as RuzaRecord[],
  today: '2024-05-10',
  isVisibleForUser: () => true,
  ...lists,
})

/**
 * Runs through the pauses without waiting. Only the step that is done carries the result.
 */
function finish<Result>(work: Generator<void, Result>): Result {
  let step = work.next()
  while (!step.done) step = work.next()
  return step.value
}

/**
 * Merges in the same order as reportOnScope: the first date starts the total, the others are
 * added.
 */
function figuresOf(input: RuzaHistory, dates = [date]) {
  const [first = date, ...others] = dates
  const buildReport = createRuzaReportBuilder(input)
  const total = createRuzaTotal(buildReport(first))
  for (const day of others) total.add(buildReport(day))
  return total.report()
}

describe('one day', () => {
  it('counts shared time once, and estimates not at all', () => {
    const dos = [
      aDo('manual:1', '09:00–10:00'),
      aDo('manual:2', '09:30–11:00'),
      aDo('manual:3', '12:00–13:00', { source: 'completion', timingBasis: 'planDuration', planSnapshot }),
      aDo('manual:4', null),
    ]
    // The first two cover 09:00 to 11:00, 120 minutes, and share 09:30 to 10:00. The hour of the
    // third is taken from its plan, so it counts as inferred and adds no minutes; the fourth has
    // no times.
    expect(figuresOf(history(dos))).toMatchObject({
      recordedMinutes: 120,
      overlapMinutes: 30,
      inferredCount: 1,
      untimedCount: 1,
      doCount: 4,
    })
  })

  it('compares the sessions of one plan with it once', () => {
    const dos = [
      aDo('manual:1', '09:10–09:40', { planSnapshot }),
      aDo('manual:2', '10:00–10:50', { planSnapshot, progress: 'completed' }),
    ]
    // Moved from 08:00 to 09:00 with the same length, so start and finish count as changed and the
    // duration doesn't.
    const started = {
      ...task,
      completed: true,
      priority: 2 as const,
      originalPlan: { date, startTime: '08:00', duration: 60 },
    }
    // The sessions last 30 and 50 minutes, 80 in all against 60 planned, so 20 longer. Only the
    // first lies within the plan. From 09:10 to 10:50 are 100 minutes with a gap of 20; the start
    // is 10 minutes late, the finish 50.
    expect(figuresOf(history(dos, { tasks: [started] }))).toMatchObject({
      native: { completed: 1, total: 1, plannedMinutes: 60 },
      groupCount: 1,
      comparison: {
        comparableCount: 1,
        excludedCount: 0,
        start: { early: 0, onTime: 0, late: 1 },
        finish: { late: 1 },
        duration: { longer: 1 },
        withinPlan: 0,
        insideMinutes: 30,
        outsideMinutes: 50,
      },
      changes: { changed: 1, start: 1, finish: 1, duration: 0, unchanged: 0, unknown: 0 },
      priorities: { medium: { completed: 1, total: 1, recordedMinutes: 80, comparable: 1 }, unknown: { total: 0 } },
      single: 0,
      split: 1,
      progress: { started: 1, completed: 1 },
      contexts: { planned: 1 },
      gapMinutes: 20,
      maxSpanMinutes: 100,
      maxStart: 10,
      maxFinish: 50,
      maxLonger: 20,
    })
  })

  it('knows when a plan ended for which nothing was done', () => {
    const event = { ...task, id: 'event', imported: true }
    const calendarTask = { ...event, id: 'todo', isTaskCalendar: true, startTime: '23:30' }
    const { idlePlanEnds, native } = figuresOf(history([], { tasks: [event, calendarTask] }))
    // Only the task from the task calendar counts, not the event. It runs from 23:30 to 00:30, so
    // its end falls on the next date, while just the 30 minutes before midnight are planned on
    // this one.
    expect(idlePlanEnds).toEqual([Date.parse('2024-05-02T00:30:00Z') / 60_000])
    expect(native).toEqual({ completed: 0, total: 1, plannedMinutes: 30 })
  })

  it('says nothing that an unreadable entry could change', () => {
    const figures = figuresOf(history([aDo('manual:1', '09:00–10:00', { planSnapshot }), null]))
    expect(figures).toMatchObject({
      invalidCount: 1,
      recordedMinutes: null,
      overlapMinutes: null,
      comparison: null,
      changes: null,
      idlePlanEnds: null,
      maxStart: null,
      maxSpanMinutes: null,
      gapMinutes: null,
      priorities: { unknown: { recordedMinutes: null, comparable: null } },
    })
    // Counts that rest on the readable entry and the plan stay, while sums and comparisons above
    // turn to null instead of a figure that may be too low.
    expect(figures).toMatchObject({ native: { total: 1 }, groupCount: 1, doCount: 1, single: 1 })
  })
})

describe('several days', () => {
  it('count a Do over midnight once, and its minutes on both', () => {
    const overnight = aDo('manual:1', '23:00–01:00', { endDate: next })
    const nap = aDo('manual:2', '14:00–14:20', { date: next })
    const input = history([overnight, nap])
    expect(figuresOf(input).recordedMinutes).toBe(60)
    // 60 minutes before midnight, 60 after it and the nap of 20 make 140. Adding the Dos of each
    // day would give three, but the overnight one is the same on both.
    expect(figuresOf(input, [date, next])).toMatchObject({
      recordedMinutes: 140,
      doCount: 2,
      single: 2,
      gapMinutes: null,
    })
  })

  it('agree with the single days', () => {
    const run: RecurringTask = {
      id: 7,
      title: 'Run',
      color: 'bg-red-500',
      startTime: '07:00',
      duration: 30,
      recurrence: { type: 'daily', startDate: '2024-01-01' },
      completedDates: ['2024-05-02'],
    }
    const ran = aDo('manual:1', '07:05–07:30', {
      taskId: 7,
      title: 'Run',
      planSnapshot: { date, startTime: '07:00', duration: 30 },
    })
    const input = history([ran], { recurringTasks: [run] })
    const buildReport = createRuzaReportBuilder(input)
    const week = ['2024-04-30', date, next]
    const totals = week.map(day => figuresOf(input, [day]).native.total)
    // On April 30 the series left no trace, so nothing counts. On May 1 there are the task and the
    // run, known by its Do; on May 2 the run alone, known by its completed date.
    expect(totals).toEqual([0, 2, 1])
    const scope = { anchorDate: date, weekDates: week, history: input, buildReport }
    // Only the run of May 2 is completed: a Do on May 1 shows that it was done, not that it was
    // ticked off.
    expect(finish(reportOnScope({ ...scope, scope: 'week' })).summary.native).toMatchObject({ total: 3, completed: 1 })
    const allTime = finish(reportOnScope({ ...scope, scope: 'allTime' }))
    // April 30 is missing because nothing points to it, yet the total equals that of the week,
    // where that day added 0.
    expect(allTime.dates).toEqual([date, next])
    expect(allTime.summary.native.total).toBe(3)
  })
})

describe('the dates of a scope', () => {
  it.each([
    ['2024-02-10', 29],
    ['2023-02-28', 28],
  ])('has the whole month of %s', (day, count) => {
    // 2024 is a leap year, 2023 isn't. The given day may lie anywhere in the month, here also on
    // its last day.
    const dates = datesOfMonth(day)
    expect([dates[0], dates.at(-1), dates.length]).toEqual([
      `${day.slice(0, 7)}-01`,
      `${day.slice(0, 7)}-${count}`,
      count,
    ])
  })

  const evidence = (input: RuzaHistory, anchor = '2024-05-05') => finish(collectRuzaEvidenceDates(input, anchor))

  it('finds every day up to today of which something is known', () => {
    const input = history(
      [
        aDo('manual:1', '23:00–01:00', { date: '2024-03-01', endDate: '2024-03-03' }),
        aDo('manual:2', '10:00–10:00', { date: '2024-05-09', endDate: '2024-06-09' }),
        aDo('manual:3', '10:00–11:00', { date: '2024-02-01', taskId: 'hidden' }),
      ],
      {
        tasks: [
          { ...task, originalPlan: { date: '2024-04-28', startTime: '09:00', duration: 60 } },
          { ...task, id: 'later', date: '2024-05-11' },
          { ...task, id: 'hidden', date: '2024-02-02', assignedUserSyncIds: ['other'] },
        ],
        unscheduledTasks: [{ id: 'phone', title: 'Phone', completedAt: '2024-05-03T10:00:00+02:00' }],
        // Hides the task with an assignee. Its Do of 2024-02-01 has to vanish with it, since a
        // record is judged by its task where there is one.
        isVisibleForUser: ({ assignedUserSyncIds }) => !assignedUserSyncIds,
      },
    )
    // The first Do gives three days in March, the original plan April 28, the completion May 3 and
    // the anchor May 5. The Do that ends in June is cut off after May 10, today, and the task of
    // May 11 is left out.
    expect(evidence(input)).toEqual([
      '2024-03-01',
      '2024-03-02',
      '2024-03-03',
      '2024-04-28',
      date,
      '2024-05-03',
      '2024-05-05',
      '2024-05-09',
      '2024-05-10',
    ])
  })

  it('covers the selected day when nothing is known, and never one to come', () => {
    const nothing = history([], { tasks: [] })
    expect(evidence(nothing)).toEqual(['2024-05-05'])
    // An anchor after today is dropped like any later date, which leaves today alone.
    expect(evidence(nothing, '2024-05-20')).toEqual(['2024-05-10'])
  })
})
