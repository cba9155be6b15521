/*
 * Shows a session of a project as a card in the day list, with its time span, the number of its
 * tasks and a button that opens the project for editing. sessionItem supplies the title, colour
 * and overdue state, while the times come from the caller. Completion swaps the start button for a
 * tick, strikes the title and pales the card.
 */
import { Check, Pencil } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { minutesToTime } from '../../lib/civilDate'
import { type HyperZelvoSession, sessionItem, sessionTaskCount } from '../../routines'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { SessionIcon, SessionStart } from '../../views'
import { ItemCard } from './ItemCard'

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
  const { setPendingEditProjectId, isVisibleForUser } = useFeatureContext()
  const { title, colorHex, isOverdue } = sessionItem(session)
  // Scheduled and unscheduled tasks are joined before counting, so that a task of the project
  // counts wherever it stands. Those not visible for the user are dropped first, and a count of 0
  // is left out of the text.
  const count = sessionTaskCount(session, [...tasks, ...unscheduledTasks].filter(isVisibleForUser))
  // A session may run past midnight: from 1410 to 1455 the end wraps to 15, and the card reads
  // 23:30 to 00:15 in the user's time format.
  return (
    <ItemCard
      accent={colorHex}
      isRunning={isRunning}
      isPale={isPast || session.isCompleted}
      actions={
        <div className="mr-2 flex shrink-0 items-center gap-1">
          <IconButton
            label={`${t('goals.editProject')}${t('common.colon')}${title}`}
            onClick={() => setPendingEditProjectId(session.project.id)}
          >
            <Pencil size={16} />
          </IconButton>
          {session.isCompleted ? (
            <Check size={18} aria-label={t('common.completed')} />
          ) : (
            <SessionStart session={session} isShort lateLabel={t('focus.start')} />
          )}
        </div>
      }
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
