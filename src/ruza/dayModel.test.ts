/*
 * Checks the model of a day from the stored ledger through to the drawn columns. Most cases go
 * through the `model` helper with one task and Dos recorded for its plan, then change a single
 * thing: the title, the time, the id or the date. Others call the collecting of records, the
 * untimed points and the column layout directly. The expected minutes count from midnight, so 540
 * is 09:00.
 */
import { describe, expect, it } from 'vitest'
import type { RecurringTask, Task } from '../tasks'
import { buildRuzaDayModel, createRuzaDayModelBuilder } from './dayModel'
import { aDo } from './dos.fixture'
import { intervalFromPoint, untimedDoPoint } from './doTimes'
import { collectLiveRuzaRecords } from './liveRecords'
import { layoutOverlapColumns } from './overlapColumns'

const date = '2024-05-01'
/**
 * Equals the date, time and duration of the task below, which is what lets its Dos fall under the
 * task's present plan.
 */
const planSnapshot = { date, startTime: '09:00', duration: 60 }
const task: Task = { id: 'task', title: 'Write', date, startTime: '09:00', duration: 60 }
/**
 * The id is fixed, so two calls give two copies of one Do unless the fields bring another id.
 */
const done = (fields = {}) => aDo('do:task:1', '09:00–10:00', { planSnapshot, ...fields })
/**
 * The tasks also serve as the lookup by which Dos find their task, since no taskLookup is passed.
 */
const model = (records: unknown, tasks = [task], day = date) =>
  buildRuzaDayModel({ date: day, tasks, recurringTasks: [], records })

describe('the ledger as it is stored', () => {
  it('counts each Do once, and what is no Do as invalid', () => {
    const newer = done({ updatedAt: '2024-05-03T12:00:00Z', title: 'Newer' })
    const gone = aDo('manual:gone', null, { deleted: true })
    const notADo = aDo('manual:odd', null, { progress: 'nearly' as never })
    // Invalid are null, the entry without an id and the one with an odd progress, which makes 3.
    // The deleted Do is valid, yet not live, so it is in neither result.
    const ledger = [done(), null, newer, gone, { title: 'without an id' }, notADo]
    expect(collectLiveRuzaRecords(ledger)).toEqual({ liveRecords: [newer], invalidRecordCount: 3 })
    // A ledger that is no list counts as one invalid entry.
    expect(collectLiveRuzaRecords({ odd: true })).toEqual({ liveRecords: [], invalidRecordCount: 1 })
  })

  it('drops every copy of a Do of which one is broken', () => {
    // A Date is no plain object but still carries a readable id, which is how it takes the two
    // good copies down with it. The three entries count as one invalid record.
    const broken = Object.assign(new Date(), { id: 'do:task:1' })
    expect(collectLiveRuzaRecords([done(), broken, done()])).toEqual({ liveRecords: [], invalidRecordCount: 1 })
  })
})

describe('the plans of a day', () => {
  it('shows a plan with its Dos', () => {
    const { plans } = model([done()])
    // The id is the prefix, the task's id and the key of the plan. currentTask is set because both
    // title and plan still match.
    expect(plans).toMatchObject([
      { id: 'captured::task::2024-05-01|09:00|60', historical: false, currentTask: task, labels: ['withinPlan'] },
    ])
  })

  it('leaves the old plan standing when the task is moved', () => {
    const moved = { ...task, startTime: '10:00' }
    // The Do stays with 09:00, minute 540, and the plan at 10:00, minute 600, begins without
    // attempts.
    expect(model([done()], [moved]).plans).toMatchObject([
      { historical: true, currentTask: null, startMinute: 540, latestProgress: 'started' },
      { historical: false, currentTask: moved, startMinute: 600, attempts: [], progresses: [] },
    ])
  })

  it('shows a renamed task beside its old title, both with the same Dos', () => {
    const { plans } = model([done()], [{ ...task, title: 'Write more' }])
    // The group key holds the task's id and plan but not the title, so both entries find the same
    // Do.
    expect(plans.map(({ task, attempts }) => [task.title, attempts.length])).toEqual([
      ['Write', 1],
      ['Write more', 1],
    ])
  })

  it('shows one plan for a task that has got another id between two Dos', () => {
    // The Do was recorded under the id 'task', which this task now has as a former id.
    const renamed = { ...task, id: 'with reference', obsidianLegacyId: 'task' }
    const later = done({ id: 'manual:2', taskId: renamed.id })
    // Covers the time before and after the first Do under the new id: one plan with 1 attempt,
    // then one plan with 2.
    for (const dos of [[done()], [done(), later]])
      expect(model(dos, [renamed]).plans.map(({ attempts }) => attempts.length)).toEqual([dos.length])
    // Meanwhile another line may have got the former id.
    expect(model([done(), later], [task, renamed]).plans.map(({ attempts }) => attempts.length)).toEqual([1, 1])
  })

  it('keeps the plan of a task that is gone', () => {
    // With no task to be found, the title comes from the record.
    expect(model([done()], []).plans).toMatchObject([
      { historical: true, sourceTask: null, noteKey: null, task: { id: 'task', title: 'Write' } },
    ])
  })

  it('says what was not started, unless an entry of the ledger is unreadable', () => {
    // `now` is exactly the plan's end, 09:00 plus 60 minutes, which already counts as over.
    const input = { date, tasks: [task], recurringTasks: [], now: { date, time: '10:00' } }
    expect(buildRuzaDayModel({ ...input, records: [] }).plans[0]?.labels).toEqual(['notStarted'])
    // The unreadable entry might be the missing Do, so nothing is claimed.
    expect(buildRuzaDayModel({ ...input, records: [null] }).plans[0]?.labels).toEqual([])
  })
})

