import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { useAppContext } from '../core'
import type { RuzaDayModel } from './dayModel'
import type { LaneDo } from './lane/useRuzaDay'
import { openingMinute } from './openingTimes'

interface OpeningScrollInput {
  date: string
  model: RuzaDayModel
  doItems: LaneDo[]
  currentTime: Date
  startHour?: number
  endHour?: number
  scrollRef: RefObject<HTMLElement | null>
  /** How far to scroll for a minute. */
  topOf(minute: number): number
}

/** Scrolls a date that is opened to where it begins, and to a minute that is asked for, also of the date already shown. */
export function useOpeningScroll(input: OpeningScrollInput) {
  const { date, startHour = 0, endHour = 24 } = input
  const { ruzaFocus, setRuzaFocus } = useAppContext()
  const [memory] = useState({ shown: '' })
  const open = useEffectEvent(() => {
    const scroller = input.scrollRef.current
    if (!scroller) return
    const shown = `${date} ${startHour}`
    const minute = ruzaFocus?.date === date ? ruzaFocus.minute : undefined
    // Not before its hour is shown.
    if (minute !== undefined && (minute < startHour * 60 || minute >= endHour * 60)) return
    if (ruzaFocus) setRuzaFocus(null)
    if (minute === undefined && memory.shown === shown) return
    memory.shown = shown
    const starts = [...input.model.plans, ...input.doItems].map(({ startMinute }) => startMinute)
    const top = input.topOf(minute ?? openingMinute(date, input.currentTime, starts))
    scroller.scrollTo({ top, behavior: 'instant' })
  })
  // Before midnight is seen. An element that scrolls around the view is only there for the second.
  useLayoutEffect(() => open())
  useEffect(() => open())
}
