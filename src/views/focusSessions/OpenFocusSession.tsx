import { Pencil } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { type HyperZelvoSession, sessionConfigOf, sessionItem, sessionTaskCount } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'
import { SessionIcon } from './SessionIcon'
import { SessionStart } from './SessionStart'

interface OpenFocusSessionProps {
  session: HyperZelvoSession
  /** In pixels. */
  height: number
  /** How high an hour is, in views without measured hour rows. */
  hourHeight?: number
}

/** A session that is still to be held. Pulling its edges changes this date alone. */
export function OpenFocusSession({ session, height, hourHeight }: OpenFocusSessionProps) {
  const { t } = useTranslation()
  const { handleSessionResizeStart } = useAppContext()
  const { setPendingEditProjectId } = useFeatureContext()
  const { project, date } = session
  const { colorHex, title } = sessionItem(session)
  const Content = height < 90 ? ShortContent : TallContent
  return (
    <div
      title={title}
      className="size-full overflow-hidden rounded-sm border border-l-3 px-1.5 text-xs/4"
      style={{
        backgroundColor: `color-mix(in srgb, ${colorHex} 9%, transparent)`,
        borderColor: `color-mix(in srgb, ${colorHex} 19%, transparent)`,
        borderLeftColor: colorHex,
      }}
    >
      <Content session={session} height={height} />
      {(['top', 'bottom'] as const).map(edge => (
        <span
          key={edge}
          data-session-edge={edge}
          onPointerDown={event => handleSessionResizeStart(project.id, date, edge, event, hourHeight)}
          className={`absolute inset-x-0 h-2 cursor-ns-resize ${edge === 'top' ? 'top-0' : 'bottom-0'}`}
        />
      ))}
      <button
        type="button"
        title={t('common.edit')}
        aria-label={`${t('common.edit')}${t('common.colon')}${title}`}
        onClick={() => setPendingEditProjectId(project.id)}
        className="absolute top-0.5 right-0.5 grid size-5 place-items-center rounded-sm text-soft hover:bg-well hover:text-ink"
      >
        <Pencil size={11} />
      </button>
    </div>
  )
}

type ContentProps = Omit<OpenFocusSessionProps, 'hourHeight'>

function TallContent({ session, height }: ContentProps) {
  const { title } = sessionItem(session)
  return (
    <div className="flex size-full flex-col items-center justify-center gap-1 text-center">
      <SessionIcon session={session} size={20} />
      {height > 110 && <p className="line-clamp-2 font-semibold">{title}</p>}
      <Overdue session={session} />
      <SessionStart session={session} />
      <Facts session={session} />
    </div>
  )
}

function ShortContent({ session, height }: ContentProps) {
  const { title } = sessionItem(session)
  return (
    <>
      <div className="flex h-5 items-center gap-1">
        <SessionIcon session={session} size={12} />
        {height > 30 && <Facts session={session} />}
      </div>
      {height > 38 && <p className="truncate font-semibold">{title}</p>}
      {height > 50 && (
        <div className="flex items-center gap-1.5">
          <Overdue session={session} />
          <SessionStart session={session} isShort />
        </div>
      )}
    </>
  )
}

function Overdue({ session }: { session: HyperZelvoSession }) {
  const { t } = useTranslation()
  return session.isOverdue && <p className="truncate text-gold">{t('common.overdue')}</p>
}

/** When it begins, and how much there is to do. */
function Facts({ session }: { session: HyperZelvoSession }) {
  const { t } = useTranslation()
  const { tasks, unscheduledTasks, formatTime } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  const count = sessionTaskCount(session, [...tasks, ...unscheduledTasks].filter(isVisibleForUser))
  const startTime = sessionConfigOf(session.project)?.scheduledTime && sessionItem(session).startTime
  const facts = [startTime && formatTime(startTime), count > 0 && t('reminders.taskCount', { count })]
  return <p className="max-w-full truncate text-soft">{facts.filter(Boolean).join(' · ')}</p>
}
