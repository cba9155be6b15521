import { addDays, toDateKey } from '../lib/civilDate'

/** Those of the last `days` days and all later ones; without a number of days all. */
export function filterByDateWindow<T extends { date: string }>(items: T[], days: number, now: Date): T[] {
  const first = addDays(toDateKey(now), -days)
  return days > 0 ? items.filter(({ date }) => date >= first) : items
}

/** Of series, calendars show no more than the last year. */
export const firstShownDate = (today: string, days: number) => addDays(today, -(days > 0 ? days : 365))
