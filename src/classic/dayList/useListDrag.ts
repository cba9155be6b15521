import { type TouchEvent as ReactTouchEvent, type RefObject, useEffect, useRef, useState } from 'react'
import { reportBusy, useAppContext, useCommands, useFeatureContext } from '../../core'
import { playHaptic } from '../../platform/haptics'
import type { Task } from '../../tasks'
import { edgeScrollSpeed, scrollWhileHeld } from './edgeScroll'
import { canBecomeAllDay, dropFromInbox, dropOnList, targetInGap, targetOnItem } from './listDrop'
import { type ListItem, taskItem } from './listItems'
import { aimAt, type ListTarget, listTarget } from './listTarget'

// A held finger lifts an item and carries it to another time. Tasks are also pulled out of the inbox, without a hold.

const holdMs = 400
const stillDistance = 6
const pullDistance = 8

interface Point {
  x: number
  y: number
}

interface Gesture {
  item: ListItem
  /** When it comes from the inbox. */
  inboxTask?: Task
  start: Point
  finger: Point
  timer?: ReturnType<typeof setTimeout>
  isCarrying: boolean
  /** Until it has, nothing scrolls under the finger and it aims at nothing. */
  hasMoved: boolean
  listening: AbortController
  stopScrolling(): void
}

interface ListDragInput {
  date: string
  /** The items that block a drop. */
  routines: ListItem[]
  /** What lies above the scrolled rows. */
  top: RefObject<HTMLElement | null>
}

const pointOf = ({ clientX, clientY }: Touch | React.Touch): Point => ({ x: clientX, y: clientY })

