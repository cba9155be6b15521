import { type FrameInstance, type FreeSlot, type Interval, mergeIntervals } from '../../lib/busyTime'
import { instantOn, timeToMinutes } from '../../lib/civilDate'
import type { DayWindow } from '../../lib/dayWindow'
import { type InLane, type MinuteSpan, packLanes } from '../../lib/packLanes'
import type { DayRoutine, RoutineCompletions } from '../../lib/routineItems'
import { frameColorHex, taskColorHex } from '../../lib/taskColors'
import { type EnergyKind, isImportedEvent, type Task, type TaskId, taskEnergyOf } from '../../tasks'
import type { FocusLog } from '../focus/useFocusLog'
import { endMinuteOf, minutesOf, summarizeDayMinutes, timedItems } from './dayMinutes'

// A day as rings of 24 hours: what stands where, and in which lane.

const dayLength = 1440

const byStart = (a: MinuteSpan, b: MinuteSpan) => a.startMin - b.startMin || a.endMin - b.endMin

/** The part of a span that lies on its day. */
const spanOnDay = (start: number, end: number) => ({
  startMin: start,
  endMin: Math.min(end, dayLength),
  endsNextDay: end > dayLength,
  endMinTrue: end > dayLength ? end - dayLength : null,
})

const hasLength = ({ startMin, endMin }: MinuteSpan) => endMin > startMin
const packed = <Span extends MinuteSpan>(spans: Span[]) => packLanes(spans.filter(hasLength).sort(byStart))

const toInterval = ({ startMin, endMin }: MinuteSpan): Interval => ({ start: startMin, end: endMin })

// Tasks and events

interface DialItem {
  id: TaskId
  title: string
  completed: boolean
  completable: boolean
  colorHex: string
}

const dialItem = (task: Task): DialItem => ({
  id: task.id,
  title: task.title,
  completed: task.completed ?? false,
  completable: !isImportedEvent(task),
  colorHex: taskColorHex(task.color, task.nativeCalendarColor),
})

export interface DialBlock extends DialItem, MinuteSpan {
  kind: EnergyKind
  /** With its end on the next day. */
  endsNextDay?: boolean
  endMinTrue?: number | null
  /** With its start on the day before. */
  startedPrevDay?: true
  startMinTrue?: number
}

/** The day's tasks, with those that began the evening before. */
export function buildDialBlocks(dayTasks: Task[], dayWindow: DayWindow | null, prevDayTasks: Task[] = []) {
  const fromYesterday = timedItems(prevDayTasks).map(({ item, start, end }) => ({
    ...dialItem(item),
    kind: taskEnergyOf(item),
    startMin: 0,
    endMin: Math.min(dayLength, end - dayLength),
    startedPrevDay: true as const,
    startMinTrue: start,
  }))
  const ofToday = timedItems(dayTasks).map(({ item, start, end }) => ({
    ...dialItem(item),
    kind: taskEnergyOf(item),
    ...spanOnDay(start, end),
  }))
  const allDay = dayTasks.filter(task => task.isAllDay).map(dialItem)
  const sleep = hoursOfSleep(dayWindow)
  const { effortMinutes, restoreMinutes, unblockedMinutes } = summarizeDayMinutes(dayTasks, null, dayWindow)
  return {
    blocks: packed<DialBlock>([...fromYesterday, ...ofToday]),
    allDay: allDay.sort((a, b) => Number(a.completed) - Number(b.completed)),
    sleep: sleep?.filter(hasLength) ?? [],
    effortMinutes,
    restoreMinutes,
    sleepMinutes: sleep && minutesOf(sleep.map(toInterval)),
    unblockedMinutes,
  }
}

/** What lies outside the day window. */
function hoursOfSleep(dayWindow: DayWindow | null): MinuteSpan[] | null {
  const start = dayWindow?.start ? timeToMinutes(dayWindow.start) : null
  const stop = endMinuteOf(dayWindow?.stop)
  if (start === null || stop === null || stop <= start) return null
  return [
    { startMin: 0, endMin: start },
    { startMin: stop, endMin: dayLength },
  ]
}

