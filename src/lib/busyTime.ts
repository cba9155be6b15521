/*
 * Works out when a day is taken, where a time frame still has room and where a clashing start can
 * go. Tasks and routines become intervals in minutes from the day's midnight, sorted by start, and
 * both the slot search and the start resolver work on that list. What is all-day or has no
 * readable time yields no interval and blocks nothing. Frames are templates, which
 * `frameInstancesForDate` turns into the instances of one date. Nothing is kept between calls, and
 * the arguments stay unchanged.
 */
import type { TFunction } from 'i18next'
import { minutesToTime, toMinutesLoose, weekdayOfDate } from './civilDate'
import {
  civilDate,
  flag,
  type Kind,
  listOf,
  mapOf,
  number,
  orNull,
  record,
  recordId,
  text,
  type ValueOf,
} from './recordKinds'
import { type RoutineState, routineItemsForDate } from './routineItems'
import { usualMinutes } from './usualMinutes'

// When a day is taken: busy intervals, the free slots of time frames, and starts that clash.

export interface Interval {
  /**
   * Minutes from 00:00 of the day.
   */
  start: number
  /**
   * Exclusive, and beyond 1440 for what lasts past midnight.
   */
  end: number
}

interface BusyInterval extends Interval {
  label: string
  id: string | number
}

interface TimedItem {
  id: string | number
  title?: string
  startTime?: string | null
  duration?: number | null
  isAllDay?: boolean
}

/**
 * Strict on both sides, so 540–570 and 570–600 only touch and do not clash.
 */
export const overlaps = (a: Interval, b: Interval) => a.start < b.end && a.end > b.start

function routineIntervals(state: RoutineState, date: string): BusyInterval[] {
  return routineItemsForDate(state, date).flatMap(({ id, title, start_time, duration_minutes }) => {
    const start = toMinutesLoose(start_time)
    // A routine without a length is left out, whereas a task without one gets the default length.
    return start === null || duration_minutes === null
      ? []
      : [{ start, end: start + duration_minutes, label: title, id }]
  })
}

function taskInterval(task: TimedItem, defaultDuration = usualMinutes): BusyInterval | null {
  const start = task.isAllDay ? null : toMinutesLoose(task.startTime)
  if (start === null) return null
  // A length of 0 is a number and is kept; only a missing one takes the default.
  const duration = typeof task.duration === 'number' ? task.duration : defaultDuration
  return { start, end: start + duration, label: task.title ?? '', id: task.id }
}

interface BusyOptions {
  tasks?: TimedItem[]
  excludeId?: string | number | null
  defaultDuration?: number
}

/** The given tasks and the day's routines by start. */
export function busyIntervals(
  state: RoutineState,
  date: string,
  { tasks = [], excludeId = null, defaultDuration }: BusyOptions,
): BusyInterval[] {
  // Ids are compared as text, so 7 and "7" are the same task. With null nothing is left out.
  const others = tasks.filter(task => excludeId === null || String(task.id) !== String(excludeId))
  // The order by start lets `resolveStartConflict` find the earliest clash first. At equal starts
  // tasks stay ahead of routines, since sorting is stable.
  return [...others.flatMap(task => taskInterval(task, defaultDuration) ?? []), ...routineIntervals(state, date)].sort(
    (a, b) => a.start - b.start,
  )
}

/** Joins intervals that overlap or lie at most `gap` minutes apart. */
export function mergeIntervals(intervals: Interval[], gap = 0): Interval[] {
  const merged: Interval[] = []
  // Works on a sorted copy and pushes new objects, so that extending `last.end` does not reach the
  // caller's intervals.
  for (const { start, end } of intervals.toSorted((a, b) => a.start - b.start)) {
    const last = merged.at(-1)
    // The maximum matters for an interval inside the previous one: 540–660 followed by 570–600
    // must still end at 660.
    if (last && start <= last.end + gap) last.end = Math.max(last.end, end)
    else merged.push({ start, end })
  }
  return merged
}

