/*
 * Checks the dial's data from the tasks up to the finished model: minute sums, blocks, rings,
 * focus spans, project shares and the alarm. Most cases pass small hand-made records to a function
 * and compare the result, with the expected figures worked out by hand. The alarm cases also
 * replace globals, which are restored after each of them. The session case depends on the time
 * zone in which the tests run.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import type { Task } from '../../tasks'
import { getDialAlarmWindow, readDialAlarm, readNextAlarm } from './alarm'
import { summarizeDayMinutes } from './dayMinutes'
import { buildDialBlocks, buildFrameRings, buildRoutineRing, endOnClock, focusSpansForDate } from './dialBlocks'
import { buildDialModel } from './dialModel'
import { alignedMinutesByProject, projectTaskProgress } from './projectMinutes'

/**
 * The title doubles as the id, so results can be checked by name. What is in `more` comes last and
 * overrides the defaults, the id included.
 */
const task = (title: string, startTime: string, duration: number, more: Partial<Task> = {}): Task => ({
  id: title,
  title,
  startTime,
  duration,
  date: '2025-06-10',
  ...more,
})

describe('the minutes of a day', () => {
  // Report and Call overlap by 30 minutes, and Lunch lies within Meeting. Merged they block 120 +
  // 60 = 180 minutes, while their lengths sum to 240. The all-day item must not appear in any
  // figure.
  const tasks = [
    task('Report #work #deep', '09:00', 90, { completed: true, color: 'bg-green-500' }),
    task('Call #work', '10:00', 60),
    task('Lunch with team', '12:00', 30),
    task('Meeting #work', '12:00', 60, { imported: true }),
    task('All day', '00:00', 60, { isAllDay: true }),
  ]

  it('go to tags, effort and rest', () => {
    const minutes = summarizeDayMinutes(tasks)
    // Report counts in full for both of its tags, so work has 90 + 60 + 60 = 210 minutes.
    expect(minutes.categories.map(({ tag, minutes, doneMinutes }) => [tag, minutes, doneMinutes])).toEqual([
      ['work', 210, 90],
      ['deep', 90, 90],
    ])
    // Report's green has 90 of the work minutes; Call and Meeting share the default colour with
    // 120, which wins.
    expect(minutes.categories[0]?.colorHex).toBe('#3b82f6')
    // Meeting is imported and can't be completed, which leaves 90 + 60 + 30 = 180 completable
    // minutes.
    expect(minutes).toMatchObject({
      untaggedMinutes: 30,
      completableMinutes: 180,
      doneMinutes: 90,
      effortMinutes: 210,
      restoreMinutes: 30,
      blockedMinutes: 180,
    })
  })

  // The last number is the span less the 180 blocked minutes: 09:00 to midnight is 900, which
  // leaves 720. In the third row the window's stop takes precedence over the end of the day at
  // 22:00.
  it.each([
    ['from the first task to the last', null, null, 9 * 60, 13 * 60, 60],
    ['to the end of the day', '00:00', null, 9 * 60, 1440, 720],
    ['within the window', '22:00', { start: '08:00', stop: '20:00' }, 8 * 60, 20 * 60, 540],
    ['beyond a window that a task exceeds', null, { start: '10:00', stop: '12:30' }, 9 * 60, 13 * 60, 60],
  ])('are free %s', (_, endOfDay, dayWindow, windowStartMin, windowEndMin, unblockedMinutes) => {
    const expected = { windowStartMin, windowEndMin, unblockedMinutes }
    expect(summarizeDayMinutes(tasks, endOfDay, dayWindow)).toMatchObject(expected)
  })

  it('are unknown on an empty day without a window', () => {
    expect(summarizeDayMinutes([], '22:00').unblockedMinutes).toBeNull()
    // A stop at 00:00 counts as 1440, so the empty window is 1440 - 420 = 1020 minutes long.
    expect(summarizeDayMinutes([], null, { start: '07:00', stop: '00:00' }).unblockedMinutes).toBe(17 * 60)
  })
})

