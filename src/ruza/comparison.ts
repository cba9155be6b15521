/*
 * Measures recorded sessions against a planned interval, in minutes, and turns the outcome into
 * flags. compareRuzaPlan checks its input, reduces the live attempts to intervals and judges them
 * against the plan if there is one and each live attempt is timed. compareRuzaAttempts runs it
 * twice, over the whole group and over the measured part, with failures turned into null.
 * ruzaComparisonFlags then reads a finished comparison. No state is kept between calls, and the
 * null objects near the top are shared constants that callers must not change.
 */
import { type Interval, mergeIntervals } from '../lib/busyTime'
import { doInterval } from './doTimes'
import { recordStampInstant } from './pickRecord'
import {
  assertRuzaRecord,
  civilMinutes,
  isPlainObject,
  type PlanSnapshot,
  type RuzaRecord,
  timedPlanInterval,
} from './records'

// A plan beside the Dos that were recorded against it: its attempts. Where something wasn't measured there is null, which
// says something else than 0.

const minutesOf = ({ start, end }: Interval) => end - start
/**
 * Minutes covered by two intervals count twice here. 09:00–10:00 with 09:30–10:30 sums to 120,
 * while their union is 90.
 */
const sumOf = (intervals: Interval[]) => intervals.reduce((sum, interval) => sum + minutesOf(interval), 0)

/** How long at least one of the intervals runs. */
export const unionMinutes = (intervals: Interval[]) => sumOf(mergeIntervals(intervals))

// One plan

// By the attempts' start (before, with, after the plan's) and by their end.
const relationsWithin = [
  ['overlaps', 'finishedBy', 'contains'],
  ['starts', 'equals', 'startedBy'],
  ['during', 'finishes', 'overlappedBy'],
] as const
/**
 * The relations inside the table are taken from its literals, so table and type can't drift apart.
 */
type IntervalRelation = 'before' | 'meets' | 'metBy' | 'after' | (typeof relationsWithin)[number][number]

/**
 * The relation is told from the attempt's side: 'contains' means that the attempt reaches beyond
 * the plan at both ends. For a plan of 540–600 and an attempt of 550–620 both signs are 1, which
 * picks the last row and last column, 'overlappedBy'.
 */
export function classifyIntervalRelation(
  planStart: number,
  planEnd: number,
  attemptStart: number,
  attemptEnd: number,
): IntervalRelation {
  // Attempts that don't share time with the plan must be sorted out first, because the table looks
  // at starts and ends separately and would call an attempt before the plan 'overlaps'.
  if (attemptEnd < planStart) return 'before'
  if (attemptEnd === planStart) return 'meets'
  // The test of the end keeps an attempt of no length at the plan's end out of here: 600–600
  // against 540–600 goes on to the table and becomes 'finishes', not 'metBy'.
  if (attemptEnd > planEnd && attemptStart >= planEnd) return attemptStart === planEnd ? 'metBy' : 'after'
  const relation = relationsWithin[Math.sign(attemptStart - planStart) + 1]?.[Math.sign(attemptEnd - planEnd) + 1]
  // A NaN that gets past the comparisons ends here, since it finds no row or column in the table.
  if (!relation) throw new RangeError('Unable to classify interval relation')
  return relation
}

export type Timing = 'early' | 'onTime' | 'late'
export type DurationComparison = 'shorter' | 'onEstimate' | 'longer'

/**
 * The keys also make up SessionMetrics, so a figure added here has to be returned by
 * sessionMetrics as well.
 */
const noSessions = {
  recordedMinutes: null,
  attemptMinutes: null,
  activeMinutes: null,
  elapsedMinutes: null,
  gapMinutes: null,
  overlapMinutes: null,
}

/** The figures of Dos alone. */
type SessionMetrics = Record<keyof typeof noSessions, number | null>

/**
 * withinPlan is false here for want of a judgement, not because the plan was exceeded. With the
 * timings null, ruzaComparisonFlags adds neither 'late' nor 'longer'.
 */
const notCompared = {
  comparable: false,
  withinPlan: false,
  intervalRelation: null,
  startTiming: null,
  finishTiming: null,
  durationComparison: null,
}

