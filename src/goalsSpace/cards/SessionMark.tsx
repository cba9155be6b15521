import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import type { Project } from '../../goals'
import { addDays, dayAtNoon, daysUntil, toDateKey } from '../../lib/civilDate'
import { monthAndDay } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import { nextHyperZelvoSession, sessionConfigOf } from '../../routines'
import { useLanguage } from '../../ui/useLanguage'

const defaultColor = '#4f46e5'

/** When the project's next focus session is. */
export function SessionMark({ project }: { project: Project }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { thisMinute, formatTime } = useAppContext()
  const session = project.status === 'completed' || project.archived ? null : nextHyperZelvoSession(project, thisMinute)
  if (!session) return null
  const config = sessionConfigOf(project)
  const today = toDateKey(thisMinute)
  const { date, isOverdue } = session
  const time = config?.scheduledTimeOverrides?.[date] ?? config?.scheduledTime

  function dayName() {
    if (isOverdue) return t('common.overdue')
    if (date === today) return t('common.today')
    if (date === addDays(today, 1)) return t('common.tomorrow')
    if ((daysUntil(date, today) ?? 0) <= 6) return formatDateForLocale(dayAtNoon(date), { weekday: 'short' }, language)
    return monthAndDay(date, 'short', language)
  }
  const color = config?.color || defaultColor
  return (
    <span
      className={`shrink-0 rounded-full px-2 text-xs/5 font-medium whitespace-nowrap ${isOverdue ? 'bg-gold/15 text-gold' : 'text-ink'}`}
      style={isOverdue ? undefined : { backgroundColor: `color-mix(in srgb, ${color} 18%, transparent)` }}
    >
      {[dayName(), time && formatTime(time)].filter(Boolean).join(' ')}
    </span>
  )
}
