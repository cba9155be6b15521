import type { TFunction } from 'i18next'
import { addDays, toDateKey } from '../../lib/civilDate'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import { dayToPostponeTo } from '../../tasks'

// Buttons that say on which day something will be.

/** `date`: the day or the deadline that is postponed. */
export function postponeText(date: string | null | undefined, now: Date, t: TFunction, language: string): string {
  const today = toDateKey(now)
  const day = dayToPostponeTo(date ?? today, now)
  if (day === addDays(today, 1)) return t('sched.postponeTomorrow')
  return t('sched.postponeToDay', { day: formatRelativeDayLabel(day, language, now) })
}

/** For the star of a key task. */
export const starText = (date: string, now: Date, t: TFunction, language: string): string =>
  date === toDateKey(now)
    ? t('task.starKeyTask')
    : t('task.starKeyTaskOfDay', { day: formatRelativeDayLabel(date, language, now) })
