import type { MinuteSpan } from '../../lib/packLanes'
import { type HyperZelvoSession, sessionConfigOf, sessionSpan } from '../../routines'
import type { TaskId } from '../../tasks'
import { type LaneItem, laneEntry, laneOf, overlaps } from './laneLayout'

const completedMinutes = 15

/** The minutes that a project's session takes up on the timelines; a finished one shrinks. */
export function sessionMinutes({ project, date, isCompleted }: HyperZelvoSession): MinuteSpan {
  const { start, duration } = sessionSpan(sessionConfigOf(project) ?? { enabled: false }, date)
  return { startMin: start, endMin: start + (isCompleted ? completedMinutes : duration) }
}

/**
 * The ids of the blocks that make room for one of the day's sessions. Those that share their lanes go with them: else they
 * would cover each other.
 */
export function idsBesideSessions(blocks: readonly LaneItem[], sessions: HyperZelvoSession[]): ReadonlySet<TaskId> {
  const taken = sessions.map(sessionMinutes)
  const beside = new Set(blocks.filter(block => taken.some(span => overlaps(laneEntry(block), span))))
  const inLanes = blocks.filter(block => laneOf(block, blocks).laneCount > 1)
  for (const block of beside) {
    if (!inLanes.includes(block)) continue
    for (const other of inLanes) if (overlaps(laneOf(block, blocks), laneOf(other, blocks))) beside.add(other)
  }
  return new Set([...beside].map(({ id }) => id))
}
