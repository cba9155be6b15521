/*
 * Draws what lies behind the tasks of a week's day: time frames across the whole width and focus
 * sessions in the left quarter. Both turn their times into minutes and let the column convert
 * these into a box, and both skip an item that gets no box. Each piece takes pointer events for
 * itself, because the layer around it in the day column lets them through.
 */
import { Zap } from 'lucide-react'
import { useAppContext, useClockOn, useFeatureContext } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'
import { type HyperZelvoSession, isHyperZelvoSessionReachable, sessionConfigOf, sessionItem } from '../../routines'
import { shortestOnTop } from '../column/FrameBands'
import { spanBox, type TimelineColumn } from '../column/timelineColumn'
import { SessionIcon } from '../focusSessions/SessionIcon'
import { useSessionMenu } from '../focusSessions/useSessionMenu'
import { frameTones } from '../grid/frameTones'
import { sessionMinutes } from '../grid/sessionLayout'

/**
 * Least heights in pixels. The top stays where the time puts it, so a short item grows downwards:
 * a session box of 10 pixels is drawn 18 high, which holds its icon of 12.
 */
const lowestFrame = 4
const lowestSession = 18

/** Time frames as plain bands. */
export function WeekFrames({ column }: { column: TimelineColumn }) {
  const { darkMode, getFrameInstancesForDate } = useAppContext()
  const { openFrameMenu } = useFeatureContext()
  // The order of the list is the order of painting, as the bands have no z-index: a later band
  // covers an earlier one where they overlap.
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
  const menuOf = useSessionMenu()
  const now = useClockOn(column.date)
  return sessions.map(session => {
    const { startMin, endMin } = sessionMinutes(session)
    const box = spanBox(column, startMin, endMin)
    const { title, colorHex } = sessionItem(session)
    const config = sessionConfigOf(session.project)
    // A session without a config cannot be started, and the config has to be checked before it is
    // handed on. The bolt is shown only for an uncompleted session that can be reached at the
    // present time.
    const canStart = !session.isCompleted && config && isHyperZelvoSessionReachable(session, config, now)
    return (
      box && (
        <div
          key={session.project.id}
          title={title}
          {...menuOf(session)}
          className="pointer-events-auto absolute left-px flex w-[calc(25%-2px)] flex-col items-center gap-0.5 rounded-[3px] border-l-3 pt-0.5"
          style={{
            top: box.top,
            height: Math.max(lowestSession, box.height),
            borderColor: colorHex,
            backgroundColor: `color-mix(in srgb, ${colorHex} 9%, transparent)`,
          }}
        >
          <SessionIcon session={session} size={12} />
          {canStart && <Zap size={12} color={colorHex} className="shrink-0 motion-safe:animate-pulse" />}
        </div>
      )
    )
  })
}
