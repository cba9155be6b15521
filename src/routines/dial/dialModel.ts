/*
 * Turns a day's tasks, sleep, routines and frames into one plain record with whole minutes for its
 * entries. Blocks are built first, since the frame rings are computed from them. Tasks, events,
 * routines and sleep then share a single list, told apart by `type`, while all-day items and
 * frames keep lists of their own.
 */
import type { DayWindow } from '../../lib/dayWindow'
import type { MinuteSpan } from '../../lib/packLanes'
import type { DayRoutine, RoutineCompletions } from '../../lib/routineItems'
import { collapseSpaces, extractTags, plainTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { buildDialBlocks, buildFrameRings, buildRoutineRing, type FrameWithSlots } from './dialBlocks'

// The day dial as one JSON record, as the phone's widgets draw it.

interface DialInput {
  date: string
  dayTasks: Task[]
  prevDayTasks: Task[]
  dayWindow: DayWindow | null
  frames: FrameWithSlots[]
  routines?: DayRoutine[]
  routineCompletions?: RoutineCompletions
}

/**
 * Drops a '#' and whatever follows it up to the next space, then closes the gap this leaves. Tags
 * therefore have to be read from the raw title.
 */
const cleanTitle = (title: string) => collapseSpaces(plainTitle(title).replace(/#\S*/g, ''))

/**
 * Start and length are rounded separately, so their sum can differ from the rounded end: 10.4 to
 * 20.6 gives 10 and 10, not an end of 21.
 */
const times = ({ startMin, endMin }: MinuteSpan) => ({
  startMin: Math.round(startMin),
  durationMin: Math.round(endMin - startMin),
})

/**
 * Yields a falsy value for an item that ends on its own day; spreading that adds no keys to the
 * record.
 */
const nextDay = ({ endsNextDay, endMinTrue }: { endsNextDay?: boolean; endMinTrue?: number | null }) =>
  endsNextDay && { endsNextDay, endMinTrue }

export function buildDialModel({ date, dayTasks, prevDayTasks, dayWindow, frames, ...today }: DialInput) {
  // Whatever else `buildDialBlocks` returns is gathered in `minutes` and ends up in `totals`, so a
  // field added there also appears in the record.
  const { blocks, allDay, sleep, ...minutes } = buildDialBlocks(dayTasks, dayWindow, prevDayTasks)
  const routines = buildRoutineRing(today.routines ?? [], today.routineCompletions ?? {})
  const rings = buildFrameRings(frames, blocks)
  const entries = [
    ...blocks.map(block => ({
      type: block.completable ? ('task' as const) : ('event' as const),
      id: String(block.id),
      title: cleanTitle(block.title),
      tag: extractTags(block.title)[0] ?? null,
      ...times(block),
      kind: block.kind,
      completed: block.completed,
      colorHex: block.colorHex,
      lane: block.lane,
      laneCount: block.laneCount,
      ...nextDay(block),
      ...(block.startedPrevDay && { startedPrevDay: true }),
    })),
    ...routines.map(bar => ({
      type: 'routine' as const,
      id: bar.id,
      title: cleanTitle(bar.title),
      ...times(bar),
      completed: bar.completed,
      lane: bar.lane,
      laneCount: bar.laneCount,
      ...nextDay(bar),
    })),
    ...sleep.map(arc => ({ type: 'sleep' as const, ...times(arc) })),
  ]
  // Of entries that start together, the shorter comes first. Sleep has neither id nor title.
  return {
    date,
    blocks: entries.sort((a, b) => a.startMin - b.startMin || a.durationMin - b.durationMin),
    allDay: allDay.map(({ id, title, completed, colorHex }) => ({
      id: String(id),
      title: cleanTitle(title),
      completed,
      colorHex,
    })),
    frames: rings.frames.map(({ name, colorHex, startMin, endMin, depth, slots }) => ({
      name,
      colorHex,
      startMin,
      endMin,
      depth,
      slots: slots.map(slot => [slot.startMin, slot.endMin]),
    })),
    totals: { ...minutes, framesPercent: rings.percent },
  }
}
