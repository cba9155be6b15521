/*
 * Tests how a plan is compared with the Dos recorded for it: the relation of the two intervals,
 * the judgements on start, finish and duration, the measured minutes and the flags drawn from
 * them. Later groups cover estimated and broken records, the order of attempts and the shift
 * between two plans. Unless a case says otherwise, the plan runs from 09:00 to 10:00 on 1 May
 * 2024.
 */
import { describe, expect, it } from 'vitest'
import {
  attemptsNewestFirst,
  type ComparisonOptions,
  classifyIntervalRelation,
  compareRuzaAttempts,
  compareRuzaPlan,
  measurePlanChange,
  ruzaComparisonFlags,
} from './comparison'
import { aDo } from './dos.fixture'

const plan = { date: '2024-05-01', startTime: '09:00', duration: 60 }
/**
 * The index goes into the id, so the Dos of one call differ, as the comparison demands; a second
 * call starts again at 0. Null makes a Do without times.
 */
const dos = (...times: (string | null)[]) => times.map((time, index) => aDo(`manual:${index}`, time))

describe('a plan and what was done', () => {
  // Several sessions are judged by their outer ends, so 08:30–09:15 and 09:45–10:30 contain the
  // plan, but by their summed length, 90 minutes against 60. Neither an early start nor a shorter
  // duration raises a flag: work from 08:00 to 09:00 even counts as withinPlan, though it lies
  // wholly before the planned hour.
  it.each([
    [['09:00–10:00'], 'equals', 'onTime', 'onTime', 'onEstimate', ['withinPlan']],
    [['09:01–10:00'], 'finishes', 'late', 'onTime', 'shorter', ['late']],
    [['08:00–09:00'], 'meets', 'early', 'early', 'onEstimate', ['withinPlan']],
    [['10:00–10:30'], 'metBy', 'late', 'late', 'shorter', ['late']],
    [['08:00–10:00'], 'finishedBy', 'early', 'onTime', 'longer', ['longer']],
    [['08:30–09:15', '09:45–10:30'], 'contains', 'early', 'late', 'longer', ['late', 'longer', 'split']],
  ])('%s: %s', (times, relation, start, finish, duration, flags) => {
    const comparison = compareRuzaPlan(plan, dos(...times))
    expect(comparison).toMatchObject({
      comparable: true,
      intervalRelation: relation,
      startTiming: start,
      finishTiming: finish,
      durationComparison: duration,
    })
    expect(ruzaComparisonFlags(comparison)).toEqual(flags)
  })

  it('measures sessions, the gap between them and what was recorded twice', () => {
    // Two sessions of 45 minutes make 90 active ones within the 120 from 08:30 to 10:30, which
    // leaves a gap of 30. The plan is met from 09:00 to 09:15 and from 09:45 to 10:00, 30 minutes
    // in all, and 90 / 60 gives the ratio.
    expect(compareRuzaPlan(plan, dos('08:30–09:15', '09:45–10:30')).metrics).toMatchObject({
      activeMinutes: 90,
      attemptMinutes: 90,
      elapsedMinutes: 120,
      gapMinutes: 30,
      overlapMinutes: 0,
      planOverlapMinutes: 30,
      durationDifferenceMinutes: 30,
      durationRatio: 1.5,
    })
    // The half hour from 09:30 to 10:00 is in both sessions: attemptMinutes counts it twice,
    // activeMinutes once.
    expect(compareRuzaPlan(plan, dos('09:00–10:00', '09:30–10:30')).metrics).toMatchObject({
      attemptMinutes: 120,
      activeMinutes: 90,
      overlapMinutes: 30,
    })
  })

  it('follows a Do over midnight', () => {
    const overnight = aDo('manual:1', '23:30–00:30', { endDate: '2024-05-02' })
    // This plan ends at midnight. The Do begins inside it at 23:30 and ends 30 minutes after it,
    // on the next date.
    const late = { ...plan, startTime: '23:00' }
    expect(compareRuzaPlan(late, [overnight])).toMatchObject({ intervalRelation: 'overlappedBy', finishTiming: 'late' })
  })

  it('judges nothing once a Do has no times, but measures the others', () => {
    // A single Do without times withholds every judgement, since its share is unknown. The 30
    // minutes of the other are still reported, but no ratio or overlap that would pass for the
    // whole.
    const { comparable, startTiming, metrics } = compareRuzaPlan(plan, dos('09:00–09:30', null))
    expect({ comparable, startTiming }).toEqual({ comparable: false, startTiming: null })
    expect(metrics).toMatchObject({ recordedMinutes: 30, durationRatio: null, planOverlapMinutes: null })
    // Without any known time the recorded minutes are null, not 0: something was done, only its
    // length is unknown.
    expect(compareRuzaPlan(plan, dos(null)).metrics).toMatchObject({ recordedMinutes: null, untimedAttemptCount: 1 })
  })

  // The plan counts as not started from its very end on, so 09:59 gives no flag and 10:00 does. If
  // the plan shown is a different one, here none, the flag stays away even a day later.
  it.each<[string, ComparisonOptions, string[], string[]]>([
    ['before the planned end', { now: { date: '2024-05-01', time: '09:59' } }, [], []],
    ['after it', { now: { date: '2024-05-01', time: '10:00' } }, [], ['notStarted']],
    ['with another plan shown', { displayedPlan: null, now: { date: '2024-05-02', time: '10:00' } }, [], []],
  ])('knows what was not started: %s', (_, options, times, flags) => {
    expect(ruzaComparisonFlags(compareRuzaPlan(plan, dos(...times), options))).toEqual(flags)
  })

  it('counts no deleted Do', () => {
    // The deleted record matches the plan exactly, yet the plan is reported as not started, as if
    // the list were empty.
    const gone = dos('09:00–10:00').map(record => ({ ...record, deleted: true }))
    const now = { date: '2024-05-02', time: '00:00' }
    expect(compareRuzaPlan(plan, gone, { now })).toMatchObject({ executionPattern: null, notStarted: true })
  })

  it('tells unplanned work from work of which no plan is known', () => {
    // A missing plan alone says only that none is known; the caller has to state that the work was
    // unplanned.
    const unplanned = compareRuzaPlan(null, dos('09:00–10:00', '11:00–12:00'), { knownUnplanned: true })
    expect(ruzaComparisonFlags(unplanned)).toEqual(['unplanned', 'split'])
    expect(compareRuzaPlan(null, dos('09:00–10:00')).planContext).toBe('unknown')
  })

  it('allows for a tolerance', () => {
    const tolerance = { startMinutes: 5, finishMinutes: 5, durationMinutes: 5 }
    // Both ends are exactly 5 minutes late, so the limit itself is still within the tolerance.
    expect(compareRuzaPlan(plan, dos('09:05–10:05'), { tolerance }).withinPlan).toBe(true)
    expect(() => compareRuzaPlan(plan, [], { tolerance: { startMinutes: -1 } })).toThrow(
      'start tolerance must be a finite non-negative number',
    )
  })

  it('refuses two copies of one Do', () => {
    // The same record twice would count its hour double, so a repeated id throws instead of being
    // merged silently.
    const [copy] = dos('09:00–10:00')
    expect(() => compareRuzaPlan(plan, copy ? [copy, copy] : [])).toThrow('Merge duplicate record ids')
  })
})