// Time frames

export type FrameWithSlots = Pick<FrameInstance, 'frameId' | 'label' | 'color' | 'start' | 'end'> & {
  slots: Pick<FreeSlot, 'start' | 'end'>[]
}

export interface FrameRing extends MinuteSpan {
  id: string
  name: string
  colorHex: string
  slots: MinuteSpan[]
  /** 1 for a frame within another. */
  depth: 0 | 1
}

const spanOf = ({ start, end }: { start: string; end: string }) => ({
  startMin: Math.max(0, timeToMinutes(start)),
  endMin: Math.min(dayLength, timeToMinutes(end)),
})
/** `percent`: how much of the outer frames the tasks fill; null without frames. */
export function buildFrameRings(frames: FrameWithSlots[], blocks: MinuteSpan[]) {
  const rings = frames
    .map(frame => ({
      id: frame.frameId,
      name: frame.label,
      colorHex: frameColorHex(frame.color),
      ...spanOf(frame),
      slots: frame.slots.map(spanOf).filter(hasLength),
    }))
    .filter(hasLength)
  /** Of two equal frames the first holds the other. */
  const holds = (outer: MinuteSpan, outerAt: number, inner: MinuteSpan, innerAt: number) =>
    outerAt !== innerAt &&
    outer.startMin <= inner.startMin &&
    outer.endMin >= inner.endMin &&
    (outer.startMin !== inner.startMin || outer.endMin !== inner.endMin || outerAt < innerAt)
  const nested = rings.map(
    (ring, at): FrameRing => ({
      ...ring,
      depth: rings.some((outer, outerAt) => holds(outer, outerAt, ring, at)) ? 1 : 0,
    }),
  )

  const outer = mergeIntervals(nested.filter(({ depth }) => depth === 0).map(toInterval))
  const taken = mergeIntervals(blocks.map(toInterval))
  const covered = outer.flatMap(frame =>
    taken
      .map(task => ({ start: Math.max(frame.start, task.start), end: Math.min(frame.end, task.end) }))
      .filter(({ start, end }) => end > start),
  )
  return {
    frames: nested.sort((a, b) => a.startMin - b.startMin || a.depth - b.depth),
    percent: outer.length > 0 ? Math.round((minutesOf(covered) / minutesOf(outer)) * 100) : null,
  }
}

// Routines and focus

export interface RoutineBar extends MinuteSpan {
  id: string
  title: string
  endsNextDay: boolean
  endMinTrue: number | null
  completed: boolean
  isRoutine: true
}

export const buildRoutineRing = (routines: DayRoutine[], completions: RoutineCompletions): InLane<RoutineBar>[] =>
  packed(
    timedItems(routines).map(({ item, start, end }) => ({
      id: String(item.id),
      title: item.name ?? '',
      ...spanOnDay(start, end),
      completed: Boolean(completions[String(item.id)]),
      isRoutine: true as const,
    })),
  )

/** A short look away does not end a stretch of focused work. */
const focusGap = 2

export function focusSpansForDate(log: FocusLog, date: string): MinuteSpan[] {
  const withinDay = (minute: number) => Math.min(dayLength, Math.max(0, minute))
  const spans = (log[date]?.spans ?? [])
    .map(({ start, end }) => ({ start: withinDay(start), end: withinDay(end) }))
    .filter(({ start, end }) => end > start)
  return mergeIntervals(spans, focusGap).map(({ start, end }) => ({ startMin: start, endMin: end }))
}

/** The end of a session is its start and the minutes that it took; the clock may have changed between the two. */
export function endOnClock({ startMin, endMin }: MinuteSpan, date: string): number {
  const start = instantOn(date, startMin)
  const offsets = [start, start + (endMin - startMin) * 60_000].map(moment => new Date(moment).getTimezoneOffset())
  const end = endMin + (offsets[0] ?? 0) - (offsets[1] ?? 0)
  // In the hour that comes twice, it may have ended before it began.
  return end > startMin ? end : endMin
}
