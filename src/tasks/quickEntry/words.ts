import { addDays, weekdayOfDate } from '../../lib/civilDate'

// The English words that quick entry writes, whatever the language of the interface.

export const weekdayNames = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']
export const monthNames = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]

export const shortName = (name: string) => name.slice(0, 3)

export function ordinalSuffix(day: number): string {
  const isTeen = day >= 11 && day <= 13
  return (isTeen ? undefined : ['st', 'nd', 'rd'][(day % 10) - 1]) ?? 'th'
}

// Weekdays

/** "Monday", or "Mon/Wed/Fri" for several. */
export function formatWeekdayList(days: number[]): string {
  const names = days.map(day => weekdayNames[day] ?? '')
  return names.length === 1 ? names.join() : names.map(shortName).join('/')
}

/** The first such weekday after the date: one to seven days later. */
export const nextWeekdayAfter = (date: string, weekday: number) =>
  addDays(date, ((weekday - (weekdayOfDate(date) ?? 0) + 6) % 7) + 1)

// Clock times

export const isClock12Hour = (hour: number) => hour >= 1 && hour <= 12

export const to24Hour = (hour: number, meridiem: string) => (hour % 12) + (meridiem === 'pm' ? 12 : 0)

/** "HH:MM" as "9:30 AM". */
export function formatClock12(time: string): string {
  const hour = Number(time.slice(0, 2))
  return `${hour % 12 || 12}:${time.slice(3)} ${hour % 24 < 12 ? 'AM' : 'PM'}`
}