it('names every relation of two intervals', () => {
  // Each pair is the start and end of an attempt, held against a plan from 10 to 20 and listed in
  // the order of the names expected below. Touching ends have relations of their own: 0–10 meets
  // the plan, and 20–25 is metBy it, whereas 21–25 comes after.
  const attempts = [
    '0 5',
    '0 10',
    '5 15',
    '10 15',
    '12 15',
    '12 20',
    '10 20',
    '10 25',
    '5 25',
    '5 20',
    '15 25',
    '20 25',
  ]
  const relations = attempts.map(text => {
    const [start = 0, end = 0] = text.split(' ').map(Number)
    return classifyIntervalRelation(10, 20, start, end)
  })
  expect([...relations, classifyIntervalRelation(10, 20, 21, 25)]).toEqual(
    'before meets overlaps starts during finishes equals startedBy contains finishedBy overlappedBy metBy after'.split(
      ' ',
    ),
  )
  expect(() => classifyIntervalRelation(10, 20, 15, Number.NaN)).toThrow(RangeError)
})

describe('a group of Dos', () => {
  it('sets the exact comparison aside for an estimate, and still compares what was measured', () => {
    // An estimated Do takes its length from the plan, so comparing it would prove nothing. It
    // still counts as an attempt, among the untimed ones, and its hour is missing from the 60
    // active minutes.
    const estimate = aDo('manual:9', '12:00–13:00', { timingBasis: 'planDuration' })
    const group = compareRuzaAttempts(plan, [...dos('09:00–10:00'), estimate])
    expect(group).toMatchObject({ comparable: false, comparison: null, hasEstimatedAttempts: true })
    expect(group.measuredComparison?.withinPlan).toBe(true)
    expect(group.measured).toMatchObject({
      comparable: true,
      attemptCount: 2,
      untimedAttemptCount: 1,
      activeMinutes: 60,
    })
  })

  it('never fails', () => {
    // Ends before it starts on the same date. The group answers with nulls, so a caller can show
    // such a record without catching an error.
    const broken = aDo('manual:1', '10:00–09:00')
    expect(compareRuzaAttempts(plan, [broken])).toMatchObject({ comparison: null, measured: { activeMinutes: null } })
  })

  it('lists the newest first', () => {
    const [a, b, c, d] = [1, 2, 3, 4].map(day => aDo(`manual:${day}`, null, { createdAt: `2024-05-0${day}T08:00:00Z` }))
    // With its offset this is 08:00 UTC, the same instant as c, so moments are compared rather
    // than their text. The tie is settled by id, and 30 comes before 3.
    const sameTime = aDo('manual:30', null, { createdAt: '2024-05-03T10:00:00+02:00' })
    const unreadable = aDo('manual:0', null, { createdAt: 'once' })
    const records = [unreadable, a, c, sameTime, b, { ...d, deleted: true }].filter(record => record !== undefined)
    // The slice cuts off "manual:". The unreadable creation time sorts last instead of being
    // dropped, while the deleted record is missing.
    expect(attemptsNewestFirst(records as never).map(({ id }) => id.slice(7))).toEqual(['30', '3', '2', '1', '0'])
  })
})

it('measures how a plan moved', () => {
  // The start moves by a day less half an hour, 1440 - 30 = 1410 minutes. The extra 30 minutes of
  // duration make up for that, so the finish moves by exactly one day.
  expect(measurePlanChange(plan, { date: '2024-05-02', startTime: '08:30', duration: 90 })).toEqual({
    startShiftMinutes: 1410,
    finishShiftMinutes: 1440,
    durationDifferenceMinutes: 30,
    durationRatio: 1.5,
  })
})
