/*
 * Finds the project's next session for the current minute and shows its day, and its time where
 * there is room, in a small coloured pill. The date and the overdue flag are picked separately
 * from the app state as plain values; the start time and the colour are then derived from the
 * date. Nothing is drawn without a date.
 */
import { useAppContext, useAppPart, useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { addDays, dayAtNoon, daysUntil } from '../../lib/civilDate'
import { monthAndDay } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import { nextHyperZelvoSession, sessionItem } from '../../routines'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'

interface SessionMarkProps {
  project: Project
  /** In a row, which has only room for the day. */
  isShort?: boolean
}

/** When the project's next focus session is. */
export function SessionMark({ project, isShort }: SessionMarkProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { today, formatTime } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  const next = (now: Date) => nextHyperZelvoSession(project, now, isVisibleForUser)
  const isOver = project.status === 'completed' || project.archived
  const date = useAppPart(({ thisMinute }) => (isOver ? null : next(thisMinute)?.date))
  // Needs no check of `isOver`: the date is null then, and the component returns before this is
  // used.
  const isOverdue = useAppPart(({ thisMinute }) => next(thisMinute)?.isOverdue)
  if (!date) return null
  // Used for the start time and the colour alone. What the pill says about being overdue comes
  // from `isOverdue` above, not from the flag passed here.
  const { startTime, colorHex } = sessionItem({ project, date, isCompleted: false, isOverdue: false })

  // The first match wins, so overdue comes before any name of a day.
  function dayName(date: string) {
    if (isOverdue) return t('common.overdue')
    if (date === today) return t('common.today')
    // Cuts the year and its dash off, leaving month and day. Standing before the next check, it
    // makes a short mark show tomorrow as a date too.
    if (isShort) return date.slice(5)
    if (date === addDays(today, 1)) return t('common.tomorrow')
    // From 2 to 6 days ahead the weekday is enough. At 7 days it would be the same weekday as
    // today, so month and day are shown instead.
    if ((daysUntil(date, today) ?? 0) <= 6) return formatDateForLocale(dayAtNoon(date), { weekday: 'short' }, language)
    return monthAndDay(date, 'short', language)
  }
  return (
    <span
      className={`shrink-0 rounded-full px-2 text-xs/5 font-medium whitespace-nowrap ${isOverdue ? 'bg-gold/15 text-gold' : 'text-ink'}`}
      style={isOverdue ? undefined : { backgroundColor: `color-mix(in srgb, ${colorHex} 18%, transparent)` }}
    >
      {[dayName(date), !isShort && startTime && formatTime(startTime)].filter(Boolean).join(' ')}
    </span>
  )
}
