import type { DragEvent, KeyboardEvent, MouseEvent } from 'react'
import { useAppContext } from '../../core'
import { plainTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { useFingers } from './useFingers'

/** For the element of a card on any timeline: the mouse drags it, its menu opens at the pointer, Enter edits it. */
export function useMovableCard(task: Task, date: string, source: 'calendar' | 'inbox' = 'calendar') {
  const isTouched = useFingers()
  const { handleDragStart, handleDragEnd, setTaskContextMenu, openMobileEditTask } = useAppContext()
  const { expandedNotesTaskId, editingTaskId } = useAppContext()
  // The mouse selects text then.
  const isWrittenOn = expandedNotesTaskId === task.id || editingTaskId === task.id
  // Events of feeds belong to somebody else.
  const draggable = !isTouched && !isWrittenOn && (!task.imported || Boolean(task.isTaskCalendar || task.nativeEventId))
  return {
    'data-task-id': task.id,
    'data-ctx-menu': '',
    draggable,
    // Links and selected text are dragged, too.
    onDragStart: (event: DragEvent) => draggable && handleDragStart(task, source, event),
    onDragEnd: handleDragEnd,
    ...(!task.imported && {
      role: 'group',
      'aria-label': plainTitle(task.title),
      tabIndex: 0,
      onKeyDown(event: KeyboardEvent) {
        if (event.key !== 'Enter' || event.target !== event.currentTarget) return
        // Else the same press submits the form that it has opened.
        event.preventDefault()
        openMobileEditTask(task, source === 'inbox')
      },
    }),
    onContextMenu(event: MouseEvent) {
      if (event.target instanceof HTMLInputElement) return
      event.preventDefault()
      setTaskContextMenu({ x: event.clientX, y: event.clientY, taskId: task.id, dateStr: date })
    },
  }
}
