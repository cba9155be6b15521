import { Check } from 'lucide-react'
import { useRef, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { minuteOfDay, minutesToTime } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { completionOn, type HyperZelvoSession, sessionConfigOf, sessionItem } from '../../routines'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { FigureList, FigureRow } from '../../ui/FigureList'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { useTranslation } from '../../ui/useTranslation'
import { SessionIcon } from './SessionIcon'

/** A session that was held, with what came of it behind its check mark. */
export function DoneFocusSession({ session }: { session: HyperZelvoSession }) {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  const frame = useRef<HTMLDivElement>(null)
  useLightDismiss(frame, isOpen, () => setOpen(false))
  const { title, colorHex } = sessionItem(session)
  return (
    <div ref={frame} className="size-full">
      <div
        title={title}
        className="flex size-full items-center gap-1 rounded-sm px-1.5 text-xs/4"
        style={{ backgroundColor: `color-mix(in srgb, ${colorHex} 60%, transparent)` }}
      >
        <SessionIcon session={session} size={12} />
        <span className="grow truncate line-through">{title}</span>
        <button
          type="button"
          aria-label={t('focus.sessionComplete')}
          title={t('focus.sessionComplete')}
          aria-expanded={isOpen}
          onClick={event => {
            event.stopPropagation()
            setOpen(!isOpen)
          }}
          className="relative shrink-0 after:absolute after:-inset-1 pointer-coarse:after:-inset-3"
        >
          <Check size={12} />
        </button>
      </div>
      {isOpen && (
        <AnchoredPanel anchor={frame.current} side="below" className="min-w-44 bg-surface p-3 text-sm">
          <p
            className="mb-1 flex items-center gap-1.5 font-semibold"
            style={{ color: `color-mix(in oklab, ${colorHex} 45%, var(--color-ink))` }}
          >
            <SessionIcon session={session} size={16} />
            {title}
          </p>
          <SessionFigures session={session} />
        </AnchoredPanel>
      )}
    </div>
  )
}

/** What the record of the session's end says, as far as it says it. */
function SessionFigures({ session: { project, date } }: { session: HyperZelvoSession }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  const config = sessionConfigOf(project)
  const completion = config && completionOn(config, date, isVisibleForUser)
  const figure = (name: string) => Number(completion?.[name]) || 0
  const completedAt = completion?.completedAt
  return (
    <FigureList>
      <FigureRow label={t('common.completed')}>
        {typeof completedAt === 'string' && formatTime(minutesToTime(minuteOfDay(new Date(completedAt))))}
      </FigureRow>
      <FigureRow label={t('frames.allTasks')}>
        {figure('tasksTotal') > 0 && `${figure('tasksCompleted')}/${figure('tasksTotal')}`}
      </FigureRow>
      <FigureRow label={t('common.duration')}>
        {figure('elapsedSeconds') > 0 && formatDuration(figure('elapsedSeconds') / 60, t)}
      </FigureRow>
      <FigureRow label={t('focus.pomodoroCycles')}>{figure('cycleCount') > 0 && figure('cycleCount')}</FigureRow>
    </FigureList>
  )
}
