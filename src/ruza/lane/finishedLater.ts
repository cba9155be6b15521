import type { DoItem } from '../dayModel'
import { untimedDoPoint } from '../doTimes'
import type { RuzaRecord } from '../records'

/** When a Do ended, as a text that sorts by time. */
function endStamp(record: RuzaRecord): string {
  const point = untimedDoPoint(record)
  return point ? `${point.date} ${point.time}` : `${record.endDate} ${record.endTime}`
}

/** Whether the task was completed by another Do afterwards. */
export const isFinishedLater = ({ record, attempts }: DoItem) =>
  record.progress !== 'completed' &&
  attempts.some(
    other => other.id !== record.id && other.progress === 'completed' && endStamp(other) >= endStamp(record),
  )
