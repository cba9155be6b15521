import { useMemo } from 'react'
import { useClockOn, useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { toDateKey } from '../../lib/civilDate'
import { type HyperZelvoSession, hyperZelvoSessionsForDate } from '../../routines'
import { spanBox, type TimelineColumn } from '../column/timelineColumn'
import { sessionMinutes } from '../grid/sessionLayout'
import { DoneFocusSession } from './DoneFocusSession'
import { OpenFocusSession } from './OpenFocusSession'
import { useSessionMenu } from './useSessionMenu'

/** The focus sessions that the user's projects have on a date. */
export function useFocusSessions(date: string): HyperZelvoSession<Project>[] {
  const now = useClockOn(date)
  const { projects, isVisibleForUser } = useFeatureContext()
  const sessions = hyperZelvoSessionsForDate(projects.filter(isVisibleForUser), date, now, isVisibleForUser)
  // Within a day the clock changes nothing but which of them are missed.
  const missed = sessions.map(session => session.isOverdue).join()
  return useMemo(() => sessions, [projects, isVisibleForUser, date, toDateKey(now), missed])
}

interface FocusSessionsProps {
  column: TimelineColumn
  sessions: HyperZelvoSession<Project>[]
}

const lowestBlock = 24
const lowestPill = 18

/** In the left half of a column; tasks of the same time make room. */
export function FocusSessions({ column, sessions }: FocusSessionsProps) {
  const menuOf = useSessionMenu()
  return sessions.map(session => {
    const { startMin, endMin } = sessionMinutes(session)
    const box = spanBox(column, startMin, endMin)
    if (!box) return null
    const height = Math.max(session.isCompleted ? lowestPill : lowestBlock, box.height - 1)
    return (
      <div
        key={session.project.id}
        data-focus-session={session.project.id}
        className="pointer-events-auto absolute left-0.5 w-[calc(50%-0.25rem)]"
        style={{ top: box.top, height }}
        {...menuOf(session)}
      >
        {session.isCompleted ? (
          <DoneFocusSession session={session} />
        ) : (
          <OpenFocusSession session={session} height={height} hourHeight={column.hourHeight} />
        )}
      </div>
    )
  })
}