it('draws what passes midnight on both days', () => {
  const late = task('Late', '23:00', 150)
  const { blocks, sleep, sleepMinutes } = buildDialBlocks([late], { start: '07:00', stop: '23:00' })
  // 1380 + 150 is 1530: the block is cut at 1440, and the 90 minutes beyond it are kept as the
  // true end.
  expect(blocks[0]).toMatchObject({ startMin: 1380, endMin: 1440, endsNextDay: true, endMinTrue: 90 })
  // Sleep is 0 to 420 and 1380 to 1440, which makes 420 + 60 minutes.
  expect([sleep.length, sleepMinutes]).toEqual([2, 480])
  // Evening ended at 21:00 the day before, so its end falls below 0 here and it is dropped. Late
  // reaches 01:30 and overlaps Early, hence two lanes.
  const nextDay = buildDialBlocks([task('Early', '01:00', 60)], null, [late, task('Evening', '20:00', 60)])
  expect(nextDay.blocks).toMatchObject([
    { id: 'Late', startMin: 0, endMin: 90, startedPrevDay: true, startMinTrue: 1380, lane: 0, laneCount: 2 },
    { id: 'Early', lane: 1 },
  ])
  expect(nextDay.sleepMinutes).toBeNull()
})

it('nests time frames, and tells how full the outer ones are', () => {
  // The slot ends where it starts, so it has no length and must vanish from the ring.
  const frame = (frameId: string, start: string, end: string) => ({
    frameId,
    label: frameId,
    color: 'bg-blue-200',
    start,
    end,
    slots: [{ start, end: start }],
  })
  const rings = buildFrameRings(
    [frame('outer', '09:00', '12:00'), frame('inner', '10:00', '11:00'), frame('twin', '09:00', '12:00')],
    [{ startMin: 8 * 60, endMin: 10 * 60 }],
  )
  // The twin has the same times as the outer frame, and the one given first holds the other. Both
  // start at 540, so the lower depth comes first.
  expect(rings.frames.map(({ id, depth, slots }) => [id, depth, slots.length])).toEqual([
    ['outer', 0, 0],
    ['twin', 1, 0],
    ['inner', 1, 0],
  ])
  // Only 09:00 to 10:00 of the block lies in the outer frame: 60 of 180 minutes. Without frames
  // there is no share, so null rather than 0.
  expect([rings.percent, buildFrameRings([], []).percent]).toEqual([33, null])
})

it('joins focus spans that a short look away has parted', () => {
  const spans = (gap: number) => ({
    '2025-06-10': {
      totalMinutes: 60,
      sessions: 1,
      spans: [
        { start: 540, end: 560 },
        { start: 560 + gap, end: 1500 },
      ],
    },
  })
  // A gap of 2 minutes is still bridged, one of 3 is not. The end at 1500 is cut to 1440.
  expect(focusSpansForDate(spans(2), '2025-06-10')).toEqual([{ startMin: 540, endMin: 1440 }])
  expect(focusSpansForDate(spans(3), '2025-06-10')).toHaveLength(2)
  expect(focusSpansForDate({}, '2025-06-10')).toEqual([])
})

// This needs a time zone that goes forward an hour in the night of 2026-03-29 and back in that of
// 2026-10-25.
it('ends a focus session where the clock stood, also in the nights in which the clocks change', () => {
  const session = { startMin: 90, endMin: 180 }
  // Ninety minutes from 01:30 end at 03:00 on an ordinary night, at 04:00 when an hour is skipped
  // and at 02:00 when one is repeated.
  const ends = ['2026-03-28', '2026-03-29', '2026-10-25'].map(date => endOnClock(session, date))
  expect(ends).toEqual([180, 240, 120])
  // It has ended before it began.
  expect(endOnClock({ startMin: 150, endMin: 180 }, '2026-10-25')).toBe(180)
})

