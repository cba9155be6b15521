import type { TouchEvent as ReactTouchEvent, RefObject } from 'react'
import { minutesToTime, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { playHaptic } from '../../platform/haptics'
import type { Task } from '../../tasks'
import { isEditable, isMovable, parseRecurringId, type TaskId } from '../../tasks'
import { nearestStart } from '../grid/timeGeometry'
import type { AutoScroll } from './autoScroll'
import { dragState, nothingCarried, setDragState } from './dragStore'
import { findOrigin } from './dropRules'
import { makeDrop } from './makeDrop'
import type { DragPlanner } from './planner'
import { changeRoutine } from './routineMoves'
import { schedulingDraft } from './schedulingDraft'
import { createSwipe, type Swipe, type SwipeSide } from './swipe'
import { isOverTrashZone } from './trashZone'

// Fingers on cards: a swipe to one side acts at once; a hold on the grip lifts the card, which is then carried through
// hours and days.

/** Where the touched card stands: "deadline" is an inbox task shown on the day that it is due. */
type TouchSource = 'calendar' | 'deadline' | 'inbox' | 'routine'

/** What a finger can hold: a task, an occurrence, or a routine. */
interface TouchItem {
  id: TaskId
  date?: string | null
  startTime?: string | null
  isAllDay?: boolean
  imported?: boolean
  importSource?: string
  isTaskCalendar?: boolean
  nativeEventId?: string
}

interface Point {
  x: number
  y: number
}

export interface TouchGesture {
  item: TouchItem
  source: TouchSource
  start: Point
  finger: Point
  /** Where the hours stood when the card was lifted. */
  hoursTop: number
  swipe: Swipe | null
  holdTimer: ReturnType<typeof setTimeout> | undefined
  isLifted: boolean
  listening: AbortController
}

const holdMs = 500
const stillDistance = 10

interface TouchDragInput extends DragPlanner {
  getHourHeight(): number
}

interface TouchDragParts {
  autoScroll: AutoScroll
  /** The gesture under way, between its events. */
  touch: { current: TouchGesture | null }
  /** Where in the window one sees the hours begin. */
  topOfHours(): number
  trashFabRef: RefObject<HTMLElement | null>
  getTimeFromCursorPosition(pointer: { clientY: number }): string
}

const pointOf = ({ clientX, clientY }: Touch | React.Touch): Point => ({ x: clientX, y: clientY })

export function touchDrag(planner: TouchDragInput, parts: TouchDragParts) {
  const { calendarRef, timeGridRef } = planner
  const { touch, trashFabRef, topOfHours, autoScroll } = parts

  /** The one end of every gesture: whatever it has taken from the page goes back. */
  function letGo() {
    const gesture = touch.current
    touch.current = null
    if (!gesture) return
    clearTimeout(gesture.holdTimer)
    gesture.listening.abort()
    autoScroll.stop()
    document.documentElement.style.removeProperty('-webkit-user-select')
    setDragState(nothingCarried)
  }

  function cancelTouch() {
    touch.current?.swipe?.putBack()
    letGo()
  }

  /** Not the calendar's position: that also changes when its header grows, and the hours stay where they are. */
  const hoursTop = () => timeGridRef.current?.getBoundingClientRect().top ?? 0

  function lift(gesture: TouchGesture) {
    const { item, source } = gesture
    gesture.isLifted = true
    gesture.hoursTop = hoursTop()
    autoScroll.lift(gesture.finger.y)
    getSelection()?.removeAllRanges()
    document.documentElement.style.setProperty('-webkit-user-select', 'none')
    setDragState({
      mobileDragTaskIdState: item.id,
      mobileDragIsRoutine: source === 'routine',
      mobileDragPreviewTime: isTimed(gesture) ? (item.startTime ?? null) : 'all-day',
      mobileDragPreviewDate: fixedDate(gesture) ?? item.date ?? toDateKey(planner.selectedDate),
    })
    playHaptic('heavy')
  }

  function timeUnderFinger(gesture: TouchGesture): string {
    const { item, start, finger } = gesture
    if (!isTimed(gesture)) return parts.getTimeFromCursorPosition({ clientY: finger.y })
    const scrolled = gesture.hoursTop - hoursTop()
    const travelled = ((finger.y - start.y + scrolled) / planner.getHourHeight()) * 60
    return minutesToTime(nearestStart(timeToMinutes(item.startTime) + travelled))
  }

  function dateUnderFinger(gesture: TouchGesture): string | null {
    const { finger } = gesture
    const ownDate = fixedDate(gesture)
    if (ownDate) return ownDate
    const columns = [...(calendarRef.current?.querySelectorAll<HTMLElement>('[data-date-column]') ?? [])]
    const column = columns.find(element => {
      const { left, right } = element.getBoundingClientRect()
      return finger.x >= left && finger.x < right
    })
    return column?.dataset.dateColumn ?? dragState().mobileDragPreviewDate
  }

  const isOverTrash = ({ finger }: TouchGesture) => isOverTrashZone(finger, trashFabRef.current)

  function showPreview(gesture: TouchGesture) {
    if (isOverTrash(gesture)) {
      const mobileDragOverTrash = !gesture.item.imported
      if (mobileDragOverTrash && !dragState().mobileDragOverTrash) playHaptic('medium')
      setDragState({ mobileDragOverTrash, mobileDragPreviewTime: null })
      return
    }
    setDragState({
      mobileDragOverTrash: false,
      mobileDragPreviewDate: dateUnderFinger(gesture),
      mobileDragPreviewTime: gesture.finger.y < topOfHours() ? 'all-day' : timeUnderFinger(gesture),
    })
  }

  function carry(gesture: TouchGesture) {
    showPreview(gesture)
    const calendar = calendarRef.current
    if (!calendar || isOverTrash(gesture)) autoScroll.stop()
    else autoScroll.follow(gesture.finger.y, calendar, topOfHours(), () => showPreview(gesture))
  }

  function drop(gesture: TouchGesture) {
    const { item, source } = gesture
    const { mobileDragPreviewTime: time, mobileDragPreviewDate: date, mobileDragOverTrash: isTrashed } = dragState()
    letGo()
    if (isTrashed) return planner.moveToRecycleBin(item.id, source === 'deadline')
    if (!time || !date) return
    const startTime = time === 'all-day' ? null : time
    if (source === 'routine') changeRoutine(planner, item.id, { startTime, isAllDay: startTime === null })
    else makeDrop(planner, { item, source, target: { date, startTime }, by: 'touch' })
  }

  const scheduleInForm = (task: Task) => planner.openEditor(schedulingDraft(task, planner.selectedDate, new Date()))

  function actOnSwipe({ item, source }: TouchGesture, side: SwipeSide) {
    const isInbox = source === 'inbox' || source === 'deadline'
    const task = findOrigin({ lists: planner.listsNow(), item, source: isInbox ? 'inbox' : 'calendar' })?.record
    if (!task) return
    if (side === 'left') {
      if (isEditable(task)) planner.openMobileEditTask(task, isInbox)
    } else if (source === 'inbox') scheduleInForm(task)
    else if (source === 'deadline') planner.clearDeadline(task.id)
    else if (task.isRecurring) planner.moveToRecycleBin(task.id)
    else planner.moveToInbox(task.id)
  }

  function endTouch(event: TouchEvent) {
    const gesture = touch.current
    if (!gesture) return
    const isLost = !(event.target as Element).isConnected
    if (event.type === 'touchcancel' || isLost) cancelTouch()
    else if (gesture.isLifted) {
      // No click may reach what lies under the finger now.
      event.preventDefault()
      drop(gesture)
    } else {
      letGo()
      gesture.swipe?.release(side => {
        playHaptic()
        actOnSwipe(gesture, side)
      })
    }
  }

  return {
    /** The only handler that a card needs. A touch on its `data-drag-handle`, or anywhere on a routine, can lift it. */
    handleMobileTaskTouchStart(event: ReactTouchEvent<HTMLElement>, item: TouchItem, source: TouchSource) {
      const finger = event.touches[0]
      const target = event.target as Element
      cancelTouch()
      if (!finger || event.touches.length > 1 || !isMovable(item) || target.closest('[data-resize-grip]')) return
      const isGrip = target.closest('[data-drag-handle]') !== null
      const start = pointOf(finger)
      const listening = new AbortController()
      const gesture: TouchGesture = {
        item,
        source,
        start,
        finger: start,
        hoursTop: 0,
        swipe: isGrip || source === 'routine' ? null : createSwipe(event.currentTarget),
        holdTimer: undefined,
        isLifted: false,
        listening,
      }
      touch.current = gesture
      if (source === 'routine' || (isGrip && source !== 'inbox')) {
        gesture.holdTimer = setTimeout(() => lift(gesture), holdMs)
      }
      // On the touched element itself: it hears of the end even when it has been drawn away.
      const { signal } = listening
      target.addEventListener('touchend', event => endTouch(event as TouchEvent), { signal, passive: false })
      target.addEventListener('touchcancel', event => endTouch(event as TouchEvent), { signal })
    },

    moveTouch(event: TouchEvent) {
      // The finger pulls an edge.
      if (dragState().isResizing && event.cancelable) event.preventDefault()
      const gesture = touch.current
      const [finger] = event.touches
      if (!gesture || !finger) return
      if (event.touches.length > 1) {
        cancelTouch()
        return
      }
      gesture.finger = pointOf(finger)
      const [dx, dy] = [gesture.finger.x - gesture.start.x, gesture.finger.y - gesture.start.y]
      if (Math.hypot(dx, dy) > stillDistance) clearTimeout(gesture.holdTimer)
      const isOurs = gesture.isLifted || gesture.swipe?.follow(dx, dy)
      if (isOurs && event.cancelable) event.preventDefault()
      if (gesture.isLifted) carry(gesture)
    },
    cancelTouch,
    scheduleInForm,
    /** A long press opens no menu on what it lifts. */
    holdBackMenu(event: Event) {
      const gesture = touch.current
      if (!gesture || gesture.swipe) return
      event.preventDefault()
      event.stopPropagation()
    },
  }
}

/** By touch, occurrences and routines stay on their day, in whatever column the finger is. */
function fixedDate({ item, source }: TouchGesture): string | null {
  if (source === 'routine') return toDateKey(new Date())
  return parseRecurringId(item.id)?.dateStr ?? null
}

/** Items with a time of their own move by what the finger travels; the others go where it is. */
const isTimed = ({ item, source }: TouchGesture) => source !== 'deadline' && !item.isAllDay && Boolean(item.startTime)
