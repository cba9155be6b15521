/*
 * Turns the model of one day into a report of counts and minutes. buildRuzaDayReport first sorts
 * plans and Dos into lists, which the helpers tally and figuresOf splits once more by priority.
 * The result is grouped by how createRuzaTotal merges days: sums are added, peaks take the
 * maximum, and the execution lists carry ids so that what spans several days counts once. A single
 * unreadable record makes recorded time, comparisons and peaks null, while the counts of tasks,
 * plans and Dos remain.
 */
import { isImportedEvent, type Task, type TaskPriority } from '../../tasks'
import { measurePlanChange, unionMinutes } from '../comparison'
import type { DoItem, PlanEntry, RuzaDayModel, TimedDoItem } from '../dayModel'
import { timedPlanInterval } from '../records'

// The figures of one day. null is what isn't known, which says something else than 0: an entry of the ledger that can't
// be read may be the very Do that a comparison needs.

export const priorityBuckets = ['high', 'medium', 'low', 'none', 'unknown'] as const
type PriorityBucket = (typeof priorityBuckets)[number]
/**
 * 0 is a real priority and belongs to none, whereas a missing one ends up in unknown. The Record
 * type demands an entry for every TaskPriority.
 */
const bucketsByPriority: Record<TaskPriority, PriorityBucket> = { 0: 'none', 1: 'low', 2: 'medium', 3: 'high' }

/** On the way from the inbox into the day, a task can lose its priority. */
const priorityBucket = (task: Task | null): PriorityBucket =>
  (task?.priority !== undefined && bucketsByPriority[task.priority]) || 'unknown'

/**
 * Also turns away null and tasks without an id, so callers can pass currentTask as it is.
 */
const isStatisticsTask = (task: Task | null): task is Task =>
  Boolean(task?.id && !task.archived && !task.isRuzaSyntheticOccurrence && !isImportedEvent(task))

type Values = (number | null | undefined)[]
/**
 * Takes unknown values as 0. The two below answer null for an empty list instead: [] has no sum,
 * but [0] has the sum 0.
 */
const sumOf = (values: Values) => values.reduce<number>((sum, value) => sum + (value ?? 0), 0)
const sumOfSome = (values: Values) => (values.length > 0 ? sumOf(values) : null)
/**
 * Doesn't fall below 0: offsets of -10 and -5, both early, give 0 as the greatest delay.
 */
const most = (values: Values) => (values.length > 0 ? Math.max(0, ...values.map(Number)) : null)

/** How often each of the names occurs. */
export const countEach = <Name extends string>(names: readonly Name[], found: (string | null)[]) =>
  Object.fromEntries(names.map(name => [name, found.filter(one => one === name).length])) as Record<Name, number>

// Time

const isInferred = ({ record }: DoItem) => record.timingBasis === 'planDuration'

/** What two Dos share counts once. */
function recordedMinutesOf(measured: TimedDoItem[]): number | null {
  // 9:00 to 10:00 and 9:30 to 10:30 make 90 minutes, not 120. The report gives the other 30 as
  // overlap.
  const intervals = measured.map(({ startMinute, endMinute }) => ({ start: startMinute, end: endMinute }))
  return intervals.length > 0 ? unionMinutes(intervals) : null
}

// Plans

/** How what was planned in the end differs from the task's first plan; null where one of them had no time. */
function changeOfPlan({ sourceTask, plan }: PlanEntry) {
  const { date = '', startTime = '', duration = 0 } = sourceTask?.originalPlan ?? {}
  // A plan that can't be measured must not bring down the whole report. Its null is counted as
  // unknown in changesOf.
  try {
    return measurePlanChange({ date, startTime, duration }, plan)
  } catch {
    return null
  }
}

function changesOf(captured: PlanEntry[]) {
  const changes = captured.flatMap(plan => changeOfPlan(plan) ?? [])
  const start = changes.filter(({ startShiftMinutes }) => startShiftMinutes !== 0)
  const finish = changes.filter(({ finishShiftMinutes }) => finishShiftMinutes !== 0)
  // The Set holds the change objects themselves, so a plan whose start and finish both moved
  // counts once. Of three plans, one moved by 15 minutes at both ends, one unmoved and one
  // unmeasurable give changed 1, unchanged 1 and unknown 1, with start and finish at 1 each.
  const changed = new Set([...start, ...finish]).size
  return {
    changed,
    unchanged: changes.length - changed,
    unknown: captured.length - changes.length,
    start: start.length,
    finish: finish.length,
    duration: changes.filter(({ durationDifferenceMinutes }) => durationDifferenceMinutes !== 0).length,
  }
}

const timings = ['early', 'onTime', 'late'] as const
const durations = ['shorter', 'onEstimate', 'longer'] as const

const isComparable = ({ comparison }: PlanEntry) => comparison?.comparable

/**
 * Expects to be called for a ledger without unreadable records. With nothing comparable the counts
 * are 0 but the minutes null. Of 60 recorded minutes with 45 inside the plan, 15 are outside.
 */
