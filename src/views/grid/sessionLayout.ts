import { timeToMinutes } from '../../lib/civilDate'
import type { MinuteSpan } from '../../lib/packLanes'
import { type HyperZelvoSession, sessionConfigOf, sessionSpan } from '../../routines'

const completedMinutes = 15
const defaultMinutes = 30

/** The minutes that a project's session takes up on the timelines; a finished one shrinks. */
export function sessionMinutes({ project, date, isCompleted }: HyperZelvoSession): MinuteSpan {
  const { start, duration } = sessionSpan(sessionConfigOf(project) ?? { enabled: false }, date)
  return { startMin: start, endMin: start + (isCompleted ? completedMinutes : duration) }
}

/** Whether a block has to make room for one of the day's sessions. */
export function overlapsFocusSession(
  { startTime, duration }: { startTime?: string | null; duration?: number },
  sessions: HyperZelvoSession[],
): boolean {
  if (!startTime) return false
  const start = timeToMinutes(startTime)
  const end = start + (duration || defaultMinutes)
  return sessions.map(sessionMinutes).some(({ startMin, endMin }) => start < endMin && end > startMin)
}
