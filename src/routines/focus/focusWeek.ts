import { addDays, weekdayOfDate } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import type { FocusLog } from './useFocusLog'

const leastHeight = 8

/** The seven days that end with a date, and what they come to. */
export function focusWeek(log: FocusLog, date: string, language: string) {
  const dates = [-6, -5, -4, -3, -2, -1, 0].map(days => addDays(date, days))
  const minutes = dates.map(day => log[day]?.totalMinutes ?? 0)
  const longest = Math.max(1, ...minutes)
  const total = minutes.reduce((sum, ofDay) => sum + ofDay, 0)
  const active = minutes.filter(ofDay => ofDay > 0).length
  return {
    days: dates.map((day, index) => {
      const ofDay = minutes[index] ?? 0
      return {
        date: day,
        minutes: ofDay,
        initial: weekdayName(weekdayOfDate(day) ?? 0, 'narrow', language),
        height: ofDay > 0 ? `${Math.max(leastHeight, (ofDay / longest) * 100)}%` : '3px',
      }
    }),
    total,
    /** The average of the days with any focused work. */
    average: active > 0 ? Math.round(total / active) : 0,
    /** Days in a row, back from the date. */
    streak: minutes.length - 1 - minutes.lastIndexOf(0),
  }
}
