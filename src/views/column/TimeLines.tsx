/*
 * Draws thin lines across a column at single times: under the pointer, where something dragged
 * would land, and at the present minute. The first two get their times from the drag store by the
 * column's date, the last from the column itself. Each line is mounted only while the column spans
 * its time, and takes its pixels from the column's topOf.
 */
import { useEffect } from 'react'
import { useAppContext } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'
import { carriedTimeOn, dropHoverOn, dropTimeOn, hoverTimeOn, useDragState } from '../drag/dragStore'
import type { TimelineColumn } from './timelineColumn'

interface LineProps {
  column: TimelineColumn
  time: string
}

/** Where a click would begin a task, and where what is dragged or carried would land. */
export function PointerLines({ column }: { column: TimelineColumn }) {
  const { date } = column
  const hovered = useDragState(hoverTimeOn(date))
  const dropped = useDragState(dropTimeOn(date))
  const carried = useDragState(carriedTimeOn(date))
  // The effect does nothing by itself. Its clean-up runs when the column goes or gets another
  // date, and still holds the old date, whose hover would otherwise be left in the store.
  useEffect(() => () => dropHoverOn(date), [date])
  // A drop time goes before a carried one, so there is one landing line at most.
  const landing = dropped ?? carried
  return (
    <>
      {hovered && isShown(column, hovered) && <HoverLine column={column} time={hovered} />}
      {landing && isShown(column, landing) && <LandingLine column={column} time={landing} />}
    </>
  )
}

/**
 * The end counts here, unlike in shows: 12:00 gets a line at the foot of a column that ends at
 * minute 720, and also at the top of one that starts there.
 */
function isShown({ startMinute, endMinute }: TimelineColumn, time: string): boolean {
  const minute = timeToMinutes(time)
  return minute >= startMinute && minute <= endMinute
}

const labelStyle = 'rounded-sm px-1 text-xs/4 font-medium whitespace-nowrap'

/**
 * The zoom is for the label alone, as topOf already gives the line's place in pixels of the
 * column.
 */
export function HoverLine({ column, time }: LineProps) {
  const { formatTime } = useAppContext()
  return (
    <div
      data-hover-line={time}
      className="absolute inset-x-0 z-15 flex -translate-y-1/2 items-center"
      style={{ top: column.topOf(timeToMinutes(time)) }}
    >
      <span className="h-0.5 grow bg-blue-400/70" />
      <span className={`min-w-12 text-center text-accent ${labelStyle}`} style={{ zoom: column.zoom }}>
        {formatTime(time)}
      </span>
    </div>
  )
}

/** Shifted, not placed: a move of the pointer lays out its label and nothing else. */
function LandingLine({ column, time }: LineProps) {
  // The column's own dropLabel goes first; without one, the label is the plain time.
  const { formatTime } = useAppContext()
  return (
    <div
      data-drop-line={time}
      className="absolute inset-x-0 -top-px z-5 h-0.5 bg-blue-600 outline outline-white/70 contain-layout contain-size"
      style={{ transform: `translateY(${Math.round(column.topOf(timeToMinutes(time)))}px)` }}
    >
      <span className={`absolute right-[88px] bottom-full bg-blue-600 text-white ${labelStyle}`}>
        {column.dropLabel?.(time) ?? formatTime(time)}
      </span>
    </div>
  )
}

/** The present minute, in today's column. */
export function NowLine({ column }: { column: TimelineColumn }) {
  const { nowMinute, startMinute, endMinute, topOf } = column
  // The end is left out, so of two columns of today that meet at 720, only the second has the line
  // at noon.
  if (nowMinute === null || nowMinute < startMinute || nowMinute >= endMinute) return null
  return (
    <div
      data-now-line
      className="absolute inset-x-0 -top-px z-5 h-0.5 bg-red-500 before:absolute before:-top-0.75 before:-left-1 before:size-2 before:rounded-full before:bg-red-500"
      // Each minute moves nothing else: by `top`, the browser would lay out and paint the whole page.
      style={{ transform: `translateY(${Math.round(topOf(nowMinute))}px)` }}
    />
  )
}