const noOffsets = {
  startOffsetMinutes: null,
  finishOffsetMinutes: null,
  durationDifferenceMinutes: null,
  durationRatio: null,
  planOverlapMinutes: null,
}

export interface RuzaComparison {
  planContext: 'planned' | 'noPlan' | 'unknown'
  /**
   * Needs a displayed plan whose end has passed and no live attempt. Without `now` it stays false.
   */
  notStarted: boolean
  /**
   * Counts live attempts whether timed or not; null when there are none.
   */
  executionPattern: 'singleSession' | 'splitSessions' | null
  /** Whether there is a plan, and everything done was measured. */
  comparable: boolean
  /**
   * An early start or finish and a shorter duration still count as within the plan.
   */
  withinPlan: boolean
  intervalRelation: IntervalRelation | null
  startTiming: Timing | null
  finishTiming: Timing | null
  durationComparison: DurationComparison | null
  metrics: Record<keyof typeof noOffsets, number | null> &
    SessionMetrics & { attemptCount: number; timedSessionCount: number; untimedAttemptCount: number }
}

interface Tolerance {
  startMinutes?: number
  finishMinutes?: number
  durationMinutes?: number
}

export interface ComparisonOptions {
  /** The plan that the user sees: only whether it was started is asked of it. */
  displayedPlan?: PlanSnapshot | null
  now?: { date: string; time: string }
  knownUnplanned?: boolean
  tolerance?: Tolerance
}

/**
 * A missing limit is 0, so a single minute already makes a difference. Negative limits are refused
 * because the ranges would cross: with -1, an offset of 0 would come out as 'early'.
 */
function toleranceOf(axis: 'start' | 'finish' | 'duration', tolerance: Tolerance): number {
  const minutes = tolerance[`${axis}Minutes`] ?? 0
  if (!Number.isFinite(minutes) || minutes < 0)
    throw new TypeError(`${axis} tolerance must be a finite non-negative number`)
  return minutes
}

function tolerancesOf(tolerance: Tolerance = {}) {
  if (!isPlainObject(tolerance)) throw new TypeError('tolerance must be a plain object')
  return {
    start: toleranceOf('start', tolerance),
    finish: toleranceOf('finish', tolerance),
    duration: toleranceOf('duration', tolerance),
  }
}

/**
 * Two copies of one Do would count its minutes twice in attemptMinutes and make a single session
 * look split.
 */
function assertAttempts(attempts: RuzaRecord[]): void {
  const ids = new Set<string>()
  for (const attempt of attempts) {
    assertRuzaRecord(attempt)
    if (ids.has(attempt.id)) throw new TypeError('Merge duplicate record ids before comparison')
    ids.add(attempt.id)
  }
}

const isTimed = ({ timing }: RuzaRecord) => timing === 'timed'

/**
 * Needs at least one interval: an empty list would give Infinity to -Infinity. Both callers rule
 * that out beforehand.
 */
const envelopeOf = (intervals: Interval[]): Interval => ({
  start: Math.min(...intervals.map(({ start }) => start)),
  end: Math.max(...intervals.map(({ end }) => end)),
})

/**
 * With 540–600, 570–630 and 660–690 the attempts sum to 150 and 120 minutes are active. The whole
 * span is 150, which leaves a gap of 30 and an overlap of 30.
 */
function sessionMetrics(intervals: Interval[]): SessionMetrics {
  if (intervals.length === 0) return noSessions
  const attemptMinutes = sumOf(intervals)
  const activeMinutes = unionMinutes(intervals)
  const elapsedMinutes = minutesOf(envelopeOf(intervals))
  return {
    recordedMinutes: activeMinutes,
    attemptMinutes,
    activeMinutes,
    elapsedMinutes,
    gapMinutes: elapsedMinutes - activeMinutes,
    overlapMinutes: attemptMinutes - activeMinutes,
  }
}

/**
 * The limit itself is still on time: with a tolerance of 5, offsets from -5 to 5 are 'onTime' and
 * 6 is 'late'.
 */
const timingOf = (offset: number, tolerance: number): Timing =>
  offset < -tolerance ? 'early' : offset > tolerance ? 'late' : 'onTime'

