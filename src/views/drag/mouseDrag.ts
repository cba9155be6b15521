import { toDateKey } from '../../lib/civilDate'
import { taskColorHex } from '../../lib/taskColors'
import { startCarrying } from '../../ui/startCarrying'
import type { AutoScroll } from './autoScroll'
import { type DragItem, dragState, noDropTarget, nothingDragged, roomBeforeMidnight, setDragState } from './dragStore'
import type { DragSource } from './dropRules'
import { makeDrop } from './makeDrop'
import type { DragPlanner } from './planner'
import { changeRoutine } from './routineMoves'

// Dragging with the mouse, by the browser's own drag and drop.

interface PointerAt {
  clientY: number
  target: EventTarget | null
}

interface DragEventLike extends PointerAt {
  dataTransfer: DataTransfer | null
  preventDefault(): void
}

interface MouseDragParts {
  autoScroll: AutoScroll
  /** Where in the window one sees the hours begin. */
  topOfHours(): number
  getTimeFromCursorPosition(pointer: { clientY: number }, duration?: number | null): string
}

export function mouseDrag(planner: DragPlanner, parts: MouseDragParts) {
  const { calendarRef } = planner
  const { topOfHours, autoScroll, getTimeFromCursorPosition } = parts

  function handleDragEnd() {
    autoScroll.stop()
    setDragState(nothingDragged)
  }

  /** A drop often removes the dragged element, and then nobody hears of the drag's end: so it ends here. */
  function takeDragged(event: DragEventLike) {
    const { draggedTask: item, dragSource: source, dragPreviewTime, dragPreviewDate } = dragState()
    // Without an item, it is text that is dragged into the notes of a card.
    if (item) event.preventDefault()
    handleDragEnd()
    return { item, source, dragPreviewTime, dragPreviewDate }
  }

  function dropOnDay(item: DragItem, source: DragSource | 'routine' | null, date: string, startTime: string | null) {
    if (source === 'routine') {
      // Routines are there for one day only.
      if (date === toDateKey(new Date())) changeRoutine(planner, item.id, { startTime, isAllDay: startTime === null })
    } else if (source) {
      makeDrop(planner, { item, source, target: { date, startTime }, by: 'mouse' })
    }
  }

  /** Imported items come back with the next refresh, and routines belong to their day. */
  function isRefused() {
    const { draggedTask, dragSource } = dragState()
    return !draggedTask || draggedTask.imported === true || dragSource === 'routine'
  }

  function hoverTarget(event: DragEventLike, target: 'dragOverInbox' | 'dragOverRecycleBin') {
    const isAccepted = !isRefused()
    if (isAccepted) event.preventDefault()
    autoScroll.stop()
    setDragState({ ...noDropTarget, [target]: isAccepted })
  }

  return {
    handleDragStart(item: DragItem, source: DragSource | 'routine', { dataTransfer, clientY }: DragEventLike) {
      const color = source === 'routine' ? 'bg-teal-500' : item.color
      const hex = taskColorHex(color, item.nativeCalendarColor)
      if (dataTransfer) startCarrying(dataTransfer, item.id, item.title ?? item.name ?? '', hex)
      autoScroll.lift(clientY)
      planner.setExpandedNotesTaskId(null)
      setDragState({ ...nothingDragged, draggedTask: item, dragSource: source, hoverPreviewTime: null })
    },
    handleDragEnd,

    /** `startTime`: for columns that know better than the time grid what lies under the pointer. */
    handleDragOver(event: DragEventLike, date: string, startTime?: string) {
      if (!dragState().draggedTask) return
      event.preventDefault()
      setDragState({
        ...noDropTarget,
        dragPreviewDate: date,
        dragPreviewTime: startTime ?? getTimeFromCursorPosition(event, roomBeforeMidnight()),
      })
      if (calendarRef.current) autoScroll.follow(event.clientY, calendarRef.current, topOfHours())
    },
    handleDragOverInbox: (event: DragEventLike) => hoverTarget(event, 'dragOverInbox'),
    handleDragOverRecycleBin: (event: DragEventLike) => hoverTarget(event, 'dragOverRecycleBin'),

    /** Drops where the line stands. */
    handleDropOnCalendar(event: DragEventLike) {
      const { item, source, dragPreviewDate, dragPreviewTime } = takeDragged(event)
      if (item && dragPreviewDate && dragPreviewTime) dropOnDay(item, source, dragPreviewDate, dragPreviewTime)
    },
    handleDropOnDateHeader(event: DragEventLike, date: string) {
      const { item, source } = takeDragged(event)
      if (item) dropOnDay(item, source, date, null)
    },
    handleDropOnInbox(event: DragEventLike) {
      const { item, source } = takeDragged(event)
      if (item && source && source !== 'routine') makeDrop(planner, { item, source, target: 'inbox', by: 'mouse' })
    },
    handleDropOnRecycleBin(event: DragEventLike) {
      const refused = isRefused()
      const { item, source } = takeDragged(event)
      if (!item || refused || source === 'recycleBin') return
      planner.moveToRecycleBin(item.id, source === 'inbox' || source === 'deadline' || item._overdueType === 'deadline')
    },

    // An empty slot under the pointer: a line shows its time, a click begins a task there.

    /** `force`: what lies under the pointer counts as an empty slot. */
    handleCalendarMouseMove(event: PointerAt, date: string, force = false) {
      const { draggedTask, isResizing } = dragState()
      if (draggedTask) return
      const isSlot = !isResizing && (force || isEmptySlot(event.target))
      setDragState({
        hoverPreviewTime: isSlot ? getTimeFromCursorPosition(event) : null,
        hoverPreviewDate: isSlot ? date : null,
      })
    },
    handleCalendarMouseLeave: () => setDragState({ hoverPreviewTime: null, hoverPreviewDate: null }),
    openNewTaskAtTime(event: PointerAt, date: string, force = false) {
      if (dragState().isResizing || !(force || isEmptySlot(event.target))) return
      planner.openNewTaskForm({ date, startTime: getTimeFromCursorPosition(event) })
    },
  }
}

const isEmptySlot = (target: EventTarget | null) =>
  target instanceof Element && target.classList.contains('calendar-slot')
