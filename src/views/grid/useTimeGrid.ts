import { type RefObject, useCallback, useRef, useState } from 'react'
import { type SharedSetter, useCommands, useSharedState } from '../../core'
import {
  blockBox,
  type HourRows,
  hourHeightOf,
  minutesToPosition as minutesToRows,
  noHourRows,
  positionToMinutes as rowsToMinutes,
} from './timeGeometry'

function measureRows(grid: HTMLElement | null): HourRows {
  const rows = [...(grid?.children ?? [])].slice(0, 24).map(row => row.getBoundingClientRect())
  const gridTop = grid?.getBoundingClientRect().top ?? 0
  const last = rows.at(-1)
  return last ? { tops: rows.map(({ top }) => top - gridTop), bottom: last.bottom - gridTop } : noHourRows
}

/** A ref that has its element's rows measured whenever it comes, changes its height or goes. */
function measuringRef(setHourRows: SharedSetter<HourRows>): RefObject<HTMLDivElement | null> {
  let grid: HTMLDivElement | null = null
  const measure = () => {
    const rows = measureRows(grid)
    setHourRows(known => (JSON.stringify(known) === JSON.stringify(rows) ? known : rows))
  }
  const observer = new ResizeObserver(measure)
  return {
    get current() {
      return grid
    },
    set current(element) {
      observer.disconnect()
      grid = element
      if (grid) observer.observe(grid)
      measure()
    },
  }
}

interface Timed {
  startTime?: string | null
  duration?: number | null
}

/**
 * The calendar's element, and the time grid that is on the screen: its first 24 children are the hour rows. What is called
 * while drawing changes when the rows do, so that a zoomed view draws again at its new height.
 */
export function useTimeGrid() {
  const calendarRef = useRef<HTMLDivElement>(null)
  const [hourRows, setHourRows] = useSharedState(noHourRows)
  const [timeGridRef] = useState(() => measuringRef(setHourRows))
  const commands = useCommands({
    getHourHeight: () => hourHeightOf(setHourRows.now()),
    positionToMinutes: (y: number) => rowsToMinutes(setHourRows.now(), y),
  })
  return {
    calendarRef,
    timeGridRef,
    minutesToPosition: useCallback((minute: number) => minutesToRows(hourRows, minute), [hourRows]),
    durationToHeight: useCallback((minutes: number) => (minutes * (hourHeightOf(hourRows) - 1)) / 60, [hourRows]),
    calculateTaskPosition: useCallback((item: Timed) => blockBox(hourRows, item), [hourRows]),
    ...commands,
  }
}
