import { clipBlockToColumn, type HourSpan } from '../grid/timeGeometry'
import type { TimelineColumn } from './timelineColumn'

export interface FittedColumnInput extends HourSpan, Pick<TimelineColumn, 'date' | 'nowMinute' | 'zoom'> {
  hourHeight: number
}

export interface FittedColumn extends TimelineColumn {
  hourHeight: number
}

/** A column whose hours all have one height, as they fill the view. */
export function fittedColumn({
  date,
  startHour,
  endHour,
  hourHeight,
  nowMinute,
  zoom,
}: FittedColumnInput): FittedColumn {
  const [startMinute, endMinute] = [startHour * 60, endHour * 60]
  const topOf = (minute: number) => ((minute - startMinute) * hourHeight) / 60
  return {
    date,
    startMinute,
    endMinute,
    nowMinute,
    zoom,
    hourHeight,
    topOf,
    boxOf({ startTime, duration }) {
      // What has no length belongs to the column in which it starts.
      const box = clipBlockToColumn({ startTime, duration: duration || 1 }, { startHour, endHour }, hourHeight, zoom)
      // However short, it ends within the column.
      return box && { ...box, top: Math.min(box.top, topOf(endMinute) - box.height) }
    },
  }
}