/** Everything that was done, held against the plan. */
function compareIntervals(plan: Interval, intervals: Interval[], tolerances: ReturnType<typeof tolerancesOf>) {
  // Timing looks at the outermost start and end, duration at the active minutes without gaps. For
  // a plan of 540–600 and sessions 530–550 and 590–610 the offsets are -10 and 10, the difference
  // is 40 - 60 = -20 and the overlap with the plan is 20.
  const { start, end } = envelopeOf(intervals)
  const offsets = { start: start - plan.start, finish: end - plan.end }
  const difference = unionMinutes(intervals) - minutesOf(plan)
  const startTiming = timingOf(offsets.start, tolerances.start)
  const finishTiming = timingOf(offsets.finish, tolerances.finish)
  const durationComparison: DurationComparison =
    difference < -tolerances.duration ? 'shorter' : difference > tolerances.duration ? 'longer' : 'onEstimate'
  // A session wholly outside the plan is clipped to an end at or before its start. It has to go
  // before the union is taken, or a negative length would get into it.
  const insidePlan = intervals
    .map(interval => ({ start: Math.max(interval.start, plan.start), end: Math.min(interval.end, plan.end) }))
    .filter(interval => minutesOf(interval) > 0)
  return {
    judgement: {
      comparable: true,
      withinPlan: startTiming !== 'late' && finishTiming !== 'late' && durationComparison !== 'longer',
      intervalRelation: classifyIntervalRelation(plan.start, plan.end, start, end),
      startTiming,
      finishTiming,
      durationComparison,
    },
    offsets: {
      startOffsetMinutes: offsets.start,
      finishOffsetMinutes: offsets.finish,
      durationDifferenceMinutes: difference,
      durationRatio: unionMinutes(intervals) / minutesOf(plan),
      planOverlapMinutes: unionMinutes(insidePlan),
    },
  }
}

/** Fails when an attempt is no valid Do, and for two copies of one. */
export function compareRuzaPlan(
  plan: PlanSnapshot | null,
  attempts: RuzaRecord[],
  options: ComparisonOptions = {},
): RuzaComparison {
  if (!isPlainObject(options)) throw new TypeError('Comparison options must be a plain object')
  if (!Array.isArray(attempts)) throw new TypeError('Expected an attempt array')
  // displayedPlan falls back to the plan when it is left out. An explicit null stays null, and
  // then notStarted can't become true.
  const { displayedPlan = plan, now, knownUnplanned = false, tolerance }: ComparisonOptions = options
  if (typeof knownUnplanned !== 'boolean') throw new TypeError('knownUnplanned must be boolean')
  if (plan && knownUnplanned) throw new TypeError('A timed plan cannot be known-unplanned')
  const planned = plan && timedPlanInterval(plan)
  const displayed = displayedPlan && timedPlanInterval(displayedPlan)
  // The end minute itself counts as over: a plan of 09:00 for 60 minutes is over at 10:00.
  const isOver = Boolean(displayed && now && civilMinutes(now.date, now.time) >= displayed.end)
  const tolerances = tolerancesOf(tolerance)
  // Runs before deleted attempts are dropped, so these must be valid and unique too.
  assertAttempts(attempts)

  const live = attempts.filter(attempt => !attempt.deleted)
  const intervals = live.filter(isTimed).map(doInterval)
  // One untimed attempt blocks the judgement, as its unknown minutes would make the work look
  // shorter than it was. The session metrics below are still worked out from the timed ones.
  const isMeasured = live.length > 0 && intervals.length === live.length
  const { judgement, offsets } =
    planned && isMeasured
      ? compareIntervals(planned, intervals, tolerances)
      : { judgement: notCompared, offsets: noOffsets }
  return {
    planContext: plan ? 'planned' : knownUnplanned ? 'noPlan' : 'unknown',
    notStarted: live.length === 0 && isOver,
    executionPattern: live.length > 1 ? 'splitSessions' : live.length === 1 ? 'singleSession' : null,
    ...judgement,
    metrics: {
      ...offsets,
      ...sessionMetrics(intervals),
      attemptCount: live.length,
      timedSessionCount: intervals.length,
      untimedAttemptCount: live.length - intervals.length,
    },
  }
}

export type ComparisonFlag = 'notStarted' | 'unplanned' | 'withinPlan' | 'late' | 'longer' | 'split'

