import { timeToMinutes } from '../../lib/civilDate'
import { type InLane, type MinuteSpan, packLanes } from '../../lib/packLanes'
import {
  isImportedEvent,
  type RecurringTask,
  recurringOccurrence,
  seriesOn,
  type Task,
  type TaskId,
  tasksOn,
  type VisibilityTest,
} from '../../tasks'

// How the blocks of a day share the width of their column, and which of them overlap.

export interface LaneItem {
  id: TaskId
  title?: string
  startTime?: string | null
  duration?: number | null
  /** For how long its first line would be hidden by what begins then. */
  titleMinutes?: number
  imported?: boolean
  isTaskCalendar?: boolean
}

type LaneEntry = MinuteSpan & { id: string }

export function laneEntry({ id, startTime, duration }: LaneItem): LaneEntry {
  const startMin = timeToMinutes(startTime)
  return { id: String(id), startMin, endMin: startMin + (duration ?? 0) }
}

/** The minutes that have to stay free for the name. */
function firstLine(event: LaneItem): LaneEntry {
  const entry = laneEntry(event)
  return { ...entry, endMin: entry.startMin + (event.titleMinutes ?? 1) }
}

/** The events whose first lines meet these spans, and those whose first lines meet theirs. */
function eventsAt(spans: readonly MinuteSpan[], events: readonly LaneItem[]): LaneItem[] {
  const found = events.filter(event => spans.some(span => overlaps(firstLine(event), span)))
  if (found.length === 0) return found
  const others = events.filter(event => !found.includes(event))
  return [...found, ...eventsAt(found.map(firstLine), others)]
}

/** An invitation that several calendars hold. */
const isSameEvent = (a: LaneItem, b: LaneItem) =>
  a.title === b.title && a.startTime === b.startTime && a.duration === b.duration

const pack = (entries: LaneEntry[]) =>
  packLanes(entries.sort((a, b) => a.startMin - b.startMin || a.id.localeCompare(b.id)))

const packedLists = new WeakMap<readonly LaneItem[], Map<string, InLane<LaneEntry>>>()

/** Packs a column's list once, however many blocks ask for their place in it. */
function lanesOf(items: readonly LaneItem[]): Map<string, InLane<LaneEntry>> {
  const known = packedLists.get(items)
  if (known) return known
  const own = items.filter(item => !isImportedEvent(item)).map(laneEntry)
  const allEvents = items.filter(isImportedEvent)
  const firstOf = (event: LaneItem) => allEvents.find(other => isSameEvent(other, event)) ?? event
  const events = [...new Set(allEvents.map(firstOf))]
  const besideTasks = eventsAt(own, events)
  const spans = besideTasks.map(event => {
    const entry = laneEntry(event)
    const isCovered = own.some(task => task.startMin <= entry.startMin && entry.startMin < task.endMin)
    return isCovered ? entry : firstLine(event)
  })
  const amongEvents = events.filter(event => !besideTasks.includes(event)).map(firstLine)
  const lanes = new Map([...pack([...own, ...spans]), ...pack(amongEvents)].map(entry => [entry.id, entry]))
  for (const event of allEvents) {
    const lane = lanes.get(String(firstOf(event).id))
    if (lane) lanes.set(String(event.id), lane)
  }
  packedLists.set(items, lanes)
  return lanes
}

/**
 * Events of calendars take the whole width, unless something else would cover the line with their name. They then have a lane
 * for that line, and what begins later lies over the rest; one that begins during a task has its lane to the end. `items` are
 * the column's timed ones: the same list for all its blocks.
 */
export const laneOf = (item: LaneItem, items: readonly LaneItem[]): InLane<MinuteSpan> =>
  lanesOf(items).get(String(item.id)) ?? { ...laneEntry(item), lane: 0, laneCount: 1 }

/** The horizontal place of a block, as styles. */
export function calculateConflictPosition(item: LaneItem, items: readonly LaneItem[]) {
  const { lane, laneCount } = laneOf(item, items)
  if (laneCount === 1) return { left: 2, right: 2 }
  const share = 100 / laneCount
  return { left: `calc(${lane * share}% + 0.125rem)`, right: 'auto', width: `calc(${share}% - 0.25rem)` }
}

interface DayLists {
  tasks: Task[]
  recurringTasks: RecurringTask[]
}

/** What takes a lane on a date. */
function laneItemsOn(date: string, { tasks, recurringTasks }: DayLists): Task[] {
  const occurrences = seriesOn(date, recurringTasks).map(template => recurringOccurrence(template, date))
  const scheduled = tasksOn(date, tasks).filter(task => !isImportedEvent(task))
  return [...scheduled, ...occurrences].filter(task => !task.isAllDay)
}

const maxLanes = 3

/** Whether an item would need a fourth lane if it started then, beside what the user sees. */
export function wouldExceedMaxColumns(
  item: LaneItem,
  startTime: string,
  date: string,
  lists: DayLists,
  isVisibleForUser: VisibilityTest = () => true,
): boolean {
  const moved = laneEntry({ ...item, startTime })
  const others = laneItemsOn(date, lists)
    .filter(isVisibleForUser)
    .map(laneEntry)
    .filter(other => other.id !== moved.id)
  const entries = [...others, moved].sort(
    (a, b) => a.startMin - b.startMin || b.endMin - a.endMin || a.id.localeCompare(b.id),
  )
  return packLanes(entries).some(entry => entry.id === moved.id && entry.laneCount > maxLanes)
}

export const overlaps = (a: MinuteSpan, b: MinuteSpan) => a.startMin < b.endMin && b.startMin < a.endMin

const getConflictingTasks = <T extends LaneEntry>(entry: T, entries: T[]): T[] =>
  entries.filter(other => other.id !== entry.id && overlaps(entry, other))

/** Two items that overlap, and the minute at which the first of them starts. */
type OverlapPair = [TaskId, TaskId, number]

export function overlapPairsOn(date: string, lists: DayLists): OverlapPair[] {
  const entries = laneItemsOn(date, lists).map(item => ({ ...laneEntry(item), item }))
  return entries.flatMap((entry, index) =>
    getConflictingTasks(entry, entries.slice(index + 1)).map(
      (other): OverlapPair => [entry.item.id, other.item.id, Math.min(entry.startMin, other.startMin)],
    ),
  )
}
