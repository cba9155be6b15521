/*
 * Checks busy intervals, free slots, clashing starts, frames and routines against plain objects
 * and fixed dates, so that the real clock plays no part. Slots and starts are tested with tables
 * whose rows hold the input and the expected times as text. The `task` builder and `routineState`
 * are shared by several tests and are not changed by them.
 */
import { describe, expect, it } from 'vitest'
import {
  busyIntervals,
  type Frame,
  frameInstancesForDate,
  freeSlotsInFrame,
  mergeIntervals,
  resolveStartConflict,
  routineConflict,
} from './busyTime'
import { routineItemsForDate, routinesForDate } from './routineItems'

/**
 * The start time doubles as the id, so an `excludeId` of "09:00" means the task at nine.
 */
const task = (startTime: string, duration?: number, more = {}) => ({
  id: startTime,
  title: 'Busy',
  startTime,
  duration,
  ...more,
})

/**
 * A Monday, which the frame with `days: [1]` further down depends on.
 */
const today = '2025-06-02'
const routineState = {
  routines: [{ id: 'run', name: 'Run', startTime: '09:00', duration: 30 }],
  routinesDate: today,
  routinesEnabled: true,
  todayDate: today,
}

describe('free slots of a frame from 09:00 to 12:00', () => {
  // With two tasks at 10:00–10:30 and 10:45–11:00, the buffer of 5 leaves 10:35–10:40 between
  // them. When it is already 10:40 (minute 640), that slot has no length left and drops out. Tasks
  // four minutes apart leave nothing between them.
  const frame = { start: '09:00', end: '12:00', bufferMinutes: 5 }
  const later = { dateStr: '2025-06-03', todayStr: today }
  it.each([
    ['a free day', [], later, ['09:00-12:00']],
    ['two tasks', [task('10:00', 30), task('10:45', 15)], later, ['09:00-09:55', '10:35-10:40', '11:05-12:00']],
    [
      'the same, today at 10:40',
      [task('10:00', 30), task('10:45', 15)],
      { dateStr: today, todayStr: today, nowMinutes: 640 },
      ['11:05-12:00'],
    ],
    ['a task over its start', [task('08:30', 50)], later, ['09:25-12:00']],
    ['tasks four minutes apart', [task('10:00', 30), task('10:34', 26)], later, ['09:00-09:55', '11:05-12:00']],
    [
      'a task without a length, an all-day one',
      [task('11:30'), task('09:00', 30, { isAllDay: true })],
      later,
      ['09:00-11:25'],
    ],
    ['a past day', [], { dateStr: '2025-06-01', todayStr: today }, []],
  ])('%s', (_, tasks, day, expected) => {
    const slots = freeSlotsInFrame(frame, { tasks, ...day })
    expect(slots.map(slot => `${slot.start}-${slot.end}`)).toEqual(expected)
  })
})

describe('a start that clashes', () => {
  // In the first row 09:10 clashes with the task up to 09:30, moves there, clashes with the next
  // one and ends at 10:00. In the third and fourth the only free start would be 24:00, so the
  // wanted one is kept. On an empty day even "25:00" passes through untouched.
  it.each([
    ['moves past everything busy', '09:10', 30, [task('09:00', 30), task('09:30', 30)], '10:00'],
    ['stays on a free time', '10:00', 30, [task('09:00', 60)], '10:00'],
    ['stays within the day', '23:00', 60, [task('22:00', 120)], '23:00'],
    ['stays where it is when nothing is free up to midnight', '22:15', 30, [task('21:00', 180)], '22:15'],
    ['is left alone on an empty day', '25:00', 30, [], '25:00'],
  ])('%s', (_, startTime, duration, tasks, expected) => {
    expect(resolveStartConflict({}, today, { startTime, duration, tasks }).adjustedStartTime).toBe(expected)
  })

  it('ignores the task itself and heeds routines', () => {
    const tasks = [task('09:00', 60)]
    const moved = resolveStartConflict(routineState, today, {
      startTime: '09:00',
      duration: 30,
      tasks,
      excludeId: '09:00',
    })
    // The task at nine is excluded, so the clash comes from the routine from 09:00 to 09:30 alone.
    expect(moved).toMatchObject({ conflicted: true, adjustedStartTime: '09:30', conflictingEvent: { label: 'Run' } })
    expect(routineConflict(routineState, today, { startTime: '09:29', durationMinutes: 5 })?.id).toBe('routine-run')
    // Ends are exclusive: a start at the very minute the routine ends is free, one minute earlier
    // is not.
    expect(routineConflict(routineState, today, { startTime: '09:30', durationMinutes: 5 })).toBeNull()
  })
})

it('joins intervals that lie no further apart than the gap', () => {
  // Deliberately unsorted. The gap of 5 from 600 to 605 is joined, the one of 10 from 630 to 640
  // is not.
  const intervals = [
    { start: 640, end: 650 },
    { start: 540, end: 600 },
    { start: 605, end: 630 },
  ]
  expect(mergeIntervals(intervals, 5)).toEqual([
    { start: 540, end: 630 },
    { start: 640, end: 650 },
  ])
  // The input must keep its order and its ends, although the merged interval grew to 630.
  expect(intervals[1]).toEqual({ start: 540, end: 600 })
})

it('applies frames by weekday or single date, with the times of that day', () => {
  const frame: Frame = {
    id: 'f',
    label: 'Deep work',
    days: [1],
    start: '09:00',
    end: '12:00',
    color: 'bg-indigo-200',
    enabled: true,
  }
  const frames = [
    frame,
    { ...frame, id: 'once', days: [], singleDate: today },
    { ...frame, id: 'off', enabled: false },
    { ...frame, id: 'skipped', exceptions: { [today]: { deleted: true } } },
    { ...frame, id: 'late', exceptions: { [today]: { start: '10:00', end: '' } } },
  ]
  // The frame "late" has an empty end in its exception and so keeps 12:00 from the frame itself.
  expect(frameInstancesForDate(frames, today).map(({ frameId, start, end }) => [frameId, start, end])).toEqual([
    ['f', '09:00', '12:00'],
    ['once', '09:00', '12:00'],
    ['late', '10:00', '12:00'],
  ])
  // A Tuesday, and neither the weekday nor the single date fits.
  expect(frameInstancesForDate(frames, '2025-06-03')).toEqual([])
})

describe('routines', () => {
  const todayRoutines = [
    { id: 2, name: 'Read', startTime: '21:00' },
    { id: 3, name: 'Water', startTime: null },
    { id: 1, name: 'Run', startTime: '07:00', isAllDay: true },
  ]
  it('belong to their date only', () => {
    const state = { todayRoutines, routinesDate: today, routineCompletions: { 1: today, 2: '2025-06-01' } }
    // Ids come out as text, an all-day routine loses its time, and those without a time stand
    // first. A completion counts only with this very date, so routine 2, marked for the day
    // before, is still open.
    expect(routinesForDate(state, today).map(({ id, startTime, completed }) => [id, startTime, completed])).toEqual([
      ['1', null, true],
      ['3', null, false],
      ['2', '21:00', false],
    ])
    expect(routinesForDate(state, '2025-06-03')).toEqual([])
    expect(routineItemsForDate(routineState, '2025-06-03')).toEqual([])
    expect(busyIntervals(routineState, today, {})).toEqual([{ start: 540, end: 570, label: 'Run', id: 'routine-run' }])
  })
})