/** What a plan or a Do is marked with. */
export function ruzaComparisonFlags(comparison: RuzaComparison): ComparisonFlag[] {
  if (!isPlainObject(comparison) || !isPlainObject(comparison.metrics))
    throw new TypeError('Expected a comparison result')
  const { startTiming, finishTiming, durationComparison } = comparison
  const flags: ComparisonFlag[] = []
  // The first state that fits hides the following ones, so a plan that wasn't started gets no
  // other mark from this chain.
  if (comparison.notStarted) flags.push('notStarted')
  else if (comparison.planContext === 'noPlan') flags.push('unplanned')
  else if (comparison.withinPlan) flags.push('withinPlan')
  else {
    // 'late' and 'longer' can stand together. Being early or shorter has no flag.
    if (startTiming === 'late' || finishTiming === 'late') flags.push('late')
    if (durationComparison === 'longer') flags.push('longer')
  }
  // Stands apart from the chain above, so 'split' can go with 'withinPlan', 'unplanned' or 'late'.
  if (comparison.executionPattern === 'splitSessions') flags.push('split')
  return flags
}

// One group of Dos

export const attemptsNewestFirst = (records: RuzaRecord[]): RuzaRecord[] =>
  records
    .filter(record => record && !record.deleted)
    .sort((a, b) => recordStampInstant(b.createdAt) - recordStampInstant(a.createdAt) || (a.id < b.id ? 1 : -1))

/**
 * Turns whatever compareRuzaPlan throws, for a broken record as well as for wrong options, into
 * null, so that one bad group can't stop its caller.
 */
function comparisonOrNone(...input: Parameters<typeof compareRuzaPlan>): RuzaComparison | null {
  try {
    return compareRuzaPlan(...input)
  } catch {
    return null
  }
}

/** Never fails. An estimated Do rules the comparison of the whole out, but not that of what was measured. */
export function compareRuzaAttempts(plan: PlanSnapshot | null, records: RuzaRecord[], options?: ComparisonOptions) {
  const attempts = attemptsNewestFirst(records)
  const isEstimated = ({ timingBasis }: RuzaRecord) => timingBasis === 'planDuration'
  const hasEstimatedAttempts = attempts.some(isEstimated)
  // An estimated Do may be timed and still doesn't count as measured.
  const measuredAttempts = attempts.filter(attempt => isTimed(attempt) && !isEstimated(attempt))
  const comparison = hasEstimatedAttempts ? null : comparisonOrNone(plan, attempts, options)
  const measuredComparison = comparisonOrNone(plan, measuredAttempts, options)
  const { recordedMinutes = null, activeMinutes = null, elapsedMinutes = null } = measuredComparison?.metrics ?? {}
  // The counts under `measured` differ from those in the metrics: its untimedAttemptCount includes
  // estimated Dos. Of one measured, one estimated and one untimed attempt it reports 2.
  return {
    comparable: comparison?.comparable ?? false,
    comparison,
    measuredComparison,
    hasEstimatedAttempts,
    hasUntimedAttempts: !attempts.every(isTimed),
    attempts,
    measuredAttempts,
    measured: {
      comparable: measuredComparison?.comparable ?? false,
      attemptCount: attempts.length,
      timedSessionCount: measuredAttempts.length,
      untimedAttemptCount: attempts.length - measuredAttempts.length,
      recordedMinutes,
      activeMinutes,
      elapsedMinutes,
    },
  }
}

export type AttemptsComparison = ReturnType<typeof compareRuzaAttempts>

// Two plans

export function measurePlanChange(earlierPlan: PlanSnapshot, laterPlan: PlanSnapshot) {
  // Differences are later minus earlier. From 09:00 for 60 minutes to 09:30 for 90 the start
  // shifts by 30, the finish by 60, and the duration grows by 30, a ratio of 1.5.
  const [earlier, later] = [timedPlanInterval(earlierPlan), timedPlanInterval(laterPlan)]
  return {
    startShiftMinutes: later.start - earlier.start,
    finishShiftMinutes: later.end - earlier.end,
    durationDifferenceMinutes: minutesOf(later) - minutesOf(earlier),
    durationRatio: minutesOf(later) / minutesOf(earlier),
  }
}
