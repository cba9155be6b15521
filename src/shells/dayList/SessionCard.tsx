/*
 * Draws a session as a list card with its title, its span, the number of its tasks and an overdue
 * mark. Title, colour and overdue state are derived from the session, while the running and past
 * states come from the caller. A completed session is pale even when its time has not passed.
 */
import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { minutesToTime } from '../../lib/civilDate'
import { type HyperZelvoSession, sessionItem, sessionTaskCount } from '../../routines'
import { SessionIcon } from '../../views'
import { ItemCard } from './ItemCard'

/**
 * Minutes from midnight. The end may reach midnight or go beyond it and is wrapped for display:
 * 1470 % 1440 gives 30, shown as half past midnight.
 */
interface SessionCardProps {
  session: HyperZelvoSession
  startMin: number
  endMin: number
  isRunning: boolean
  isPast: boolean
}

/** The time that a project has for itself. */
export function SessionCard({ session, startMin, endMin, isRunning, isPast }: SessionCardProps) {
  const { t } = useTranslation()
  const { formatTime, tasks, unscheduledTasks } = useAppContext()
  const { title, colorHex, isOverdue } = sessionItem(session)
  // Scheduled and unscheduled tasks are both searched, and a count of 0 is not shown.
  const count = sessionTaskCount(session, [...tasks, ...unscheduledTasks])
  return (
    <ItemCard
      accent={colorHex}
      isRunning={isRunning}
      isPale={isPast || session.isCompleted}
      actions={session.isCompleted && <Check size={18} className="mr-4 shrink-0" aria-label={t('common.completed')} />}
    >
      <p className={`flex items-center gap-1.5 font-semibold ${session.isCompleted ? 'line-through' : ''}`}>
        <SessionIcon session={session} size={16} />
        <span className="truncate">{title}</span>
      </p>
      <p className="text-sm text-soft">
        {formatTime(minutesToTime(startMin))}–{formatTime(minutesToTime(endMin % 1440))}
        {count > 0 && ` · ${t('reminders.taskCount', { count })}`}
        {isOverdue && <span className="text-gold"> · {t('common.overdue')}</span>}
      </p>
    </ItemCard>
  )
}
