import type { DragEvent } from 'react'
import { useAppContext } from '../../core'
import { dragState, setDragState, useDragState } from '../drag/dragStore'

/** For an element on which a dropped item loses its time and belongs to a whole day. */
export function useAllDayTarget(date: string) {
  const { handleDragOver, handleDropOnDateHeader } = useAppContext()
  const isOver = useDragState(
    // A finger covers what it is over: all of them show that something would land there.
    ({ dragOverAllDay, mobileDragPreviewTime }) => dragOverAllDay === date || mobileDragPreviewTime === 'all-day',
  )
  return {
    isOver,
    target: {
      onDragOver(event: DragEvent) {
        if (!dragState().draggedTask) return
        // The calendar beneath stops scrolling, too.
        handleDragOver(event, date)
        setDragState({ dragOverAllDay: date, dragPreviewTime: null })
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (!currentTarget.contains(relatedTarget as Node | null)) setDragState({ dragOverAllDay: null })
      },
      onDrop: (event: DragEvent) => handleDropOnDateHeader(event, date),
    },
  }
}

/** How such an element looks while something is over it. */
export const allDayTargetStyle = 'bg-green/15! ring-2 ring-green ring-inset'
