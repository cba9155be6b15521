import { timeToMinutes } from '../../lib/civilDate'
import type { HyperZelvoSession } from '../../routines'
import type { Task } from '../../tasks'
import type { FittedColumn } from '../column/fittedColumn'
import { withTitleRoom } from '../column/withTitleRoom'
import { laneOf } from '../grid/laneLayout'
import { idsBesideSessions } from '../grid/sessionLayout'
import { clipBlockToColumn } from '../grid/timeGeometry'

// In pixels, without zoom.
export const titleSize = 11
const titleHeight = 14
const lowestBlock = 2 * titleSize
/** What margins and padding take of a lane. */
const besideTitle = 12

/** Whether a block that is taller than its time reaches over a minute after it. */
export const isOverlaid = (minute: number, items: Task[], { hourHeight, zoom }: FittedColumn) =>
  items.some(({ startTime, duration = 0 }) => {
    const start = timeToMinutes(startTime)
    return minute >= start + duration && minute < start + (60 * lowestBlock * zoom) / hourHeight
  })

/** Where each of a column's items stands, in percent of the column; null when it shows nothing of one. */
export function weekBlockPlacer(items: Task[], sessions: HyperZelvoSession[], column: FittedColumn, width: number) {
  const { startMinute, endMinute, hourHeight, zoom, topOf } = column
  const hours = { startHour: startMinute / 60, endHour: endMinute / 60 }
  const laneItems = withTitleRoom(items, hourHeight, titleHeight * zoom)
  const besideIds = idsBesideSessions(laneItems, sessions)
  // However short, a block ends within the column.
  const lastTop = 100 * (1 - (lowestBlock * zoom) / topOf(endMinute))

  return (task: Task) => {
    const timed = { startTime: task.startTime, duration: task.duration || 1 }
    const box = clipBlockToColumn(timed, hours, 100 / (hours.endHour - hours.startHour), 0)
    if (!box) return null
    const { lane, laneCount } = laneOf(task, laneItems)
    // Beside a focus session, three quarters of the width are left.
    const share = (besideIds.has(task.id) ? 75 : 100) / laneCount
    return {
      top: Math.min(box.top, lastTop),
      height: box.height,
      left: 100 - (laneCount - lane) * share,
      right: (laneCount - lane - 1) * share,
      isSliver: (width * share) / 100 < besideTitle + titleSize * zoom,
    }
  }
}
