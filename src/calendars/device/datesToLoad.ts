import { addDays, calendarLoadDates, dayAtNoon, noonOfDay, toDateKey, weekDates } from '../../lib/civilDate'
import { isNativeShell } from '../../platform/bridges'

// Which days the planner wants to know of the device's calendars.

export interface ShownDays {
  today: string
  selectedDate: Date
  visibleDays: number
  effectiveViewMode: string
  schedViewActive: boolean
  schedDaysShown: number
  /** The whole weeks of an open month. */
  monthViewRange: { from: string; to: string } | null
  weekStartDay: number
  weekViewMode: string
}

const marginDays = 2
const mostDays = 100

const daysFrom = (from: string, count: number) => Array.from({ length: count }, (_, day) => addDays(from, day))

/** What the open view shows, and the days beside it, so that the next step finds them there. */
export function datesOnScreen(shown: ShownDays): string[] {
  const { selectedDate, visibleDays, schedViewActive, schedDaysShown, monthViewRange } = shown
  const dates = [
    ...[-marginDays, marginDays, visibleDays - 1].map(days => noonOfDay(selectedDate, days)),
    ...weekDates({ ...shown, viewMode: shown.effectiveViewMode, today: dayAtNoon(shown.today) }),
    ...(schedViewActive ? [noonOfDay(selectedDate, schedDaysShown - 1)] : []),
  ].map(toDateKey)
  if (monthViewRange) dates.push(monthViewRange.from, monthViewRange.to)
  dates.sort()
  const [from = shown.today, to = from] = [dates[0], dates.at(-1)]
  return daysFrom(from, mostDays).filter(date => date <= to)
}

const comingDays = 8

/** Whatever is on screen: reminders and the weekly review look a week ahead, a phone's widgets show seven weeks. */
export function lastingDates({ today, weekStartDay }: Pick<ShownDays, 'today' | 'weekStartDay'>): string[] {
  const widgetDates = isNativeShell() ? calendarLoadDates(dayAtNoon(today), weekStartDay) : []
  return [...new Set([...daysFrom(today, comingDays), ...widgetDates])]
}

/** A search looks three months back and a year ahead. */
export const searchedDates = (today: string) => daysFrom(addDays(today, -90), 90 + 1 + 365)
