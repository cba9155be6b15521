/*
 * Shows the attempts of one item in a dialog anchored to its card, each as a section that folds
 * out. The item supplies the attempts, and each section derives its times from its own record: the
 * interval of a timed Do, or the moment of creation for an untimed one. Arrow keys, Home and End
 * move the focus between the section headings by reading them from the DOM. Editing isn't done
 * here; the chosen record goes to the caller through onEdit.
 */
import { ChevronRight, Clock, X } from 'lucide-react'
import { type KeyboardEvent, useId, useRef } from 'react'
import { createPortal } from 'react-dom'
import { useAppContext } from '../../core'
import { useDoTexts } from '../../editing'
import { monthAndDay } from '../../lib/dateLabels'
import { formatDuration } from '../../lib/durationText'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'
import { useLanguage } from '../../ui/useLanguage'
import { useLayer } from '../../ui/useLayer'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { useTranslation } from '../../ui/useTranslation'
import type { DoItem } from '../dayModel'
import { writtenMoment } from '../doTimes'
import { RuzaExecutionSummary } from '../RuzaExecutionSummary'
import { type RuzaRecord, ruzaRecordMinutes } from '../records'

interface DoDetailsPopoverProps {
  item: DoItem
  /** The card that was pressed. */
  anchor: HTMLElement
  onClose(): void
  onEdit(record: RuzaRecord): void
  /**
   * When false, no attempt gets an edit button.
   */
  writable: boolean
  /**
   * Ids of records still waiting to be saved; those attempts show a status in place of the edit
   * button.
   */
  pendingIds: string[]
}

/** Every attempt at what a Do belongs to, beside its card. */
export function DoDetailsPopover({ item, anchor, onClose, onEdit, writable, pendingIds }: DoDetailsPopoverProps) {
  const { t } = useTranslation()
  const headingId = useId()
  const panel = useRef<HTMLDivElement>(null)
  // The ref sits on the wrapper inside the portal, so layer and dismissal both work with the same
  // element.
  useLayer(panel, onClose)
  // The card is a plain element and is wrapped to have the shape of a ref. It is passed along
  // because it lies outside the panel.
  useLightDismiss(panel, true, onClose, { current: anchor })
  // The attempts are expected with the latest first, since index 0 is labelled so below.
  const { attempts, record, task } = item

  // Placed in the body, the panel isn't clipped by the scrolling ancestors of the card. React
  // events still bubble to the component's React parents, not to those of the DOM.
  return createPortal(
    <div ref={panel}>
      <AnchoredPanel
        role="dialog"
        aria-labelledby={headingId}
        anchor={anchor}
        side="below"
        className="grid max-h-[calc(100dvh-1rem)] w-102 max-w-[calc(100vw-1rem)] grid-cols-1 gap-3 overflow-y-auto overscroll-contain bg-surface px-4 pt-2 pb-4 text-ink"
        onKeyDown={moveBetweenAttempts}
      >
        <div className="flex items-start gap-2">
          <div className="min-w-0 grow py-1.5">
            <h2 id={headingId} className="font-semibold wrap-anywhere">
              <TitleText title={task?.title ?? record.title} tags="hidden" />
            </h2>
            <p className="text-sm text-soft">{t('ruza.view.executionHistory', { count: attempts.length })}</p>
          </div>
          <IconButton label={t('common.close')} autoFocus onClick={onClose} className="-mr-2">
            <X size={20} />
          </IconButton>
        </div>
        <RuzaExecutionSummary item={item}>
          <div className="grid grid-cols-1">
            {attempts.map((attempt, index) => (
              <Attempt
                key={attempt.id}
                attempt={attempt}
                isLatest={index === 0}
                isOnly={attempts.length === 1}
                isPending={pendingIds.includes(attempt.id)}
                onEdit={writable ? () => onEdit(attempt) : undefined}
              />
            ))}
          </div>
        </RuzaExecutionSummary>
      </AnchoredPanel>
    </div>,
    document.body,
  )
}

/**
 * Handles keys for the whole panel, whichever element in it has the focus. The headings are read
 * anew at each key press, so no refs have to be kept in step with the list.
 */
