import { type RefObject, useEffect, useState } from 'react'
import { useCommands, useSharedState } from '../../core'
import { minuteOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { isLeftAlone } from '../../ui/heldPress'
import { scrollPace } from '../../ui/scrollPace'
import { isGestureActive } from '../drag/dragStore'
import { createHeldHour } from './heldHour'

interface TimelineScrollInput {
  calendarRef: RefObject<HTMLElement | null>
  timeGridRef: RefObject<HTMLElement | null>
  getHourHeight(): number
  selectedDate: Date
  currentTime: Date
  isMobile: boolean
  mobileActiveTab: string
  mobileViewMode: string
  tabletListView: boolean
  tabletRuzaView: boolean
  effectiveViewMode: string
}

const smoothScrollMs = 600
const halfHourMs = 30 * 60_000

/** By the local clock: some zones are a quarter hour off. */
const msToHalfHour = (now: Date) =>
  halfHourMs - ((now.getMinutes() % 30) * 60 + now.getSeconds()) * 1000 - now.getMilliseconds()

const blocks = '[data-task-id], [data-ruza-task], [data-focus-session]'

/**
 * How far below midnight the day's first block stands, in pixels; infinitely far on a free day. What fills the night, as
 * sleep does that began the day before, counts only where nothing follows.
 */
function firstBlockTop(calendar: HTMLElement): number {
  const topOf = (element: Element) => element.getBoundingClientRect().top
  const tops = [...calendar.querySelectorAll('[data-date-column]')].flatMap(column =>
    [...column.querySelectorAll(blocks)].map(block => topOf(block) - topOf(column)),
  )
  const afterMidnight = tops.filter(top => top >= 1)
  return Math.min(...(afterMidnight.length > 0 ? afterMidnight : tops))
}

const isToday = (date: Date) => toDateKey(date) === toDateKey(new Date())

/**
 * Keeps today's multi-day timeline at the present hour, and tells when the user has scrolled that out of view. On a phone,
 * other days don't begin at midnight.
 */
export function useTimelineScroll(input: TimelineScrollInput) {
  const { calendarRef, getHourHeight, selectedDate, isMobile, effectiveViewMode } = input
  const [timelineScrolledAway, setTimelineScrolledAway] = useSharedState(false)
  const [memory] = useState({ ownScrollUntil: 0 })
  const [heldHour] = useState(createHeldHour)
  const isMulti = effectiveViewMode === 'multi'
  const isOpen = !isMobile || input.mobileActiveTab === 'timeline'
  const showsGrid = isMobile ? input.mobileViewMode === 'grid' : !input.tabletListView && !input.tabletRuzaView

  function scrollTo(hours: number, smooth: boolean) {
    const top = Math.max(0, hours * getHourHeight())
    heldHour.hold(top)
    calendarRef.current?.scrollTo({ top, behavior: smooth ? scrollPace() : 'instant' })
  }

  /** The hours of the night are free on most days, and fill a phone's window. */
  function leaveMidnight() {
    const calendar = calendarRef.current
    if (!calendar || calendar.scrollTop > 0) return
    // Pixels are measured in fractions: a block at three must not seem to begin just before.
    const hour = Math.floor(firstBlockTop(calendar) / getHourHeight() + 0.01)
    scrollTo(Number.isFinite(hour) ? hour : new Date().getHours(), false)
  }

  const commands = useCommands({
    scrollToCurrentHour(smooth = false) {
      if (!isMulti || !showsGrid) return
      if (smooth) memory.ownScrollUntil = Date.now() + smoothScrollMs
      setTimelineScrolledAway(false)
      scrollTo(new Date().getHours(), smooth)
    },
    /** Called when a timeline appears, and with each new date. */
    openTimeline(isNew: boolean) {
      if (isToday(selectedDate) || (isNew && !isMobile)) scrollToCurrentHour()
      else if (isMobile && showsGrid) leaveMidnight()
    },
    scrollToHour: (time: string, smooth = false) => scrollTo(timeToMinutes(time) / 60, smooth),
    makeRoomForHeader(header: HTMLElement, isPressed: boolean) {
      if (calendarRef.current && isMulti && showsGrid) heldHour.makeRoom(calendarRef.current, header, isPressed)
    },
    checkPosition() {
      const calendar = calendarRef.current
      // Only the multi-day view offers the way back: elsewhere the page would be drawn for nothing.
      if (!calendar || !isMulti || !isOpen || !isToday(selectedDate) || Date.now() < memory.ownScrollUntil) return
      const now = (minuteOfDay(new Date()) / 60) * getHourHeight()
      const room = calendar.querySelector('[data-see-through]')?.clientHeight ?? 0
      const visible = calendar.clientHeight - (input.timeGridRef.current?.offsetTop ?? 0)
      setTimelineScrolledAway(now < calendar.scrollTop - room || now > calendar.scrollTop + visible)
    },
  })
  const { scrollToCurrentHour, checkPosition, ...scrolling } = commands

  useEffect(() => {
    if (!isMulti) calendarRef.current?.scrollTo({ top: 0, behavior: 'instant' })
    if (!isOpen || !isToday(selectedDate)) setTimelineScrolledAway(false)
    // Caught on the way down, as the calendar may be drawn later than this runs.
    const onScroll = ({ target }: Event) => {
      if (!calendarRef.current || target !== calendarRef.current) return
      heldHour.noteScroll(calendarRef.current)
      checkPosition()
    }
    document.addEventListener('scroll', onScroll, { capture: true, passive: true })
    return () => document.removeEventListener('scroll', onScroll, { capture: true })
  }, [isMulti, isOpen, selectedDate, calendarRef, heldHour, checkPosition, setTimelineScrolledAway])

  // The present hour also goes out of sight by itself, and while the planner lies in the background.
  useEffect(checkPosition, [input.currentTime, checkPosition])

  // A planner that stays open on a desk follows the day.
  useEffect(() => {
    if (isMobile || !isMulti) return
    let timer: ReturnType<typeof setTimeout>
    const follow = () => {
      // What is dragged would land at another time under a resting pointer.
      if (isToday(selectedDate) && isLeftAlone() && !isGestureActive()) scrollToCurrentHour(true)
      waitForHalfHour()
    }
    const waitForHalfHour = () => {
      timer = setTimeout(follow, msToHalfHour(new Date()))
    }
    waitForHalfHour()
    return () => clearTimeout(timer)
  }, [isMobile, isMulti, selectedDate, scrollToCurrentHour])

  return { timelineScrolledAway, scrollToCurrentHour, ...scrolling }
}
