import type { FrameInstance, FreeSlot } from '../../lib/busyTime'
import { minuteOfDay, minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { usualMinutes } from '../../lib/usualMinutes'
import { isImportedEvent, type Task } from '../../tasks'
import type { AgendaItem, NowMarker } from '../../views'

// Today's agenda as it is drawn: what has no time, then the timed items in the time frames of the day, and the present
// moment between them.

interface TimedItem {
  startTime?: string | null
  duration?: number | null
}

const startOf = (item: TimedItem) => timeToMinutes(item.startTime)
const endOf = (item: TimedItem) => startOf(item) + (item.duration ?? 0)

/** When an item ends, by the clock: a late one after midnight. */
export const endTimeOf = (item: TimedItem) => minutesToTime(endOf(item) % 1440)

// Time frames

export type AgendaSection<Item extends TimedItem> =
  { type: 'frame'; frame: FrameInstance; tasks: Item[]; totalAvail: number } | { type: 'unframed'; tasks: Item[] }

interface FrameOptions {
  /** In the order of the settings: where frames overlap, the first takes the item. */
  frames: FrameInstance[]
  computeAvailableSlots(frame: FrameInstance): Pick<FreeSlot, 'minutes'>[]
  /** For items that say nothing of their length. */
  assumedMinutes?: number
}

/** The frames of a day that still say something, among the items that fit into none of them. */
export function groupByFrames<Item extends TimedItem>(
  items: Item[],
  { frames, computeAvailableSlots, assumedMinutes = 0 }: FrameOptions,
): AgendaSection<Item>[] {
  const frameOf = new Map<Item, FrameInstance>()
  for (const item of items) {
    const end = startOf(item) + (item.duration || assumedMinutes)
    const holds = (frame: FrameInstance) =>
      timeToMinutes(frame.start) <= startOf(item) && end <= timeToMinutes(frame.end)
    const frame = item.startTime ? frames.find(holds) : undefined
    if (frame) frameOf.set(item, frame)
  }

  const sections: AgendaSection<Item>[] = []
  const placed = new Set<Item>()
  function place(section: AgendaSection<Item>) {
    sections.push(section)
    for (const item of section.tasks) placed.add(item)
  }
  for (const frame of frames.toSorted((a, b) => timeToMinutes(a.start) - timeToMinutes(b.start))) {
    const firstWaiting = items.findIndex(item => !placed.has(item))
    const waiting = firstWaiting < 0 ? [] : items.slice(firstWaiting)
    const stop = waiting.findIndex(item => frameOf.has(item) || startOf(item) >= timeToMinutes(frame.start))
    const before = stop < 0 ? waiting : waiting.slice(0, stop)
    if (before.length > 0) place({ type: 'unframed', tasks: before })

    const tasks = items.filter(item => frameOf.get(item) === frame)
    const totalAvail = computeAvailableSlots(frame).reduce((sum, { minutes }) => sum + minutes, 0)
    if (totalAvail > 0 || tasks.length > 0) place({ type: 'frame', frame, tasks, totalAvail })
  }
  const rest = items.filter(item => !placed.has(item))
  if (rest.length > 0) place({ type: 'unframed', tasks: rest })
  return sections
}

// The present moment

interface NowPlacement {
  sectionIndex: number
  /** Otherwise it lies before the section. */
  inSection: boolean
  /** Within the section, the item that the present moment follows; -1 for its top. */
  afterTaskIdx: number
}

const spanOf = (section: AgendaSection<TimedItem>) =>
  section.type === 'frame'
    ? { start: timeToMinutes(section.frame.start), end: timeToMinutes(section.frame.end) }
    : { start: Math.min(...section.tasks.map(startOf)), end: Math.max(...section.tasks.map(endOf)) }

/** Null when every section is over. */
export function findNowPlacement(sections: AgendaSection<TimedItem>[], minute: number): NowPlacement | null {
  const spans = sections.map(spanOf)
  const present = spans.findIndex(({ start, end }) => start <= minute && minute < end)
  const sectionIndex = present < 0 ? spans.findIndex(({ start }) => start > minute) : present
  const section = sections[sectionIndex]
  if (!section) return null
  const inSection = present >= 0
  return { sectionIndex, inSection, afterTaskIdx: section.tasks.findLastIndex(item => endOf(item) <= minute) }
}

// The whole agenda

interface AgendaInput extends Pick<FrameOptions, 'computeAvailableSlots'> {
  todayAgenda: AgendaItem[]
  /** The items that the filters leave, in the same order. */
  shown: AgendaItem[]
  agendaNowMarker: NowMarker
  /** Today's. */
  frames: FrameInstance[]
  now: Date
}

interface ArrangedAgenda {
  /** Deadlines and all-day items. */
  untimed: AgendaItem[]
  sections: AgendaSection<AgendaItem>[]
  /** Where free time is told of; null while an item runs, and at the end of the day. */
  nowPlacement: NowPlacement | null
  /** Nothing is left: a closing message follows. */
  isDayOver: boolean
}

export function arrangeAgenda(input: AgendaInput): ArrangedAgenda {
  const { todayAgenda, shown, agendaNowMarker, frames, computeAvailableSlots, now } = input
  const minute = minuteOfDay(now)
  const sections = groupByFrames(
    shown.filter(item => item._agendaType === 'scheduled'),
    {
      frames: frames.filter(frame => timeToMinutes(frame.end) > minute),
      computeAvailableSlots,
      assumedMinutes: usualMinutes,
    },
  )
  const { insideTask, insertAfterIndex } = agendaNowMarker
  const nowPlacement = insideTask ? null : findNowPlacement(sections, minute)
  const isAfterAll = sections.length > 0 ? !nowPlacement : insertAfterIndex >= todayAgenda.length - 1
  return {
    untimed: shown.filter(item => item._agendaType !== 'scheduled'),
    sections,
    nowPlacement,
    isDayOver: shown.length > 0 && !insideTask && isAfterAll,
  }
}

/** Whether nothing of today or before is left to do. `overdue`: tasks and sessions. */
export const isAllDone = (todayAgenda: AgendaItem[], overdue: object[]) =>
  overdue.length === 0 && todayAgenda.every(item => item.completed || isImportedEvent(item))

const closingMessages = [
  { from: 22, key: 'zelvo.restForTomorrow', color: 'blue' },
  { from: 19, key: 'zelvo.enjoyEvening', color: 'green' },
] as const

export const closingMessage = (now: Date) =>
  closingMessages.find(({ from }) => now.getHours() >= from) ??
  ({ key: 'zelvo.relaxOrMoreTasks', color: 'yellow' } as const)

// One row

export type AgendaRowState = 'ahead' | 'now' | 'inProgress' | 'overdue' | null

/** Untimed items have no state, nor have done ones that have begun. */
export function agendaRowState(item: AgendaItem, now: Date): AgendaRowState {
  const minute = minuteOfDay(now)
  if (item._agendaType !== 'scheduled') return null
  if (startOf(item) >= minute) return startOf(item) > minute ? 'ahead' : 'now'
  if (item.completed) return null
  return minute < endOf(item) ? 'inProgress' : 'overdue'
}

/** What comes from a calendar would come back with the next refresh, and a series stays what it is. */
export const canMoveToInbox = (item: Task) => !item.imported && !item.isRecurring

export function agendaRowActions(item: AgendaItem, state: AgendaRowState) {
  const isAllDay = item._agendaType === 'allday' && !isImportedEvent(item)
  const complete = !item.completed && (state === 'overdue' || isAllDay)
  return { complete, toInbox: complete && canMoveToInbox(item) }
}