/** The text about a clash: with the name of what is there, if it has one. */
export const conflictText = (
  t: TFunction,
  key: 'task.slotTaken' | 'task.madeRoomFor',
  item: { label?: string } | null,
  values: { date: string } | { time: string },
) => (item?.label?.trim() ? t(key, { ...values, event: item.label }) : t(`${key}Unnamed`, values))

/** The first routine that a planned time would overlap. */
export function routineConflict(
  state: RoutineState,
  date: string,
  planned: { startTime?: string | null; durationMinutes: number; allDay?: boolean },
): BusyInterval | null {
  const start = planned.allDay ? null : toMinutesLoose(planned.startTime)
  // Written as a negation so that NaN is refused as well as zero and negative lengths.
  if (start === null || !(planned.durationMinutes > 0)) return null
  const span = { start, end: start + planned.durationMinutes }
  return routineIntervals(state, date).find(routine => overlaps(routine, span)) ?? null
}

interface StartOptions extends BusyOptions {
  startTime: string
  duration?: number
  maxIterations?: number
}

export interface StartConflict {
  /**
   * Can be true although the start is unchanged, namely when nothing was free before midnight.
   */
  conflicted: boolean
  adjustedStartTime: string
  conflictingEvent: BusyInterval | null
}

/** Moves a start past everything busy that it would overlap. With nothing free up to midnight it stays where it is. */
export function resolveStartConflict(
  state: RoutineState,
  date: string,
  { startTime, duration = usualMinutes, maxIterations = 100, ...options }: StartOptions,
): StartConflict {
  const busy = busyIntervals(state, date, options)
  const wanted = toMinutesLoose(startTime)
  // Without a readable start or anything busy, the text goes back exactly as it came.
  if (wanted === null || !busy.length) {
    return { conflicted: false, adjustedStartTime: startTime, conflictingEvent: null }
  }
  let start = wanted
  let conflictingEvent: BusyInterval | null = null
  // Reads `start` anew at each call, so every search uses the start as moved so far.
  const nextClash = () => busy.find(interval => overlaps(interval, { start, end: start + duration }))
  // An overlap means that `clash.end` lies after `start`, so each move goes forward. With 540–570
  // and 570–600 busy, a wanted 550 for 30 minutes goes to 570 and then to 600.
  for (let clash = nextClash(), moves = 0; clash && moves < maxIterations; clash = nextClash(), moves++) {
    // After several moves this is the last clash, not the first.
    conflictingEvent = clash
    start = clash.end
  }
  // Only the start has to lie before midnight; the task itself may run past it.
  const adjustedStartTime = start >= 1440 ? startTime : minutesToTime(start)
  return { conflicted: conflictingEvent !== null, adjustedStartTime, conflictingEvent }
}

/** Says that a task has made room; undefined when it begins where it was put. */
export const movedStartText = (
  t: TFunction,
  wanted: string,
  { conflicted, adjustedStartTime, conflictingEvent }: StartConflict,
  formatTime: (time: string) => string,
) =>
  conflicted && adjustedStartTime !== wanted
    ? conflictText(t, 'task.madeRoomFor', conflictingEvent, { time: formatTime(adjustedStartTime) })
    : undefined

// Time frames

export const frameKind = record(
  {
    id: recordId as Kind<string>,
    label: text,
    days: listOf(number),
    start: text,
    end: text,
    color: text,
    tagAffinity: listOf(text),
    energyLevel: text<'low' | 'medium' | 'high'>,
    bufferMinutes: orNull(number),
    enabled: flag,
    exceptions: mapOf(record({ start: text, end: text, deleted: flag })),
    /** When each date was last changed on its own. */
    exceptionStamps: mapOf(text),
    /** A one-off frame applies to this date only. */
    singleDate: civilDate,
    lastModified: text,
    ownerSyncId: text,
  },
  ['id', 'label'],
  { start: '09:00', end: '12:00', days: [1, 2, 3, 4, 5], color: 'bg-indigo-200', enabled: true },
)
export type Frame = ValueOf<typeof frameKind>

