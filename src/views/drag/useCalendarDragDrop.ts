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
      autoScroll.steer(0, null)
      resetDragState()
    }
  }, [handleDragEnd, moveTouch, cancelTouch, holdBackMenu, autoScroll])

  return { ...refs, ...commands }
}