export function useListDrag({ date, routines, top }: ListDragInput) {
  const [carried, setCarried] = useState<Pick<Gesture, 'item' | 'inboxTask'> | null>(null)
  const gesture = useRef<Gesture | null>(null)
  /** The card under the finger: moved without drawing anything. */
  const card = useRef<HTMLDivElement>(null)
  const drop = useDrop(date)
  const { calendarRef } = useAppContext()

  function placeUnder({ item, inboxTask, finger }: Gesture): ListTarget {
    const calendar = calendarRef.current
    // Notices and round buttons may have come up under the finger.
    const under = document
      .elementsFromPoint(finger.x, finger.y)
      .find(element => calendar?.contains(element) && !element.closest('button.fixed'))
    // Whoever has scrolled a long list to its end holds the room below the last row, and means what comes after that.
    const lastGap = [...document.querySelectorAll<HTMLElement>('[data-gap-from]')].at(-1)
    const isLong = !inboxTask && calendar && calendar.scrollHeight > calendar.clientHeight
    const isAfterAll =
      isLong && lastGap && under?.contains(lastGap) && finger.y > lastGap.getBoundingClientRect().bottom
    const gap = isAfterAll ? lastGap : under?.closest<HTMLElement>('[data-gap-from]')
    if (gap) {
      const { top, height } = gap.getBoundingClientRect()
      const fromMin = Number(gap.dataset.gapFrom)
      const span = { fromMin, toMin: Number(gap.dataset.gapTo) }
      // A longer one reaches to the end of the day, below which the finger is.
      const share = isAfterAll && span.toMin - fromMin <= 30 ? 0 : (finger.y - top) / height
      return { ...targetInGap(span, share, item, routines), gapFrom: fromMin }
    }
    const row = under?.closest<HTMLElement>('[data-item-startmin]')
    if (row) {
      const minute = Number(row.dataset.itemStartmin)
      return { ...(inboxTask ? { minute, isBlocked: false } : targetOnItem(minute, item, routines)), gapFrom: null }
    }
    return !inboxTask && canBecomeAllDay(item) && under?.closest('[data-allday-drop]') ? 'all-day' : null
  }

  function follow(carrying: Gesture) {
    const { x, y } = carrying.finger
    // Looked for first: after the card has moved, the page would have to be laid out for it.
    if (carrying.hasMoved) aimAt(placeUnder(carrying))
    if (card.current) card.current.style.translate = `${x - 90}px ${y - 36}px`
  }

  function carry(lifted: Gesture) {
    lifted.isCarrying = true
    getSelection()?.removeAllRanges()
    setCarried(lifted)
    if (!lifted.inboxTask) playHaptic('light')
  }

  function scrollNearEdge(lifted: Gesture) {
    const calendar = calendarRef.current
    const bottomOf = (element: Element | null) => element?.getBoundingClientRect().bottom ?? 0
    const speed = () => edgeScrollSpeed(lifted.finger.y, bottomOf(top.current), bottomOf(calendar))
    lifted.stopScrolling()
    lifted.stopScrolling = scrollWhileHeld(calendar, speed, () => follow(lifted))
  }

  const commands = useCommands({
    begin(event: ReactTouchEvent, item: ListItem, inboxTask?: Task) {
      commands.letGo()
      const finger = event.touches[0]
      // React also brings the touches of a dialog that the row has opened.
      if (!finger || event.touches.length > 1 || !event.currentTarget.contains(event.target as Node)) return
      const listening = new AbortController()
      const start = pointOf(finger)
      const begun: Gesture = {
        item,
        inboxTask,
        start,
        finger: start,
        isCarrying: false,
        hasMoved: false,
        listening,
        stopScrolling() {},
      }
      if (!inboxTask) begun.timer = setTimeout(() => carry(begun), holdMs)
      gesture.current = begun
      // On the touched element itself: it hears of the end even when it has been drawn away.
      const { signal } = listening
      event.target.addEventListener('touchend', commands.end, { signal, passive: false })
      event.target.addEventListener('touchcancel', commands.letGo, { signal })
    },

    move(event: TouchEvent) {
      const held = gesture.current
      const finger = event.touches[0]
      if (!held || !finger) return
      held.finger = pointOf(finger)
      const [dx, dy] = [held.finger.x - held.start.x, held.finger.y - held.start.y]
      const distance = Math.hypot(dx, dy)
      held.hasMoved ||= distance > stillDistance
      if (!held.isCarrying) {
        const isScrolling = held.inboxTask ? Math.abs(dy) > Math.abs(dx) && canScroll(event) : held.hasMoved
        if (isScrolling) commands.letGo()
        else if (held.inboxTask && distance > pullDistance) carry(held)
      }
      if (!held.isCarrying) return
      if (event.cancelable) event.preventDefault()
      follow(held)
      if (held.hasMoved && !held.inboxTask) scrollNearEdge(held)
    },

    end(event: Event) {
      const held = gesture.current
      const place = listTarget()
      commands.letGo()
      if (!held?.isCarrying) return
      // No click may reach what lies under the finger now.
      if (event.cancelable) event.preventDefault()
      if (place === 'all-day') drop(held, place)
      else if (place && !place.isBlocked) drop(held, place.minute)
    },

    /** Ends whatever goes on, and changes nothing. */
    letGo() {
      const held = gesture.current
      gesture.current = null
      if (!held) return
      clearTimeout(held.timer)
      held.listening.abort()
      held.stopScrolling()
      setCarried(null)
      aimAt(null)
    },
  })

  const { move, letGo } = commands
  useEffect(() => {
    const listening = new AbortController()
    const { signal } = listening
    // There before any touch begins, and able to hold back scrolling.
    document.addEventListener('touchmove', move, { signal, passive: false })
    const onSecondFinger = ({ touches }: TouchEvent) => {
      if (touches.length > 1) letGo()
    }
    document.addEventListener('touchstart', onSecondFinger, { signal, capture: true, passive: true })
    const endReport = reportBusy(() => gesture.current?.isCarrying === true)
    return () => {
      listening.abort()
      endReport()
      letGo()
    }
  }, [move, letGo])

  return {
    carried,
    /** For the element that shows what is carried. */
    cardRef(element: HTMLDivElement | null) {
      card.current = element
      if (element && gesture.current) follow(gesture.current)
    },
    liftItem: commands.begin,
    pullTask: (event: ReactTouchEvent, task: Task) => commands.begin(event, taskItem(task), task),
  }
}

/** Where the inbox is longer than its drawer, a finger that moves up or down scrolls it. */
function canScroll({ target }: TouchEvent): boolean {
  const list = target instanceof Element && target.closest('[data-inbox-drawer]')
  return list ? list.scrollHeight > list.clientHeight : false
}

/** Carries out a drop; silent when it changes nothing. */
function useDrop(date: string) {
  const { listsNow, changeLists, pushUndo, playUISound } = useAppContext()
  const { setTodayRoutines, updateProject } = useFeatureContext()
  return ({ item, inboxTask }: Pick<Gesture, 'item' | 'inboxTask'>, target: number | 'all-day') => {
    const context = { date, lists: listsNow(), now: new Date(), newId: () => crypto.randomUUID() }
    const changes =
      inboxTask && target !== 'all-day'
        ? dropFromInbox(inboxTask, { ...context, target })
        : dropOnList({ ...context, item, target, todayRoutines: setTodayRoutines.now() })
    if (!changes) return
    if ('lists' in changes) pushUndo(() => changeLists(changes.lists))
    else if ('todayRoutines' in changes) setTodayRoutines(changes.todayRoutines)
    else updateProject(changes.projectId, { hyperzelvo: changes.hyperzelvo })
    playUISound('pop')
  }
}