/** A frame as it applies to one date. */
export interface FrameInstance {
  frameId: string
  templateId: string
  date: string
  start: string
  end: string
  label: string
  color: string
  tagAffinity: string[]
  energyLevel: 'low' | 'medium' | 'high'
  bufferMinutes: number
}

export function frameAppliesOn(frame: Frame, date: string, weekday: number): boolean {
  if (!frame.enabled) return false
  // A single date takes precedence: the weekdays of such a frame are not looked at.
  return frame.singleDate ? frame.singleDate === date : Array.isArray(frame.days) && frame.days.includes(weekday)
}

export function frameInstancesForDate(frames: Frame[], date: string): FrameInstance[] {
  const weekday = weekdayOfDate(date)
  if (weekday === null) return []
  return frames.flatMap(frame => {
    const exception = frame.exceptions?.[date]
    // An exception can only remove or retime a date on which the frame applies anyway; it cannot
    // add one.
    if (exception?.deleted || !frameAppliesOn(frame, date, weekday)) return []
    // Empty times in an exception fall back to the frame's own, hence `||`. The buffer uses `??`,
    // so that a chosen 0 is kept and only a missing one becomes 5.
    return {
      frameId: frame.id,
      templateId: frame.id,
      date,
      start: exception?.start || frame.start,
      end: exception?.end || frame.end,
      label: frame.label,
      color: frame.color,
      tagAffinity: frame.tagAffinity ?? [],
      energyLevel: frame.energyLevel || 'medium',
      bufferMinutes: frame.bufferMinutes ?? 5,
    }
  })
}

export interface FreeSlot {
  start: string
  end: string
  minutes: number
}

interface SlotOptions {
  state?: RoutineState
  tasks?: TimedItem[]
  dateStr: string
  todayStr: string
  nowMinutes?: number
  defaultDuration?: number
}

/** The free time inside a frame, keeping its buffer around each task but not at its own edges. */
export function freeSlotsInFrame(
  frame: Pick<FrameInstance, 'start' | 'end' | 'bufferMinutes'>,
  { state = {}, tasks, dateStr, todayStr, nowMinutes = 0, defaultDuration }: SlotOptions,
): FreeSlot[] {
  const frameStart = toMinutesLoose(frame.start)
  const frameEnd = toMinutesLoose(frame.end)
  // A frame from 22:00 to 02:00 ends before it starts and has no slots. Dates in the form
  // "YYYY-MM-DD" can be compared as text.
  if (frameStart === null || frameEnd === null || frameEnd <= frameStart || dateStr < todayStr) return []
  const buffer = frame.bufferMinutes || 0
  // `nowMinutes` counts for today only; on later days the frame's start is the limit.
  const earliest = dateStr === todayStr ? nowMinutes : frameStart
  // Blocks are cut to the frame. One that ends exactly at its start is dropped, so no buffer
  // follows it.
  const inFrame = busyIntervals(state, dateStr, { tasks, defaultDuration })
    .filter(({ start, end }) => end > frameStart && start < frameEnd)
    .map(({ start, end }) => ({ start: Math.max(start, frameStart), end: Math.min(end, frameEnd) }))

  const slots: FreeSlot[] = []
  let cursor = frameStart
  const addSlot = (end: number) => {
    // A cursor still at the frame's start has no block before it and needs no buffer. After a
    // block up to 09:20 with a buffer of 5, the slot starts at 09:25.
    const start = Math.max(cursor === frameStart ? cursor : cursor + buffer, earliest)
    if (start < end) slots.push({ start: minutesToTime(start), end: minutesToTime(end), minutes: end - start })
  }
  // Merging keeps the cursor from going back: a short task inside a long one would otherwise free
  // the rest of the long one.
  for (const block of mergeIntervals(inFrame, buffer)) {
    addSlot(block.start - buffer)
    cursor = block.end
  }
  // What remains after the last block runs to the frame's edge without a buffer.
  addSlot(frameEnd)
  return slots
}
