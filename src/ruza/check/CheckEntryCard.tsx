/*
 * Shows one entry of the check as a card: its title, the plan beside the sessions that were
 * recorded, then chips and timings from the comparison, and last the steps passed in as children.
 * Texts for times come from the caller's texts, those for progress from useDoTexts. The card
 * changes nothing itself; its one action, opening the notes, is handed up through onOpenNotes.
 */
import { NotebookText } from 'lucide-react'
import type { ReactNode } from 'react'
import { useDoTexts } from '../../editing'
import { displayTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { untimedDoPoint } from '../doTimes'
import type { RuzaRecord } from '../records'
import { describeSummaryChips, describeTimingRows } from '../summary'
import { CheckTitle } from './CheckTitle'
import type { CheckEntry } from './nextSteps'
import type { CheckTexts } from './useCheckTexts'

interface CheckEntryCardProps {
  entry: CheckEntry
  texts: CheckTexts
  /** Off where a Do that can't be read may belong to it. */
  isCompared: boolean
  /**
   * The notes button needs this as well as the entry's sourceTask and noteKey; if one is lacking,
   * it isn't drawn.
   */
  onOpenNotes?(task: Task): void
  children: ReactNode
}

/** What was planned, and beside it what was done. */
export function CheckEntryCard({ entry, texts, isCompared, onOpenNotes, children }: CheckEntryCardProps) {
  const { t } = useTranslation()
  const { progressOf } = useDoTexts()
  const { title, task, plan, sessions, sourceTask, noteKey, latestAttempt, labels, comparison } = entry
  // An unreadable Do could change the result, so without isCompared no chips or timings are
  // claimed. The plan and the sessions are listed all the same.
  const chips = isCompared ? describeSummaryChips(labels, comparison, t) : []
  // Rows without a state have no comparison to tell and are dropped, which may leave the whole
  // line out.
  const timing = isCompared ? describeTimingRows(comparison, t).filter(({ state }) => state) : []
  return (
    <li data-row className="grid gap-2 rounded-lg border p-3">
      <CheckTitle title={title} task={task}>
        {sourceTask && noteKey && onOpenNotes && (
          <IconButton
            label={`${t('task.notes')}${t('common.colon')}${displayTitle(title)}`}
            title={t('task.notes')}
            className="-my-2 -mr-1"
            onClick={() => onOpenNotes(sourceTask)}
          >
            <NotebookText size={18} />
          </IconButton>
        )}
      </CheckTitle>
      <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1">
        <dt className="text-soft">{t('ruza.view.plan')}</dt>
        <dd>{plan ? texts.planText(plan) : t('ruza.view.noTimedPlan')}</dd>
        <dt className="text-soft">{t('ruza.check.actual')}</dt>
        <dd>
          <ol>
            {sessions.map((record, index) => (
              <Session key={record.id} record={record} texts={texts} number={sessions.length > 1 ? index + 1 : null} />
            ))}
          </ol>
          {sessions.length > 1 && latestAttempt && (
            <p className="text-soft">
              {t('ruza.view.latestShort')}
              {t('common.colon')}
              {progressOf(latestAttempt.progress)}
            </p>
          )}
        </dd>
      </dl>
      {chips.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {chips.map(chip => (
            <li key={chip.key} title={chip.title} className="rounded-sm bg-well px-2 py-0.5 text-sm">
              {chip.text}
            </li>
          ))}
        </ul>
      )}
      {timing.length > 0 && <p className="text-sm text-soft">{timing.map(({ text }) => text).join(' · ')}</p>}
      <div className="flex flex-wrap items-center gap-1 empty:hidden">{children}</div>
    </li>
  )
}

/**
 * One recorded session as a line. The number counts from 1 and is null for a lone session, where
 * it would tell nothing.
 */
function Session({ record, texts, number }: { record: RuzaRecord; texts: CheckTexts; number: number | null }) {
  const { t } = useTranslation()
  const { progressOf } = useDoTexts()
  // Only a record whose source is a completion can get the line about when it was completed;
  // others skip the lookup.
  const completed = record.source === 'completion' ? untimedDoPoint(record) : null
  // Absent parts are filtered out before joining, so a lone session starts with its time and not
  // with a stray dot. Of two sessions, the second starts with its number 2.
  const parts = [
    number && t('ruza.check.session', { number }),
    record.timing === 'timed' ? texts.doText(record) : t('ruza.check.untimed'),
    progressOf(record.progress),
  ]
  return (
    <li>
      {parts.filter(Boolean).join(' · ')}
      {completed && (
        <span className="block text-sm text-soft">
          {t('ruza.view.completedAt', { time: texts.momentText(completed.date, completed.time) })}
        </span>
      )}
      {record.timingBasis === 'planDuration' && (
        <span className="block text-sm text-soft">{t('ruza.view.inferredPlanDuration')}</span>
      )}
    </li>
  )
}
