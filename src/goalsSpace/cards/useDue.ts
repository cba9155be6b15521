/*
 * Turns a goal's target date into a translated phrase and two flags, counted in days from today.
 */
import { useAppContext } from '../../core'
import type { Goal } from '../../goals'
import { daysUntil } from '../../lib/civilDate'
import { useTranslation } from '../../ui/useTranslation'

/** How long there still is for a goal, in words. */
export function useDue({ targetDate }: Goal) {
  const { t } = useTranslation()
  const { today } = useAppContext()
  const days = daysUntil(targetDate, today)
  // Without a count of days there is no text and neither flag is set.
  if (days === null) return { text: '', isOverdue: false, isNear: false }
  const text =
    days === 0 ? t('goals.dueToday') : t(days < 0 ? 'goals.daysOverdue' : 'goals.daysLeft', { count: Math.abs(days) })
  // An overdue goal is near as well: -3 days sets both flags.
  return { text, isOverdue: days < 0, isNear: days <= 7 }
}
