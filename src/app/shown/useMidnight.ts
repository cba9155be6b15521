import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { useAccount } from '../../accounts'
import type { SharedSetter } from '../../core/members'
import {
  checkOwnReloads,
  clearMidnightViews,
  msUntilNextDayStart,
  noteOpenViews,
  type OpenViews,
  reloadWithViews,
} from '../../core/midnight'
import { isReloadHeld, whenIdle } from '../../core/pageBusy'
import { dayAtNoon, noonOfDay, toDateKey } from '../../lib/civilDate'
import { isTrayWindow } from '../../platform/trayWindow'

const untouchedMs = 5 * 60_000
/** The reload closes whatever lies open, such as a list that somebody has just opened. */
const handsOffMs = 15_000
/** The timers of a hidden tab run once a minute: after a longer pause, the device has slept. */
const sleepMs = 5 * 60_000
/** Dictated text comes without a key, and who reads may only turn the wheel. */
const touches = ['keydown', 'pointerdown', 'input', 'wheel']

interface MidnightInput {
  currentTime: Date
  selectedDate: Date
  setSelectedDate: SharedSetter<Date>
  openViews: OpenViews
}

/** The address may ask for a day, such as yesterday by now. */
function dropAskedDate() {
  const parameters = new URLSearchParams(location.search)
  if (!parameters.has('date')) return
  parameters.delete('date')
  history.replaceState(history.state, '', `?${parameters}`)
}

/** Begins the new day: the page reloads once nothing would be lost by it, and a view of today moves on to the new one. */
export function useMidnight({ currentTime, selectedDate, setSelectedDate, openViews }: MidnightInput): void {
  const today = toDateKey(currentTime)
  const [watch] = useState(() => {
    const now = new Date()
    return { today, left: null as Date | null, touchedAt: 0, reloadsAt: now.getTime() + msUntilNextDayStart(now) }
  })
  useEffect(() => noteOpenViews(openViews))

  const { session, retrySync } = useAccount()
  const askAccount = useEffectEvent((whenAsked: () => void) => {
    if (session) retrySync().finally(whenAsked)
    else whenAsked()
  })

  useEffect(() => {
    clearMidnightViews()
    if (isTrayWindow()) return
    let stopWaiting = () => {}
    // A device that has just woken up is still looking for its network: without a worker, the page would not come back.
    const isLost = () => !navigator.onLine && !navigator.serviceWorker?.controller
    let isAsking = false
    /** The last touch before the account was asked. */
    let askedAfter: number | null = null
    let lookedAt = 0
    function isHeld() {
      const now = Date.now()
      if (now - lookedAt > sleepMs) askedAfter = null
      lookedAt = now
      if (isLost() || isReloadHeld() || now - watch.touchedAt < handsOffMs) return true
      // Nor does it know yet whether its account is in reach: if it isn't, the open planner stays (`useAccountGate`). An
      // answer from before somebody worked on, or before the device slept, says nothing of now.
      if (askedAfter !== watch.touchedAt) {
        askedAfter = watch.touchedAt
        isAsking = true
        askAccount(() => {
          isAsking = false
        })
      }
      return isAsking
    }
    const endCheck = checkOwnReloads(isHeld)
    const timer = setTimeout(() => {
      stopWaiting = whenIdle(() => {
        dropAskedDate()
        reloadWithViews()
      }, isHeld)
    }, watch.reloadsAt - Date.now())
    return () => {
      clearTimeout(timer)
      stopWaiting()
      endCheck()
    }
    // Set anew with the date: no timer runs while the device sleeps, and this one would come hours late, amid the work.
  }, [watch, today])

  useEffect(() => {
    const touch = () => {
      watch.touchedAt = Date.now()
    }
    for (const event of touches) window.addEventListener(event, touch, true)
    return () => {
      for (const event of touches) window.removeEventListener(event, touch, true)
    }
  }, [watch])

  /** Read once: on a device that travels, its noon becomes another hour, and perhaps one of another day. */
  const selectedDay = useMemo(() => toDateKey(selectedDate), [selectedDate])
  // A date that the user selects after midnight is another object, and stays.
  useEffect(() => {
    if (today !== watch.today) {
      watch.left = selectedDay === watch.today ? selectedDate : watch.left
      watch.today = today
    }
    if (selectedDate === watch.left && currentTime.getTime() - watch.touchedAt >= untouchedMs) {
      setSelectedDate(noonOfDay(currentTime))
    } else if (new Date(selectedDate).getHours() !== 12) {
      // Asked of a copy: browsers may go on with the hour that a date once had.
      const sameDay = dayAtNoon(selectedDay)
      watch.left = selectedDate === watch.left ? sameDay : watch.left
      setSelectedDate(sameDay)
    }
  }, [currentTime, today, selectedDate, selectedDay, setSelectedDate, watch])
}