function moveBetweenAttempts(event: KeyboardEvent<HTMLElement>) {
  const headings = [...event.currentTarget.querySelectorAll('summary')]
  // Gives -1 while the focus is elsewhere, as on the close button; ArrowDown and ArrowUp then both
  // lead to the first heading.
  const at = headings.indexOf(document.activeElement as HTMLElement)
  const last = headings.length - 1
  // Movement stops at the ends and doesn't wrap. With three headings and the last focused,
  // ArrowDown gives min(3, 2) = 2 and ArrowUp gives 1.
  const targets: Partial<Record<string, number>> = {
    ArrowDown: Math.min(at + 1, last),
    ArrowUp: Math.max(at - 1, 0),
    Home: 0,
    End: last,
  }
  const target = targets[event.key]
  // Compared with undefined because 0 is a valid target. Other keys, Tab and Enter among them,
  // keep their usual effect.
  if (target === undefined) return
  // Without this the arrow keys would also scroll the panel.
  event.preventDefault()
  // With no headings, last is -1 and nothing is found there, hence the optional call.
  headings[target]?.focus()
}

interface AttemptProps {
  attempt: RuzaRecord
  isLatest: boolean
  /**
   * A single attempt starts unfolded, since there is nothing to choose between.
   */
  isOnly: boolean
  isPending: boolean
  /** Absent where nothing can be written. */
  onEdit?(): void
}

function Attempt({ attempt, isLatest, isOnly, isPending, onEdit }: AttemptProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime } = useAppContext()
  const { progressOf } = useDoTexts()
  const { date, startTime, endDate, endTime, planSnapshot, source } = attempt
  // Null marks a Do without an interval and decides below between its own times and the recorded
  // moment.
  const minutes = ruzaRecordMinutes(attempt)
  // Used for the heading of an untimed Do and for the completion line, which may also stand under
  // a timed one.
  const recorded = writtenMoment(attempt.createdAt)
  const day = (date: string) => monthAndDay(date, 'short', language)
  // The end names its day only when that differs from the start. From 23:30 on 1 May to 00:15 on 2
  // May, the day stands before 00:15; within one day the time stands alone.
  const end = [endDate && endDate !== date && day(endDate), formatTime(endTime)].filter(Boolean).join(' ')
  // An untimed Do shows a single time, and the end computed above goes unused.
  const time = minutes === null ? formatTime(recorded.time) : `${formatTime(startTime)}–${end}`

  // React sets open again only when isOnly changes, so a section that was folded by hand stays so
  // through other renders. A pending attempt offers no editing until its save is settled.
  return (
    <details open={isOnly} className="group border-t first:border-t-0">
      <summary className="-mx-2 flex min-h-touch cursor-pointer items-center gap-1.5 rounded-md px-2 py-1 hover:bg-well">
        <ChevronRight size={16} className="shrink-0 text-soft group-open:rotate-90" />
        <span className="grow">
          {isLatest && `${t('ruza.view.latestShort')} · `}
          {progressOf(attempt.progress)}
        </span>
        <span className="text-right text-sm text-soft">
          {day(minutes === null ? recorded.date : date)} · {time}
        </span>
      </summary>
      <div className="grid grid-cols-1 gap-1 pt-1 pb-3 pl-5.5 text-sm">
        <p className="wrap-anywhere">
          <TitleText title={attempt.title} tags="hidden" />
        </p>
        <p className="text-soft">
          {t('ruza.view.sourceLabel')}
          {t('common.colon')}
          {t(`ruza.view.source.${source}`)}
        </p>
        {minutes !== null && (
          <p className="flex items-center gap-1.5 text-soft">
            <Clock size={14} className="shrink-0" />
            {formatDuration(minutes, t)}
          </p>
        )}
        {attempt.timingBasis === 'planDuration' && <p className="text-soft">{t('ruza.view.inferredPlanDuration')}</p>}
        {source === 'completion' && (
          <p className="text-soft">
            {t('ruza.view.completedAt', { time: `${day(recorded.date)} ${formatTime(recorded.time)}` })}
          </p>
        )}
        <p className="text-soft">
          {planSnapshot
            ? `${t('ruza.view.capturedPlan')}${t('common.colon')}${day(planSnapshot.date)} ${formatTime(planSnapshot.startTime)} · ${formatDuration(planSnapshot.duration, t)}`
            : t('ruza.view.noTimedPlan')}
        </p>
        {isPending && <p role="status">{t('ruza.view.pendingSave')}</p>}
        {!isPending && onEdit && (
          <Button className="mt-1 justify-self-start" onClick={onEdit}>
            {t('common.edit')}
          </Button>
        )}
      </div>
    </details>
  )
}
