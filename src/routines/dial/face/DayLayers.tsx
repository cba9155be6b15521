import { memo } from 'react'
import type { MinuteSpan } from '../../../lib/packLanes'
import { plainTitle } from '../../../lib/titleText'
import { endOnClock } from '../dialBlocks'
import { dialArcPath, dialPoint, dialRingPath, frameOutline, insetSpan, routineLane, taskLane } from '../dialGeometry'
import type { BlockItem, FrameItem, RoutineItem } from '../dialItems'
import { DialArc } from './DialArc'
import { dialColors, frameTone, taskTone } from './dialColors'

interface SleepLayerProps {
  spans: MinuteSpan[]
  endedAt: number
}

export const SleepLayer = memo(function SleepLayer({ spans, endedAt }: SleepLayerProps) {
  return spans.map(span => {
    const share = 0.6 * (span.endMin <= endedAt ? 0.6 : 1)
    return (
      <DialArc
        key={span.startMin}
        span={insetSpan(span, span.startMin > 0, span.endMin < 1440)}
        duration={span.endMin - span.startMin}
        radii={taskLane({ lane: 0, laneCount: 1 })}
        color={dialColors.sleep}
        fillShare={share}
        edgeShare={share}
      />
    )
  })
})

interface TaskArcProps {
  block: BlockItem
  /** Open tasks of today keep their edge: they still can be done. */
  look: 'open' | 'missed' | 'over' | 'done'
  isSelected: boolean
}

const shares = { open: [1, 1], missed: [0.35, 1], over: [0.6, 0.6], done: [0.6, 0.25] } as const

/** Drawn again only when it ends, or when something of it has changed. */
export const TaskArc = memo(function TaskArc({ block, look, isSelected }: TaskArcProps) {
  const [fillShare, edgeShare] = shares[look]
  return (
    <DialArc
      span={insetSpan(block, !block.startedPrevDay, !block.endsNextDay)}
      duration={block.endMin - block.startMin}
      radii={taskLane(block)}
      color={taskTone(block.colorHex)}
      fillShare={fillShare}
      edgeShare={edgeShare}
      isSelected={isSelected}
    />
  )
})

/** `endedAt`: what ended by then is over; `isToday` tells a task that was missed from one of another day. */
export function lookOf(block: BlockItem, endedAt: number, isToday: boolean): TaskArcProps['look'] {
  if (block.completed) return 'done'
  const hasEnded = block.endMin <= endedAt && !(isToday && block.endsNextDay)
  if (!hasEnded) return 'open'
  return isToday && block.completable && !block.startedPrevDay ? 'missed' : 'over'
}

export const FocusBand = memo(function FocusBand({ spans, date }: { spans: MinuteSpan[]; date: string }) {
  return (
    <g fill={dialColors.focus} fillOpacity={0.42}>
      {spans.map(span => (
        <path key={span.startMin} d={dialRingPath(307, 315, span.startMin, endOnClock(span, date))} />
      ))}
    </g>
  )
})

interface FrameOutlineProps {
  frame: FrameItem
  dialPx: number
  isSelected: boolean
}

export const FrameOutline = memo(function FrameOutline({ frame, dialPx, isSelected }: FrameOutlineProps) {
  const { width, inner, outer } = frameOutline(frame.depth, dialPx)
  return (
    <path
      d={dialRingPath(inner, outer, frame.startMin, frame.endMin)}
      fill="none"
      stroke={frameTone(frame.colorHex)}
      strokeWidth={width}
      strokeOpacity={isSelected ? 0.95 : 0.45}
      strokeLinejoin="round"
    />
  )
})

interface RoutineArcProps {
  bar: RoutineItem
  isSelected: boolean
}

export const RoutineArc = memo(function RoutineArc({ bar, isSelected }: RoutineArcProps) {
  const [inner, outer] = routineLane(bar)
  return (
    <path
      d={dialArcPath((inner + outer) / 2, bar.startMin, bar.endMin)}
      fill="none"
      stroke={dialColors.routines}
      strokeWidth={Math.min(14, outer - inner)}
      strokeOpacity={isSelected ? 0.95 : bar.completed ? 0.18 : 0.5}
      strokeLinecap="round"
    />
  )
})

interface RoutinePillProps {
  bar: RoutineItem
  /** From the centre to the edge of the screen, in units of the drawing. */
  room: number
}

/** As wide as two others, as in Chinese. */
const wideLetters = /[\u2e80-\ud7ff\uff01-\uff60]/g

/** Names the routine that is chosen, or goes on. */
export function RoutinePill({ bar, room }: RoutinePillProps) {
  const title = plainTitle(bar.title)
  const { x, y } = dialPoint(routineLane(bar)[1] + 22, (bar.startMin + bar.endMin) / 2)
  const width = 8.2 * title.replace(wideLetters, '  ').length + 26
  const isRight = x >= 500
  // On a phone, a long name rather lies on the ring than beyond the screen.
  const left = Math.max(500 - room, Math.min(500 + room - width, isRight ? x : x - width))
  return (
    <g>
      <rect
        x={left}
        y={y - 15}
        width={width}
        height={30}
        rx={15}
        fill="#0d1f1d"
        stroke={dialColors.routines}
        strokeOpacity={0.45}
      />
      <text
        x={isRight ? left + 13 : left + width - 13}
        y={y}
        textAnchor={isRight ? 'start' : 'end'}
        dominantBaseline="central"
        fill={dialColors.routines}
        fillOpacity={0.9}
        fontSize={15}
        fontWeight={500}
      >
        {title}
      </text>
    </g>
  )
}