function comparisonOf(captured: PlanEntry[]) {
  const compared = captured.filter(isComparable).flatMap(({ comparison }) => comparison ?? [])
  const inside = sumOfSome(compared.map(({ metrics }) => metrics.planOverlapMinutes))
  return {
    comparableCount: compared.length,
    excludedCount: captured.length - compared.length,
    start: countEach(
      timings,
      compared.map(({ startTiming }) => startTiming),
    ),
    finish: countEach(
      timings,
      compared.map(({ finishTiming }) => finishTiming),
    ),
    duration: countEach(
      durations,
      compared.map(({ durationComparison }) => durationComparison),
    ),
    withinPlan: compared.filter(({ withinPlan }) => withinPlan).length,
    insideMinutes: inside,
    outsideMinutes: inside === null ? null : sumOf(compared.map(({ metrics }) => metrics.recordedMinutes)) - inside,
  }
}

// All of it

const planContextOf = ({ comparison, comparisonMeta }: DoItem) =>
  (comparison ?? comparisonMeta.measuredComparison)?.planContext ?? 'unknown'

export type RuzaDayReport = ReturnType<typeof buildRuzaDayReport>

export function buildRuzaDayReport({ plans, timedRecords, untimedRecords, invalidRecordCount }: RuzaDayModel) {
  const clean = invalidRecordCount === 0
  // Goes by the current task, while the captured plans below go by their id. The two lists can
  // overlap or differ, so their totals aren't interchangeable.
  const planned = plans.filter(({ currentTask }) => isStatisticsTask(currentTask))
  const captured = plans.filter(({ id }) => id.startsWith('captured::'))
  // Times inferred from the plan's duration are left out, as they would count planned time as
  // recorded.
  const measured = clean ? timedRecords.filter(item => !isInferred(item)) : []
  const recordedMinutes = recordedMinutesOf(measured)
  const dos: DoItem[] = [...timedRecords, ...untimedRecords]
  // The Map keeps the last Do of each groupKey, which then speaks for the whole group, so several
  // attempts make one entry.
  const groups = [...new Map(dos.map(item => [item.groupKey, item])).values()]
  const sessions = groups
    .filter(({ comparisonMeta }) => clean && comparisonMeta.measuredAttempts.length > 0)
    .map(({ comparisonMeta }) => comparisonMeta.measuredComparison?.metrics)
  const compared = clean ? captured.flatMap(plan => (isComparable(plan) ? (plan.comparison?.metrics ?? []) : [])) : []

  function figuresOf(bucket: PriorityBucket) {
    const tasks = planned.filter(({ currentTask }) => priorityBucket(currentTask) === bucket)
    // Dos and plans are sorted by their source task, unlike the tasks above, which go by the
    // current one.
    const isInBucket = ({ sourceTask }: DoItem | PlanEntry) => priorityBucket(sourceTask) === bucket
    return {
      completed: tasks.filter(({ currentTask }) => currentTask?.completed).length,
      total: tasks.length,
      recordedMinutes: recordedMinutesOf(measured.filter(isInBucket)),
      comparable: clean ? captured.filter(isInBucket).filter(isComparable).length : null,
    }
  }

  // Whatever is put into sums must be a number, null or a nested object of these, since merging
  // adds it up name by name. gapMinutes stands apart because it can't be added across days and
  // becomes null with the second one.
  return {
    invalidCount: invalidRecordCount,
    /** What several days add up to. */
    sums: {
      native: {
        completed: planned.filter(({ currentTask }) => currentTask?.completed).length,
        total: planned.length,
        plannedMinutes: sumOf(planned.map(({ startMinute, endMinute }) => endMinute - startMinute)),
      },
      recordedMinutes,
      overlapMinutes:
        recordedMinutes === null
          ? null
          : sumOf(measured.map(({ durationMinutes }) => durationMinutes)) - recordedMinutes,
      untimedCount: untimedRecords.length,
      groupCount: captured.length,
      comparison: clean ? comparisonOf(captured) : null,
      changes: clean ? changesOf(captured) : null,
      priorities: {
        high: figuresOf('high'),
        medium: figuresOf('medium'),
        low: figuresOf('low'),
        none: figuresOf('none'),
        unknown: figuresOf('unknown'),
      },
    },
    /** Figures of which the highest of all days stands for several. */
    peaks: {
      maxSpanMinutes: most(sessions.map(metrics => metrics?.elapsedMinutes)),
      maxStart: most(compared.map(({ startOffsetMinutes }) => startOffsetMinutes)),
      maxFinish: most(compared.map(({ finishOffsetMinutes }) => finishOffsetMinutes)),
      maxLonger: most(compared.map(({ durationDifferenceMinutes }) => durationDifferenceMinutes)),
    },
    gapMinutes: sumOfSome(sessions.map(metrics => metrics?.gapMinutes)),
    /** When the plans end for which nothing was done, so that the figures hold at any time of the day. */
    idlePlanEnds: clean
      ? planned.filter(({ attempts }) => attempts.length === 0).map(({ plan }) => timedPlanInterval(plan).end)
      : null,
    executionRecords: dos.map(item => ({ id: item.id, progress: item.record.progress, isInferred: isInferred(item) })),
    executionGroups: groups.map(group => ({
      id: group.groupKey,
      attemptCount: group.attempts.length,
      context: planContextOf(group),
    })),
  }
}
