/*
 * Lists the focus sessions that `useDueSessions` yields, one row for each, and draws nothing when
 * there are none. The card hands the context's current minute to its rows, and each row works out
 * from it whether its session is running, upcoming or neither. That state picks the text under the
 * title, the badge or start time at the right, and what a press tells `goToSession`.
 */
import { Zap } from 'lucide-react'
import { useAppContext } from '../../core'
import type { Project } from '../../goals'
import { toDateKey } from '../../lib/civilDate'
import { monthAndDay } from '../../lib/dateLabels'
import { type HyperZelvoSession, isHyperZelvoSessionReachable, sessionConfigOf, sessionItem } from '../../routines'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { useDueSessions } from '../agenda/useDueSessions'
import { useClassic } from '../classicForm'
import { PanelCard } from './PanelCard'

/** Today's focus sessions of projects, after those that were missed. */
export function SessionsCard() {
  const { thisMinute } = useAppContext()
  const sessions = useDueSessions()
  if (sessions.length === 0) return null
  return (
    <PanelCard title={<span className="text-[color-mix(in_srgb,#4f46e5,var(--color-ink)_30%)]">hyperZELVO</span>}>
      <ul className="-mx-2 grid grid-cols-1 pt-1">
        {sessions.map(session => (
          <SessionRow key={`${session.project.id} ${session.date}`} session={session} now={thisMinute} />
        ))}
      </ul>
    </PanelCard>
  )
}

function SessionRow({ session, now }: { session: HyperZelvoSession<Project>; now: Date }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const language = useLanguage()
  const { places } = useClassic()
  const { project, date, isOverdue } = session
  const { title, colorHex, startTime } = sessionItem(session)
  // Where a project yields no config, one that is merely enabled goes in, so the test has an
  // object to work with.
  const isRunning = isHyperZelvoSessionReachable(session, sessionConfigOf(project) ?? { enabled: true }, now)
  // An overdue session is not upcoming even when it is out of reach. It therefore shows the badge
  // instead of its start time, and `goToSession` gets false for it.
  const isUpcoming = !isRunning && !isOverdue
  // Appears in the overdue line alone. A session missed earlier today reads as today there; with
  // `now` on 10 June, one of 9 June shows its month and day.
  const day = date === toDateKey(now) ? t('common.today') : monthAndDay(date, 'short', language)
  return (
    <li data-row>
      <button
        type="button"
        onClick={() => places.goToSession(project.id, date, isUpcoming)}
        className="flex min-h-9 w-full items-center gap-2 rounded-md px-2 py-1 text-left text-sm hover:bg-well pointer-coarse:min-h-touch"
      >
        <span className="size-2.5 shrink-0 rounded-full" style={{ backgroundColor: colorHex }} />
        <span className="min-w-0 grow">
          <span className="line-clamp-2 wrap-anywhere">{title}</span>
          {isRunning && <span className="text-xs/5 text-green">{t('common.inProgress')}</span>}
          {isOverdue && (
            <span className="text-xs/5 text-gold">
              {day} · {t('common.overdue')}
            </span>
          )}
        </span>
        {isUpcoming && startTime && <span className="shrink-0 text-xs text-soft">{formatTime(startTime)}</span>}
        {!isUpcoming && (
          <span
            className="flex shrink-0 items-center gap-1 rounded-full px-2 text-xs/5 font-semibold text-white motion-safe:animate-pulse"
            style={{ backgroundColor: `color-mix(in srgb, ${colorHex}, black 25%)` }}
          >
            <Zap size={12} fill="currentColor" />
            hyperZELVO
          </span>
        )}
      </button>
    </li>
  )
}
