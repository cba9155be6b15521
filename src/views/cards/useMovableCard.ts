import type { DragEvent, KeyboardEvent, MouseEvent } from 'react'
import { useAppContext } from '../../core'
import { isPastDo } from '../../editing'
import { plainTitle } from '../../lib/titleText'
import { isEditable, isMovable, type Task } from '../../tasks'
import { isPlainPress, unlessPressedAgain } from '../../ui/plainPress'
import { useFingers } from './useFingers'
import { useNotesToggle } from './useNotesAction'
import { useSpokenTime } from './useSpokenTime'

type CardSource = 'calendar' | 'inbox' | 'deadline'

/** What is done with the cards of a date: the mouse drags one, its menu opens at the pointer, Enter edits it. */
export function useCardGestures(date: string, source: CardSource = 'calendar') {
  const isTouched = useFingers()
  const { handleDragStart, setTaskContextMenu, openMobileEditTask } = useAppContext()
  function isDraggable(task: Task) {
    // What was done stays where it was, and so does a to-do of a whole day from a task calendar.
    return !isTouched && !isPastDo(task) && isMovable(task) && !(task.isAllDay && task.isTaskCalendar)
  }
  return {
    isDraggable,
    // Links and selected text are dragged, too.
    startDrag: (task: Task, event: DragEvent) => isDraggable(task) && handleDragStart(task, source, event),
    edit(task: Task, event: KeyboardEvent) {
      // Else the same press submits the form that it has opened.
      event.preventDefault()
      openMobileEditTask(task, source !== 'calendar')
    },
    openMenu(task: Task, event: MouseEvent) {
      if (event.target instanceof HTMLInputElement) return
      event.preventDefault()
      if (!isPastDo(task)) setTaskContextMenu({ x: event.clientX, y: event.clientY, taskId: task.id, dateStr: date })
    },
  }
}

/** What has presses of its own, wherever it lies on a card. */
const controls = 'a, button, input, textarea, [role=menu], [data-card-notes], [data-drag-handle], [data-resize-grip]'

function isForCard(event: MouseEvent) {
  const { target, currentTarget } = event
  // React also brings the presses of what a card has opened elsewhere in the page.
  if (!(target instanceof Element) || !currentTarget.contains(target)) return false
  return !currentTarget.contains(target.closest(controls)) && isPlainPress(event)
}

/**
 * Opens the form of a card's task: by a tap, or by a double click where fingers don't move the cards. What has no form is
 * there to be read: a tap opens its notes, and the next one closes them.
 */
export function useCardPress(task: Task, isInInbox = false) {
  const isTouched = useFingers()
  const toggleNotes = useNotesToggle(task)
  const { openMobileEditTask } = useAppContext()
  if (!isEditable(task)) {
    // The second tap of a double one leaves them open.
    return isTouched
      ? { onClick: (event: MouseEvent) => isForCard(event) && event.detail < 2 && toggleNotes() }
      : undefined
  }
  const open = () => openMobileEditTask(task, isInInbox)
  if (!isTouched) return { onDoubleClick: (event: MouseEvent) => isForCard(event) && open() }
  return {
    onClick(event: MouseEvent<HTMLElement>) {
      if (!isForCard(event)) return
      const { currentTarget: card, target, detail } = event
      const canBeRenamed = (target as Element).closest('[data-double-tap]') !== null
      if (!canBeRenamed) open()
      // By then, the card may have gone, or its task changed.
      else if (detail < 2) unlessPressedAgain(() => card.click())
    },
  }
}

/** Where the mouse selects text, also from the frame around it: a browser doesn't let it do so in what can be dragged. */
const textAreas = '[data-card-notes], :has(> [data-card-notes]), input'

/** The gestures of `useCardGestures` for the element of one card. */
export function useMovableCard(task: Task, date: string, source: CardSource = 'calendar') {
  const timeOf = useSpokenTime()
  const { isDraggable, startDrag, edit, openMenu } = useCardGestures(date, source)
  const press = useCardPress(task, source !== 'calendar')
  const { handleDragEnd } = useAppContext()
  return {
    ...press,
    'data-task-id': task.id,
    'data-ctx-menu': '',
    draggable: isDraggable(task),
    // Before a link keeps the press to itself.
    onMouseDownCapture({ target, currentTarget: card }: MouseEvent<HTMLElement>) {
      card.draggable = isDraggable(task) && !(target as Element).closest(textAreas)
    },
    // Selected text is dragged alone.
    onDragStart: (event: DragEvent<HTMLElement>) => event.currentTarget.draggable && startDrag(task, event),
    onDragEnd: handleDragEnd,
    role: 'group',
    'aria-label': plainTitle(task.title),
    'aria-description': source === 'inbox' ? undefined : timeOf(task),
    ...(isEditable(task) && {
      tabIndex: 0,
      onKeyDown(event: KeyboardEvent) {
        if (event.key === 'Enter' && event.target === event.currentTarget) edit(task, event)
      },
    }),
    onContextMenu: (event: MouseEvent) => openMenu(task, event),
  }
}