it('makes the dial a plain record', () => {
  const model = buildDialModel({
    date: '2025-06-10',
    dayTasks: [
      task('Swim #health #42', '07:00', 45, { id: 7, completed: true }),
      task('Fair', '09:00', 60, { imported: true }),
      task('Birthday', '00:00', 30, { isAllDay: true }),
    ],
    prevDayTasks: [],
    dayWindow: { start: '06:00', stop: '00:00' },
    frames: [],
    routines: [{ id: 'r', name: 'Stretch', startTime: '07:00', duration: 10 }],
    routineCompletions: { r: '2025-06-10' },
  })
  // The window stops at midnight, so the second stretch of sleep has no length and is left out.
  // The numeric id becomes a string, and the title loses its tags.
  expect(model.blocks).toEqual([
    { type: 'sleep', startMin: 0, durationMin: 360 },
    expect.objectContaining({ type: 'routine', id: 'r', durationMin: 10, completed: true }),
    {
      type: 'task',
      id: '7',
      title: 'Swim',
      tag: 'health',
      startMin: 420,
      durationMin: 45,
      kind: 'restore',
      completed: true,
      colorHex: '#3b82f6',
      lane: 0,
      laneCount: 1,
    },
    expect.objectContaining({ type: 'event', id: 'Fair' }),
  ])
  expect(model.allDay).toMatchObject([{ id: 'Birthday', completed: false }])
  // The window has 1440 - 360 = 1080 minutes, less 45 for Swim and 60 for Fair. The routine's 10
  // minutes are not taken off.
  expect(model.totals).toMatchObject({ sleepMinutes: 360, unblockedMinutes: 975, framesPercent: null })
  expect(buildRoutineRing([{ id: 'all day', isAllDay: true }], {})).toEqual([])
})

it('tells what serves a project', () => {
  const tasks = [
    task('a', '10:00', 60, { projectId: 'p' }),
    task('b', '09:00', 30, { projectId: 'gone' }),
    task('c', '08:00', 30, { projectId: 'p', imported: true }),
    task('d', '07:00', 30, { projectId: 'p', completed: true, deadline: '2025-01-01' }),
  ]
  const aligned = alignedMinutesByProject(tasks, [{ id: 'p', title: 'Plan' }, { id: 'empty' }])
  // The imported c is left out of both sums: a and d make 90, and b, whose project is not in the
  // list, brings the total to 120.
  expect(aligned).toMatchObject({ alignedMinutes: 90, totalMinutes: 120, fraction: 0.75 })
  expect(aligned.byProject).toEqual([{ id: 'p', title: 'Plan', minutes: 90 }])
  expect(aligned.unaligned.map(({ id }) => id)).toEqual(['b'])
  const inbox = task('inbox', '', 30, { projectId: 'p', date: null })
  const progress = projectTaskProgress({ id: 'p' }, [inbox, ...tasks])
  // Here the imported event and the undated inbox task count too, unlike in the aligned minutes.
  expect(progress).toMatchObject({ done: 1, total: 4, fraction: 0.25 })
  expect(progress.remaining.map(({ id }) => id)).toEqual(['a', 'c', 'inbox'])
})

describe('the phone’s alarm', () => {
  afterEach(() => vi.unstubAllGlobals())

  // The evening begins at minute 1080, which is 18:00: one minute earlier, tomorrow's alarm is not
  // shown yet. An alarm that has passed or lies two days ahead gives null.
  it.each([
    ['17:59', '2025-06-11T06:30', null],
    ['18:00', '2025-06-11T06:30', { mode: 'tomorrow', min: 0, hhmm: '06:30' }],
    ['05:00', '2025-06-10T06:30', { mode: 'today', min: 390, hhmm: '06:30' }],
    ['07:00', '2025-06-10T06:30', null],
    ['20:00', '2025-06-12T06:30', null],
  ])('at %s, for %s', (clock, alarm, expected) => {
    // Neither time names a zone, so both are read as local time and the result is the same in any
    // zone.
    expect(getDialAlarmWindow(new Date(`2025-06-10T${clock}`), Date.parse(alarm), 1080)).toEqual(expected)
  })

  it('counts when it is a moment', () => {
    const answers = (answer: unknown) => {
      vi.stubGlobal('TolvaneNative', { getNextAlarm: () => answer })
      return readNextAlarm()
    }
    // Only a positive number counts as a moment; text that is no number and a null answer both
    // give null.
    expect(['1718000000000', '-1', '0', 'soon', null].map(answers)).toEqual([1718000000000, null, null, null, null])
  })

  // Each field falls back by itself: `on` is false only when stored as false, and `fromMin` must
  // be a whole minute below 1440. Text that can't be parsed gives both defaults.
  it.each([
    ['{"on":false,"fromMin":0}', { on: false, fromMin: 0 }],
    ['{"on":"no","fromMin":1440}', { on: true, fromMin: 1080 }],
    ['{"fromMin":17.5}', { on: true, fromMin: 1080 }],
    ['broken', { on: true, fromMin: 1080 }],
  ])('is set by %s', (text, expected) => {
    vi.stubGlobal('localStorage', { getItem: () => text })
    expect(readDialAlarm()).toEqual(expected)
  })
})
