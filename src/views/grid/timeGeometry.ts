import { minutesToTime, quarterHour, snapToQuarter, timeToMinutes } from '../../lib/civilDate'

// Minutes of a day as pixels of a view, and back.

/** What starts later would be hard to see, and to the next day it does not belong. */
export const latestStart = 1440 - quarterHour

/** The nearest quarter hour at which something can start. */
export const nearestStart = (minute: number, latest = latestStart) =>
  Math.max(0, Math.min(snapToQuarter(minute), latest, latestStart))

/** The quarter hours that a pulled edge or a carried block has moved by. */
export const quarterSteps = (distance: number, hourHeight: number) => snapToQuarter((distance / hourHeight) * 60)

interface Timed {
  startTime?: string | null
  duration?: number | null
}

// Views with hour rows that are measured

/** The tops of the rows from 00:00 on, and the bottom of the last, in pixels from the top of the grid. */
export interface HourRows {
  tops: number[]
  bottom: number
}

export const noHourRows: HourRows = { tops: [], bottom: 0 }

/** An hour and the line under it, as long as nothing else is measured. */
const plainHourHeight = 161

const heightOfRow = ({ tops, bottom }: HourRows, row: number) => {
  const top = tops[row]
  return top === undefined ? plainHourHeight : (tops[row + 1] ?? bottom) - top
}

export const hourHeightOf = (rows: HourRows) => heightOfRow(rows, 1)

export function minutesToPosition(rows: HourRows, minute: number): number {
  const hour = Math.floor(minute / 60)
  const rest = minute - hour * 60
  const top = rows.tops[hour]
  if (top !== undefined) return top + (rest * heightOfRow(rows, hour)) / 60
  // Past the last row the grid goes on in hours as high as that one.
  const count = rows.tops.length
  const height = heightOfRow(rows, count - 1)
  return rows.bottom + (hour - count) * height + (rest * (height - 1)) / 60
}

export function positionToMinutes(rows: HourRows, y: number): number {
  const below = rows.tops.findIndex(top => top > y)
  const row = Math.max(0, (below < 0 ? rows.tops.length : below) - 1)
  const height = heightOfRow(rows, row)
  if (rows.tops.length === 0) return (y / height) * 60
  return row * 60 + (Math.min(Math.max(0, y - (rows.tops[row] ?? 0)), height) / height) * 60
}

/** Where a block stands. A pixel is left free below it. */
export function blockBox(rows: HourRows, { startTime, duration }: Timed): { top: number; height: number } {
  const start = timeToMinutes(startTime)
  const top = Math.round(minutesToPosition(rows, start))
  return { top, height: Math.round(minutesToPosition(rows, start + (duration ?? 0))) - top - 1 }
}

// Columns that show a part of the day in hours of one height

export interface HourSpan {
  startHour: number
  endHour: number
}

const lowestBlock = 27

/** The part of a block that a column shows; null when it shows none of it. */
export function clipBlockToColumn(item: Timed, { startHour, endHour }: HourSpan, hourHeight: number, zoom = 1) {
  const [from, to] = [startHour * 60, endHour * 60]
  const start = timeToMinutes(item.startTime)
  const end = start + (item.duration ?? 0)
  if (end <= from || start >= to) return null
  const shownStart = Math.max(start, from)
  return {
    top: ((shownStart - from) * hourHeight) / 60,
    height: Math.max(lowestBlock * zoom, ((Math.min(end, to) - shownStart) * hourHeight) / 60),
    clippedTop: start < from,
    clippedBottom: end > to,
  }
}

interface PointerTimeOptions extends HourSpan {
  hourHeight: number
  /** What is dragged ends within the column, if it can. */
  taskDuration?: number | null
}

/** The quarter hour under the pointer. */
export function columnPointerTime(
  { clientY }: { clientY: number },
  column: Element,
  { startHour, endHour, hourHeight, taskDuration }: PointerTimeOptions,
): string {
  const minute = startHour * 60 + ((clientY - column.getBoundingClientRect().top) / hourHeight) * 60
  return minutesToTime(Math.max(startHour * 60, nearestStart(minute, endHour * 60 - (taskDuration ?? 0))))
}
