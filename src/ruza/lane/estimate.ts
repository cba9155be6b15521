import { clockMinutes } from '../../lib/civilDate'
import type { UntimedDoItem } from '../dayModel'

/** An untimed Do. As an estimate it reaches from a guessed start to the minute at which it was recorded. */
export type PointDo = UntimedDoItem & { estimate?: true }

/** How many times as long as planned an estimate may be. */
const longestReach = 3

/** Guesses from its plan when an untimed Do began. It never reaches back over another session of its task. */
export function estimatePointDo(item: UntimedDoItem): PointDo {
  const { record, date, startMinute: marker, attempts } = item
  const plan = record.planSnapshot
  if (!plan || !(plan.duration > 0)) return item
  const planned = plan.date === date ? clockMinutes(plan.startTime) : null
  const isNear = planned !== null && planned < marker && marker - planned <= longestReach * plan.duration
  const start = isNear ? planned : Math.max(0, marker - plan.duration)
  const earlierEnds = attempts
    .filter(({ id, timing, endDate }) => id !== record.id && timing === 'timed' && endDate === date)
    .map(({ endTime }) => clockMinutes(endTime ?? '') ?? 0)
    .filter(end => end > start && end <= marker)
  const startMinute = Math.max(start, ...earlierEnds)
  return marker - startMinute < 1 ? item : { ...item, estimate: true, startMinute }
}
