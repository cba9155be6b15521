import { useEffect, useEffectEvent, useState } from 'react'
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
  scrollTo(minute: number): void
}

/** Scrolls a date that is opened to where it begins, and to a minute that is asked for, also of the date already shown. */
export function useOpeningScroll(input: OpeningScrollInput) {
  const { date, startHour = 0, endHour = 24 } = input
  const { ruzaFocus, setRuzaFocus } = useAppContext()
  const [memory] = useState({ shown: '' })
  const open = useEffectEvent((minute?: number) => {
    const starts = [...input.model.plans, ...input.doItems].map(({ startMinute }) => startMinute)
    input.scrollTo(minute ?? openingMinute(date, input.currentTime, starts))
  })
  // Not earlier: the element that scrolls may stand around the view, and comes after it.
  useEffect(() => {
    const shown = `${date} ${startHour}`
    const minute = ruzaFocus?.date === date ? ruzaFocus.minute : undefined
    // Not before its hour is shown.
    if (minute !== undefined && (minute < startHour * 60 || minute >= endHour * 60)) return
    if (ruzaFocus) setRuzaFocus(null)
    if (minute === undefined && memory.shown === shown) return
    memory.shown = shown
    open(minute)
  }, [date, startHour, endHour, ruzaFocus, setRuzaFocus, memory])
}
