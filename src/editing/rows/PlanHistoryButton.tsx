import { History } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { formatDateForLocale } from '../../lib/localeText'
import { earlierPlans, unrecordedDeferrals } from '../../sync'
import type { PlannedMoment, Task } from '../../tasks'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { useLanguage } from '../../ui/useLanguage'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { useBackOnPhone } from '../useBackOnPhone'
import { type PlanChange, planChange } from './planChange'
import { smallButton } from './smallButton'

/** Tells how a task was planned before; only where there is something to tell. */
export function PlanHistoryButton({ task, size = 12 }: { task: Task; size?: number }) {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  const button = useRef<HTMLButtonElement>(null)
  const change = planChange(task)
  if (!change && !task.deferrals) return null
  const label = t('task.planHistory')
  return (
    <>
      <button
        ref={button}
        type="button"
        title={label}
        aria-label={label}
        aria-expanded={isOpen}
        onClick={event => {
          event.stopPropagation()
          setOpen(!isOpen)
        }}
        className={smallButton}
      >
        <History size={size} />
      </button>
      {isOpen && <PlanHistoryPopover task={task} change={change} button={button} onClose={() => setOpen(false)} />}
    </>
  )
}

interface PopoverProps {
  task: Task
  change: PlanChange | null
  button: React.RefObject<HTMLButtonElement | null>
  onClose(): void
}

function PlanHistoryPopover({ task, change, button, onClose }: PopoverProps) {
  const panel = useRef<HTMLDivElement>(null)
  useLightDismiss(panel, true, onClose, button)
  useBackOnPhone('tlPlanHistory', onClose)
  useEffect(() => {
    window.addEventListener('resize', onClose, { once: true })
    return () => window.removeEventListener('resize', onClose)
  })
  const { t } = useTranslation()
  // Cards cut off what hangs out of them, and may be half transparent.
  return createPortal(
    <div ref={panel}>
      <AnchoredPanel
        role="dialog"
        aria-label={t('task.planHistory')}
        anchor={button.current}
        side="below"
        className="w-57.5 bg-surface p-3 text-sm text-ink"
      >
        <PlanHistoryDetails task={task} change={change} />
      </AnchoredPanel>
    </div>,
    document.body,
  )
}

function PlanHistoryDetails({ task, change }: { task: Task; change: PlanChange | null }) {
  const { t } = useTranslation()
  const { date, startTime, duration, deferrals = 0 } = task
  const moves = earlierPlans(task).reverse()
  const earlierMoves = unrecordedDeferrals(task)
  return (
    <div className="grid gap-2">
      {change && (
        <dl className="grid gap-2">
          <Entry label={t('task.nowScheduled')}>
            <PlanLine plan={{ date, startTime, duration }} changed={change.changed} />
          </Entry>
          {moves.length > 0 && (
            <Entry label={t('task.movedVia')}>
              {moves.map(move => (
                <PlanLine key={move.at} plan={move} />
              ))}
              {earlierMoves > 0 && <p className="text-soft">{t('task.earlierMoves', { count: earlierMoves })}</p>}
            </Entry>
          )}
          <Entry label={t('task.originallyPlanned')}>
            <PlanLine plan={change.plan} changed={change.changed} />
          </Entry>
        </dl>
      )}
      {deferrals > 0 && <p>{t('task.deferredTimes', { count: deferrals })}</p>}
    </div>
  )
}

const Entry = ({ label, children }: { label: string; children: React.ReactNode }) => (
  <div>
    <dt className="text-soft">{label}</dt>
    <dd>{children}</dd>
  </div>
)

interface PlanLineProps {
  plan: { [Name in keyof PlannedMoment]?: PlannedMoment[Name] | null }
  changed?: Partial<PlanChange['changed']>
}

/** What was changed stands out. */
function PlanLine({ plan: { date, startTime, duration }, changed = {} }: PlanLineProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime } = useAppContext()
  const parts = [
    {
      text:
        date && formatDateForLocale(dayAtNoon(date), { weekday: 'short', month: 'short', day: 'numeric' }, language),
      isChanged: changed.date,
    },
    { text: formatTime(startTime), isChanged: changed.startTime },
    { text: duration && formatDuration(duration, t), isChanged: changed.duration },
  ].filter(part => part.text)
  return (
    <p>
      {parts.map(({ text, isChanged }, index) => (
        <span key={index} className={isChanged ? 'font-semibold' : 'text-soft'}>
          {index > 0 && ' · '}
          {text}
        </span>
      ))}
    </p>
  )
}
