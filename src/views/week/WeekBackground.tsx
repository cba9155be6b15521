import { useAppContext, useFeatureContext } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'
import { type HyperZelvoSession, sessionItem } from '../../routines'
import { shortestOnTop } from '../column/FrameBands'
import { spanBox, type TimelineColumn } from '../column/timelineColumn'
import { SessionIcon } from '../focusSessions/SessionIcon'
import { frameTones } from '../grid/frameTones'
import { sessionMinutes } from '../grid/sessionLayout'

const lowestFrame = 4
const lowestSession = 18

/** Time frames as plain bands. */
export function WeekFrames({ column }: { column: TimelineColumn }) {
  const { darkMode, getFrameInstancesForDate } = useAppContext()
  const { openFrameMenu } = useFeatureContext()
  return shortestOnTop(getFrameInstancesForDate(column.date)).map(frame => {
    const box = spanBox(column, timeToMinutes(frame.start), timeToMinutes(frame.end))
    const { fill, edge } = frameTones(frame.color, darkMode)
    return (
      box && (
        // biome-ignore lint/a11y/noStaticElementInteractions: keys have the list of frames
        <div
          key={frame.frameId}
          title={frame.label}
          onContextMenu={event => openFrameMenu(event, frame)}
          className="pointer-events-auto absolute inset-x-0 border-l-3"
          style={{ top: box.top, height: Math.max(lowestFrame, box.height), backgroundColor: fill, borderColor: edge }}
        />
      )
    )
  })
}

/** Focus sessions of projects, along the left edge. */
export function WeekFocusSessions({ column, sessions }: { column: TimelineColumn; sessions: HyperZelvoSession[] }) {
  return sessions.map(session => {
    const { startMin, endMin } = sessionMinutes(session)
    const box = spanBox(column, startMin, endMin)
    const { title, colorHex } = sessionItem(session)
    return (
      box && (
        <div
          key={session.project.id}
          title={title}
          className="pointer-events-auto absolute left-px flex w-[calc(25%-2px)] justify-center rounded-[3px] border-l-3 pt-0.5"
          style={{
            top: box.top,
            height: Math.max(lowestSession, box.height),
            borderColor: colorHex,
            backgroundColor: `color-mix(in srgb, ${colorHex} 9%, transparent)`,
          }}
        >
          <SessionIcon session={session} size={12} />
        </div>
      )
    )
  })
}
