import { addDays, dayNumber, minuteOfDay, timeToMinutes, toDateKey, weekdayOfDayNumber } from '../lib/civilDate'
import { type ReminderSettings, reminderSettingsDefaults } from './reminderSettings'

/** The same from Monday to Sunday. */
export function weekKey(now: Date): string {
  const today = toDateKey(now)
  const thursday = addDays(today, 3 - ((weekdayOfDayNumber(dayNumber(today)) + 6) % 7))
  const year = thursday.slice(0, 4)
  // Counted from the middle of the day, so that no hour of it belongs to another week.
  const week = Math.ceil((dayNumber(thursday) - dayNumber(`${year}-01-04`) + 1.5) / 7)
  return `${year}-W${String(week).padStart(2, '0')}`
}

const eveningEnd = 23 * 60 + 55

/** From its time on, until shortly before midnight. */
export function isWeeklyReviewDue({ weeklyReview }: ReminderSettings, now: Date): boolean {
  const { enabled, day, time } = { ...reminderSettingsDefaults.weeklyReview, ...weeklyReview }
  const [minute, start] = [minuteOfDay(now), timeToMinutes(time)]
  return enabled && now.getDay() === day && minute >= start && (minute < eveningEnd || start >= eveningEnd)
}
