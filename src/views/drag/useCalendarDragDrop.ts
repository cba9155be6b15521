import { useEffect, useRef, useState } from 'react'
import { reportBusy, useCommands } from '../../core'
import { minutesToTime } from '../../lib/civilDate'
import { latestStart, nearestStart } from '../grid/timeGeometry'
import { createAutoScroll } from './autoScroll'
import { dragState, noDropTarget, resetDragState, setDragState } from './dragStore'
import { edgeResize } from './edgeResize'
import { mouseDrag } from './mouseDrag'
import type { DragPlanner } from './planner'
import { type TouchGesture, touchDrag } from './touchDrag'

interface DragDropInput extends DragPlanner {
  getHourHeight(): number
  positionToMinutes(y: number): number
}

/** In pixels: browsers take a press for a drag from 4 on, some from 8. */
const slipDistance = 8

const isGestureRunning = () => {
  const { draggedTask, isResizing, mobileDragTaskIdState } = dragState()
  return draggedTask !== null || isResizing || mobileDragTaskIdState !== null
}

/** Everything that is dragged, pulled, carried or swiped on the timelines. What it shows meanwhile: `useDragState`. */
export function useCalendarDragDrop(input: DragDropInput) {
  const stickyHeaderRef = useRef<HTMLDivElement>(null)
  const trashFabRef = useRef<HTMLDivElement>(null)
  const touch = useRef<TouchGesture>(null)
  const [autoScroll] = useState(createAutoScroll)

  /** The quarter hour under the pointer; what is dragged there ends by midnight. */
  function getTimeFromCursorPosition({ clientY }: { clientY: number }, duration?: number | null): string {
    const gridTop = input.timeGridRef.current?.getBoundingClientRect().top ?? 0
    const minute = input.positionToMinutes(Math.max(0, clientY - gridTop))
    return minutesToTime(nearestStart(minute, Math.min(latestStart, 1440 - (duration ?? 0))))
  }

  /** Below the header, or where the foot of it is see-through. */
  function topOfHours(): number {
    const header = stickyHeaderRef.current
    const room = header?.querySelector('[data-see-through]')?.getBoundingClientRect()
    return room?.top ?? header?.getBoundingClientRect().bottom ?? 0
  }

  const refs = { stickyHeaderRef, trashFabRef }
  const parts = { trashFabRef, touch, autoScroll, topOfHours, getTimeFromCursorPosition }
  const { moveTouch, cancelTouch, holdBackMenu, ...commands } = useCommands({
    getTimeFromCursorPosition,
    topOfHours,
    ...mouseDrag(input, parts),
    ...edgeResize(input),
    ...touchDrag(input, parts),
  })
  const { handleDragEnd } = commands

  useEffect(() => {
    const listening = new AbortController()
    const { signal } = listening
    document.addEventListener('dragend', handleDragEnd, { signal })
    // Where nothing takes the drop, no line promises one.
    const onDragOver = ({ defaultPrevented }: DragEvent) => {
      if (!defaultPrevented) setDragState(noDropTarget)
    }
    document.addEventListener('dragover', onDragOver, { signal })
    let start: DragEvent | null = null
    let latest: DragEvent | null = null
    const onDragStart = (event: DragEvent) => {
      start = latest = event
    }
    document.addEventListener('dragstart', onDragStart, { signal, capture: true })
    // Until the mouse has been away from where the drag began, it is a press that slips, and nothing takes the card.
    const beforeDragOver = (event: DragEvent) => {
      latest = event
      const { clientX: x, clientY: y } = event
      if (start && Math.hypot(x - start.clientX, y - start.clientY) >= slipDistance) start = null
      if (!start) return
      event.stopPropagation()
      setDragState(noDropTarget)
    }
    document.addEventListener('dragover', beforeDragOver, { signal, capture: true })
    // What comes under the mouse as the day scrolls is only entered, or not told of at all: it is asked as if the mouse moved.
    const isTaken = (target: EventTarget | null, event: DragEvent) =>
      target?.dispatchEvent(new DragEvent('dragover', event)) === false
    const onDragEnter = (event: DragEvent) => {
      // Safari begins each drag by entering there, wherever the mouse is.
      const isNowhere = event.clientX === 0 && event.clientY === 0
      if (!isNowhere && isTaken(event.target, event)) event.preventDefault()
    }
    document.addEventListener('dragenter', onDragEnter, { signal })
    const onScroll = () => {
      if (latest && dragState().draggedTask) isTaken(document.elementFromPoint(latest.clientX, latest.clientY), latest)
    }
    document.addEventListener('scroll', onScroll, { signal, capture: true })
    // Nobody hears of the end when the dragged element has gone; but while a drag lasts, the mouse never moves.
    const onMouseMove = ({ buttons }: MouseEvent) => {
      if (buttons === 0 && dragState().draggedTask) handleDragEnd()
    }
    document.addEventListener('mousemove', onMouseMove, { signal })
    // There before any touch begins, and able to hold back scrolling.
    document.addEventListener('touchmove', moveTouch, { signal, passive: false })
    document.addEventListener('contextmenu', holdBackMenu, { signal, capture: true })
    const onSecondFinger = ({ touches }: TouchEvent) => {
      if (touches.length > 1) cancelTouch()
    }
    document.addEventListener('touchstart', onSecondFinger, { signal, capture: true, passive: true })
    document.addEventListener('visibilitychange', cancelTouch, { signal })
    const endReport = reportBusy(isGestureRunning)
    return () => {
      listening.abort()
      endReport()
      cancelTouch()
      autoScroll.stop()
      resetDragState()
    }
  }, [handleDragEnd, moveTouch, cancelTouch, holdBackMenu, autoScroll])

  return { ...refs, ...commands }
}
