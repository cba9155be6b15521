import { toMinutesLoose } from '../../lib/civilDate'
import { packLanes } from '../../lib/packLanes'
import { isImportedEvent, type TaskId } from '../../tasks'

// A day as a small picture: a timeline from 07:00 to 21:00 with a band for each timed item, and marks for the rest.

const windowStart = 7 * 60
const windowEnd = 21 * 60
const minBandHeight = 4
const maxLanes = 3
const laneGap = 1
const bandGap = 1
/** Narrower cells have no column for the marks; these stand beside the date. */
const gutterMinWidth = 96

/** In the order in which the marks of a day stand. */
export const monthItemKinds = ['deadline', 'event', 'task', 'routine'] as const
export type MonthItemKind = (typeof monthItemKinds)[number]

/** Tasks, events and occurrences, and the day's routines and deadlines with their `kind`. */
export interface MonthItem {
  id: TaskId
  kind?: MonthItemKind
  date?: string | null
  startTime?: string | null
  duration?: number | null
  isAllDay?: boolean
  completed?: boolean
  color?: string
  nativeCalendarColor?: string
  imported?: boolean
  isTaskCalendar?: boolean
}

export const monthItemKind = (item: MonthItem): MonthItemKind => item.kind ?? (isImportedEvent(item) ? 'event' : 'task')

// Sizes

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))
const share = (base: number, ratio: number, min: number, max: number) => clamp(Math.round(base * ratio), min, max)

export interface MonthCellMetrics {
  headerHeight: number
  dateSize: number
  dateFont: number
  inset: number
  gutterWidth: number
  markerSize: number
  markerGap: number
  pointSize: number
  radius: number
  capWidth: number
  timelineTop: number
  timelineHeight: number
  timelineLeft: number
  timelineWidth: number
}

export function computeMonthCellMetrics(width: number, height: number): MonthCellMetrics {
  const headerHeight = share(height, 0.14, 18, 26)
  const inset = share(width, 0.045, 3, 8)
  const padY = share(height, 0.02, 2, 5)
  const gutterWidth = width >= gutterMinWidth ? share(width, 0.13, 12, 26) : 0
  const markerSize = gutterWidth ? share(gutterWidth, 0.55, 6, 13) : share(headerHeight, 0.4, 6, 10)
  return {
    headerHeight,
    dateSize: headerHeight - 2,
    dateFont: share(headerHeight, 0.6, 11, 15),
    inset,
    gutterWidth,
    markerSize,
    markerGap: Math.max(2, Math.round(markerSize / 3)),
    pointSize: share(width, 0.03, 3, 5),
    radius: clamp(width * 0.015, 2, 3.5),
    capWidth: clamp(width * 0.018, 2, 3.5),
    timelineTop: headerHeight + padY,
    timelineHeight: Math.max(0, height - headerHeight - 2 * padY),
    timelineLeft: inset,
    timelineWidth: Math.max(0, width - gutterWidth - 2 * inset),
  }
}

// Places

interface Box {
  x: number
  y: number
  width: number
  height: number
}

interface MonthBand<Item> extends Box {
  item: Item
}

interface MonthCellLayout<Item> {
  bands: MonthBand<Item>[]
  /** Timed items without a duration. */
  points: { item: Item; y: number }[]
  allDay: Item[]
  /** Timed items that found no lane. */
  hidden: Item[]
  /** Some bands don't stand where their time is, or lie on others. */
  crowded: boolean
}

/** The height of a time in a timeline; what lies outside its hours stands at its edge. */
export const yOfMinute = (minute: number, height: number) =>
  clamp((minute - windowStart) / (windowEnd - windowStart), 0, 1) * height

export function layoutMonthCell<Item extends MonthItem>(
  items: Item[],
  date: string,
  width: number,
  height: number,
): MonthCellLayout<Item> {
  const ofDay = items.filter(item => !item.date || item.date === date)
  const startOf = (item: Item) => (item.isAllDay ? null : toMinutesLoose(item.startTime))
  const timed = ofDay.flatMap(item => {
    const startMin = startOf(item)
    return startMin === null ? [] : { item, startMin, endMin: startMin + Math.max(0, Number(item.duration) || 0) }
  })
  const blocks = timed
    .filter(({ startMin, endMin }) => endMin > startMin)
    .sort(
      (a, b) => a.startMin - b.startMin || b.endMin - a.endMin || String(a.item.id).localeCompare(String(b.item.id)),
    )
  const packed = packLanes(blocks)
  const bands = packed
    .filter(({ lane }) => lane < maxLanes)
    .map(({ item, startMin, endMin, lane, laneCount }) => {
      const lanes = Math.min(laneCount, maxLanes)
      const laneWidth = Math.max(0, (width - laneGap * (lanes - 1)) / lanes)
      const top = yOfMinute(startMin, height)
      const bandHeight = Math.min(height, Math.max(minBandHeight, yOfMinute(endMin, height) - top))
      return {
        item,
        x: lane * (laneWidth + laneGap),
        y: Math.min(top, height - bandHeight),
        width: laneWidth,
        height: bandHeight,
      }
    })
  return {
    bands,
    points: timed
      .filter(({ startMin, endMin }) => endMin === startMin)
      .map(({ item, startMin }) => ({ item, y: yOfMinute(startMin, height) })),
    allDay: ofDay.filter(item => startOf(item) === null),
    hidden: packed.filter(({ lane }) => lane >= maxLanes).map(({ item }) => item),
    crowded: resolveBandCollisions(bands, height),
  }
}

/** Moves and shrinks the bands in place until none lies on another; true when there is no room for that. */
function resolveBandCollisions(bands: Box[], height: number): boolean {
  const inOrder = bands.toSorted((a, b) => a.y - b.y || a.x - b.x)
  const inColumn = (band: Box, others: Box[]) =>
    others.filter(other => band.x < other.x + other.width && other.x < band.x + band.width)

  for (const [index, band] of inOrder.entries()) {
    const above = inColumn(band, inOrder.slice(0, index))
    const floor = Math.max(0, ...above.map(other => other.y + other.height + bandGap))
    if (band.y >= floor) continue
    band.height = Math.max(minBandHeight, band.y + band.height - floor)
    band.y = floor
  }
  for (const [index, band] of [...inOrder.entries()].reverse()) {
    const below = inColumn(band, inOrder.slice(index + 1))
    const ceiling = Math.min(height, ...below.map(other => other.y - bandGap))
    if (band.y + band.height <= ceiling) continue
    band.height = Math.max(minBandHeight, ceiling - band.y)
    band.y = ceiling - band.height
  }
  let crowded = false
  for (const [index, band] of inOrder.entries()) {
    const y = Math.max(0, Math.min(band.y, height - band.height))
    if (y !== band.y) crowded = true
    band.y = y
    if (inColumn(band, inOrder.slice(0, index)).some(other => band.y < other.y + other.height + bandGap)) crowded = true
  }
  return crowded
}
