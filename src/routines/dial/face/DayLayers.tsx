import { memo } from 'react'
import type { MinuteSpan } from '../../../lib/packLanes'
import { plainTitle } from '../../../lib/titleText'
import { dialArcPath, dialPoint, dialRingPath, frameOutline, insetSpan, routineLane, taskLane } from '../dialGeometry'
import type { BlockItem, DialItem, FrameItem, RoutineItem } from '../dialItems'
import { DialArc } from './DialArc'
import { dialColors, frameTone, taskTone } from './dialColors'

/** What an item of the dial does under a pointer. */
export interface ItemHandlers {
  onEnter(item: DialItem): void
  onLeave(): void
  onTap(item: DialItem): void
}

const handlersOf = (item: DialItem, { onEnter, onLeave, onTap }: ItemHandlers) => ({
  onPointerEnter: () => onEnter(item),
  onPointerLeave: onLeave,
  onClick: () => onTap(item),
  className: 'cursor-pointer',
})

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
  handlers: ItemHandlers
}

const shares = { open: [1, 1], missed: [0.35, 1], over: [0.6, 0.6], done: [0.6, 0.25] } as const

/** Drawn again only when it ends, or when something of it has changed. */
export const TaskArc = memo(function TaskArc({ block, look, isSelected, handlers }: TaskArcProps) {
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
      {...handlersOf(block, handlers)}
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

export const FocusBand = memo(function FocusBand({ spans }: { spans: MinuteSpan[] }) {
  return (
    <g fill={dialColors.focus} fillOpacity={0.42}>
      {spans.map(({ startMin, endMin }) => (
        <path key={startMin} d={dialRingPath(307, 315, startMin, endMin)} />
      ))}
    </g>
  )
})

interface FrameOutlineProps {
  frame: FrameItem
  dialPx: number
  isSelected: boolean
  handlers: ItemHandlers
}

export const FrameOutline = memo(function FrameOutline({ frame, dialPx, isSelected, handlers }: FrameOutlineProps) {
  const { width, inner, outer, reach } = frameOutline(frame.depth, dialPx)
  const path = dialRingPath(inner, outer, frame.startMin, frame.endMin)
  return (
    <g fill="none" strokeLinejoin="round">
      <path
        d={path}
        stroke={frameTone(frame.colorHex)}
        strokeWidth={width}
        strokeOpacity={isSelected ? 0.95 : 0.45}
        pointerEvents="none"
      />
      <path d={path} stroke="transparent" strokeWidth={reach} pointerEvents="stroke" {...handlersOf(frame, handlers)} />
    </g>
  )
})

interface RoutineArcProps {
  bar: RoutineItem
  isSelected: boolean
  handlers: ItemHandlers
}

export const RoutineArc = memo(function RoutineArc({ bar, isSelected, handlers }: RoutineArcProps) {
  const [inner, outer] = routineLane(bar)
  const width = Math.min(14, outer - inner)
  const path = dialArcPath((inner + outer) / 2, bar.startMin, bar.endMin)
  return (
    <g fill="none" strokeLinecap="round">
      <path
        d={path}
        stroke={dialColors.routines}
        strokeWidth={width}
        strokeOpacity={isSelected ? 0.95 : bar.completed ? 0.18 : 0.5}
        pointerEvents="none"
      />
      <path
        d={path}
        stroke="transparent"
        strokeWidth={width + 16}
        pointerEvents="stroke"
        {...handlersOf(bar, handlers)}
      />
    </g>
  )
})

/** Names the routine that is chosen, or goes on. */
export function RoutinePill({ bar }: { bar: RoutineItem }) {
  const title = plainTitle(bar.title)
  const { x, y } = dialPoint(routineLane(bar)[1] + 22, (bar.startMin + bar.endMin) / 2)
  const width = 8.2 * title.length + 26
  const isRight = x >= 500
  return (
    <g pointerEvents="none">
      <rect
        x={isRight ? x : x - width}
        y={y - 15}
        width={width}
        height={30}
        rx={15}
        fill="#0d1f1d"
        stroke={dialColors.routines}
        strokeOpacity={0.45}
      />
      <text
        x={isRight ? x + 13 : x - 13}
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