describe('the Dos of a day', () => {
  it('cuts a Do at midnight', () => {
    // Two hours across midnight become 1380–1440 on the first day and 0–60 on the second, with the
    // cut side marked.
    const overnight = aDo('manual:1', '23:00–01:00', { endDate: '2024-05-02' })
    expect(model([overnight]).timedRecords).toMatchObject([
      { startMinute: 1380, endMinute: 1440, clippedStart: false, clippedEnd: true },
    ])
    expect(model([overnight], [], '2024-05-02').timedRecords).toMatchObject([
      { startMinute: 0, endMinute: 60, clippedStart: true, clippedEnd: false },
    ])
  })

  it('shows a Do of many days on each of them', () => {
    // On 20 May neither end is near, so the slice fills all 1440 minutes. The Do ends on 31 May
    // and leaves nothing for 1 June.
    const long = aDo('manual:1', '10:00–09:00', { endDate: '2024-05-31' })
    expect(model([long], [], '2024-05-20').timedRecords).toMatchObject([{ durationMinutes: 1440 }])
    expect(model([long], [], '2024-06-01').timedRecords).toEqual([])
  })

  it('puts an untimed Do at its local time', () => {
    const inUtc = aDo('manual:1', null, { createdAt: '2024-05-01T23:30:00Z', updatedAt: '2024-05-02T12:00:00Z' })
    // 23:30 UTC may already be 2 May where the test runs, so the expected day and hour are read
    // from the same local clock.
    const local = new Date(inUtc.createdAt)
    const day = `2024-05-0${local.getDate()}`
    expect(model([inUtc], [], day).untimedRecords).toMatchObject([{ startMinute: local.getHours() * 60 + 30 }])
    // A stamp with its own offset keeps the time written in it, 23:30 or minute 1410, wherever the
    // test runs.
    const elsewhere = aDo('manual:1', null, {
      createdAt: '2024-05-01T23:30:00-09:00',
      updatedAt: '2024-05-03T12:00:00Z',
    })
    expect(untimedDoPoint(elsewhere)).toMatchObject({ date, time: '23:30', startMinute: 1410 })
  })

  it('marks what belongs to no task as unplanned', () => {
    // Without a task the record forms a group of its own, known to be unplanned.
    const [item] = model([aDo('manual:1', '11:00–12:00', { taskId: null })]).timedRecords
    expect(item).toMatchObject({ groupKey: 'record::manual:1', task: null, labels: ['unplanned'] })
  })

  it('finds the day of a series, though no list holds it', () => {
    // The exception renames this one occurrence, so the title 'Run far' shows that the day was
    // worked out and not just the series looked up.
    const series: RecurringTask = {
      id: 7,
      title: 'Run',
      color: 'bg-red-500',
      recurrence: { type: 'daily', startDate: date },
      completedDates: [date],
      exceptions: { [date]: { title: 'Run far' } },
    }
    const run = aDo('do:7:2024-05-01:2024-05-01T08:00:00Z', null, { taskId: 7, source: 'completion' })
    const build = (tasks: Task[]) =>
      buildRuzaDayModel({ date, tasks, recurringTasks: [series], records: [run] }).untimedRecords[0]
    expect(build([])).toMatchObject({
      groupKey: '7::instance:2024-05-01',
      task: { id: 'recurring-7-2024-05-01', title: 'Run far', completed: true, isRuzaSyntheticOccurrence: true },
    })
    // Once a list holds the occurrence, that very object has to come back, not a copy.
    const shown = { id: 'recurring-7-2024-05-01', title: 'Run', date, recurringTemplateId: 7 }
    expect(build([shown])?.task).toBe(shown)
  })

  it('leaves out what others did', () => {
    // The Do has to vanish along with the task: neither the plan that it captured nor the Do
    // itself may show.
    const day = createRuzaDayModelBuilder({
      taskLookup: [{ ...task, assignedUserSyncIds: ['other'] }],
      recurringTasks: [],
      records: [done()],
      isVisibleForUser: ({ assignedUserSyncIds }) => !assignedUserSyncIds,
    })({ date, tasks: [] })
    expect(day).toMatchObject({ plans: [], timedRecords: [] })
  })
})

it('puts Dos side by side that would cover each other as they are drawn', () => {
  // The items are 10 minutes apart and given out of order. At 60 pixels per hour they still need
  // two columns.
  const items = [
    { id: 'b', startMinute: 560, endMinute: 570 },
    { id: 'a', startMinute: 540, endMinute: 550 },
  ]
  expect(layoutOverlapColumns(items, 60).map(({ id, leftPct, widthPct }) => [id, leftPct, widthPct])).toEqual([
    ['a', 0, 50],
    ['b', 50, 50],
  ])
  // Without a scale only the times count, and these don't overlap.
  expect(layoutOverlapColumns(items)).toMatchObject([{ columnCount: 1 }, { columnCount: 1 }])
})

// The columns are the point's time, the minute it is drawn to and the expected interval. Minute
// 1500 is held at midnight, 542 lies before the point and snaps to 09:00, and 602 is too close to
// 10:00 to give an interval.
it.each([
  ['22:50', 1500, { startTime: '22:50', endDate: '2024-05-02', endTime: '00:00' }],
  ['10:00', 542, { startTime: '09:00', endDate: date, endTime: '10:00' }],
  ['10:00', 602, null],
])('draws the point at %s out to minute %i', (time, minute, interval) => {
  const createdAt = `${date}T${time}:00+01:00`
  const point = untimedDoPoint(aDo('manual:1', null, { createdAt, updatedAt: createdAt }))
  expect(point && intervalFromPoint(point, minute)).toEqual(interval && { timing: 'timed', date, ...interval })
})
