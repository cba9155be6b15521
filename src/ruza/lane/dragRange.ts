import type { Interval } from '../../lib/busyTime'
import { addDays, snapToQuarter } from '../../lib/civilDate'
import { intervalFromPoint, timedPatch } from '../doTimes'
import type { DoPatch, RuzaRecord } from '../records'
import type { PointDo } from './estimate'
import type { LaneDo } from './useRuzaDay'

// What the drag of a Do shows on the way, and what it writes.

export interface DoDrag {
  /** `pointer`: the quarter hour under it; `distance`: the minutes since the press. Null where nothing would change. */
  toRange(pointer: number, distance: number): Interval | null
  toPatch(range: Interval): DoPatch | null
}

/** Of the whole day: unlike a task, a Do can end at midnight. */
export const snapToQuarterHour = (minute: number) => Math.max(0, Math.min(snapToQuarter(minute), 1440))

/** Also when it ends at midnight. */
export const isOfOneDay = ({ timing, date, endDate, endTime }: RuzaRecord) =>
  timing === 'timed' && (endDate === date || (endTime === '00:00' && endDate === addDays(date, 1)))

/** An estimate is moved as a whole. */
function moveEstimate({ date, startMinute, endMinute }: PointDo): DoDrag {
  const length = endMinute - startMinute
  return {
    toRange(_pointer, distance) {
      const start = Math.min(snapToQuarterHour(startMinute + distance), 1440 - length)
      return start === startMinute ? null : { start, end: start + length }
    },
    toPatch: ({ start, end }) => timedPatch(date, start, end),
  }
}

/** A point is drawn out to the time that it took, up or down. */
const drawOutPoint = (item: PointDo): DoDrag => ({
  toRange: pointer =>
    pointer === item.startMinute
      ? null
      : { start: Math.min(item.startMinute, pointer), end: Math.max(item.startMinute, pointer) },
  toPatch: ({ start, end }) => intervalFromPoint(item, start === item.startMinute ? end : start),
})

export const dragOfPoint = (item: PointDo) => (item.estimate ? moveEstimate(item) : drawOutPoint(item))

/** The end is pulled to where it was. */
export function dragOfEnd(item: LaneDo): DoDrag {
  const { startMinute, endMinute, record } = item
  return {
    toRange: pointer =>
      pointer > startMinute && !(item.estimate && pointer === endMinute) ? { start: startMinute, end: pointer } : null,
    toPatch({ start, end }) {
      if (item.estimate) return timedPatch(item.date, start, end)
      const { endDate, endTime } = timedPatch(record.date, start, end)
      return end === endMinute ? null : { endDate, endTime }
    },
  }
}
