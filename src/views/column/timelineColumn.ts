// One day, or a part of it, as a column of any timeline. Each view places minutes in its own way and hands that to what
// all of them draw: frames, blocks, routines, markers and lines.

interface Timed {
  startTime?: string | null
  duration?: number | null
}

export interface BlockBox {
  top: number
  height: number
  /** The block goes on in another column. */
  clippedTop?: boolean
  clippedBottom?: boolean
}

export interface TimelineColumn {
  date: string
  /** The minutes of the day that it shows, the last not included. */
  startMinute: number
  endMinute: number
  /** The present minute, in today's column. */
  nowMinute: number | null
  zoom: number
  /** How high an hour is, in views without measured hour rows. */
  hourHeight?: number
  /** Pixels from the top of the column. */
  topOf(minute: number): number
  /** What the line of a drop says, where the time alone leaves the day open. */
  dropLabel?(time: string): string
  /** The place of a block; null when the column shows none of it. */
  boxOf(item: Timed): BlockBox | null
}

export const shows = ({ startMinute, endMinute }: TimelineColumn, minute: number) =>
  minute >= startMinute && minute < endMinute

/** The place of a stretch of time, however short; null when the column shows none of it. */
export function spanBox(column: TimelineColumn, start: number, end: number) {
  const top = Math.round(column.topOf(Math.max(start, column.startMinute)))
  const height = Math.round(column.topOf(Math.min(end, column.endMinute))) - top
  return end > column.startMinute && start < column.endMinute && height > 0 ? { top, height } : null
}
