import { useLayoutEffect, useState } from 'react'
import { useAppContext, useFeatureContext } from '../core'
import type { LaneDo } from './lane/useRuzaDay'
import { useRuzaPreference } from './useRuzaPreference'
import { allHours, hoursOfWindow } from './windowHours'

/**
 * The hours of a date that the view shows: all, or those that the user means the day to have. What lies outside of these
 * and is opened or recorded brings back all of them, until another date is chosen.
 */
export function useShownHours(date: string, doItems: LaneDo[]) {
  const { ruzaFocus, setRuzaFocus } = useAppContext()
  const { getDayWindow } = useFeatureContext()
  const [windowOnly, toggleWindowOnly] = useRuzaPreference('window-only')
  const [wholeDate, setWholeDate] = useState<string | null>(null)
  if (wholeDate !== null && wholeDate !== date) setWholeDate(null)
  const dayWindow = hoursOfWindow(getDayWindow(date))
  const isWindow = dayWindow !== null && windowOnly && wholeDate !== date
  const hours = isWindow ? dayWindow : allHours
  const [from, to] = [hours.startHour * 60, hours.endHour * 60]

  useLayoutEffect(() => {
    if (ruzaFocus?.date === date && (ruzaFocus.minute < from || ruzaFocus.minute >= to)) setWholeDate(date)
  }, [ruzaFocus, date, from, to])

  // Told by what has left the shown hours, or has come to the others, since the date was opened.
  const place = `${date} ${from} ${to}`
  const unseen = doItems.filter(({ startMinute, endMinute }) => endMinute <= from || startMinute >= to)
  const [known] = useState(() => ({ place: '', ids: new Set<string>() }))
  useLayoutEffect(() => {
    const added = known.place === place && unseen.find(({ id }) => !known.ids.has(id))
    known.place = place
    known.ids = new Set(unseen.map(({ id }) => id))
    if (added) setRuzaFocus({ date, minute: added.startMinute })
  })

  return {
    ...hours,
    dayWindow,
    isWindow,
    toggleWindow() {
      setWholeDate(null)
      if (isWindow || !windowOnly) toggleWindowOnly()
    },
  }
}
