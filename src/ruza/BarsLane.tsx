/*
 * Draws one side of a day as a narrow strip of coloured bars. Minutes become pixels through
 * `hourHeight`, and columns of overlapping entries arrive already laid out as percentages. The
 * strip is a single button: a press anywhere calls `onTap`, with the task's id if a bar that has
 * one was hit.
 */
import type { CSSProperties } from 'react'
import { taskColorHex } from '../lib/taskColors'
import type { TaskId } from '../tasks'
import type { OverlapColumn } from './overlapColumns'

export interface Bar extends Pick<OverlapColumn, 'leftPct' | 'widthPct'> {
  id: string
  startMinute: number
  endMinute: number
  color: string
  taskId?: TaskId
  look?: 'striped' | 'pale'
}

interface BarsLaneProps {
  label: string
  hourHeight: number
  bars: Bar[]
  nowMinute: number | null
  /** With the task of the bar that was pressed. */
  onTap(taskId: string | null): void
}

/**
 * In pixels: the gap on either side of a bar, and also its least height.
 */
const inset = 3
const stripes = 'repeating-linear-gradient(135deg, rgb(255 255 255 / 0.24) 0 6px, transparent 6px 12px)'

/**
 * The id comes back as the attribute's string. On empty space, or on a bar without a task, it is
 * null.
 */
const taskOf = (target: EventTarget) =>
  (target as Element).closest('[data-ruza-bar-task]')?.getAttribute('data-ruza-bar-task') ?? null

/** One side of a day, too narrow for more than its colours. All of it is the button that widens it. */
export function BarsLane({ label, hourHeight, bars, nowMinute, onTap }: BarsLaneProps) {
  const topOf = (minute: number) => (minute * hourHeight) / 60
  // With 48 pixels to the hour, a bar from minute 90 to 150 starts at 72 and is 47 high; the
  // missing pixel parts it from the next. One without length would get -1 and is raised to 3, so
  // it stays visible.
  const placeOf = ({ startMinute, endMinute, leftPct, widthPct, color, look }: Bar): CSSProperties => ({
    top: topOf(startMinute),
    height: Math.max(inset, topOf(endMinute - startMinute) - 1),
    left: `calc(${leftPct}% + ${inset}px)`,
    width: `calc(${widthPct}% - ${2 * inset}px)`,
    backgroundColor: taskColorHex(color),
    backgroundImage: look === 'striped' ? stripes : undefined,
  })
  // The line of the current time lets presses through, so a bar beneath it can still be hit.
  return (
    <button
      type="button"
      aria-label={label}
      onClick={({ target }) => onTap(taskOf(target))}
      className="pointer-events-auto relative block w-full overflow-clip -outline-offset-2"
      style={{ height: topOf(1440) }}
    >
      {bars.map(bar => (
        <span
          key={bar.id}
          data-ruza-bar-task={bar.taskId}
          className={`absolute rounded-sm ${bar.look === 'pale' ? 'opacity-60' : ''}`}
          style={placeOf(bar)}
        />
      ))}
      {nowMinute !== null && (
        <span
          className="pointer-events-none absolute inset-x-0 h-0.5 -translate-y-1/2 bg-red-500"
          style={{ top: topOf(nowMinute) }}
        />
      )}
    </button>
  )
}
