/*
 * Shows how the Dos of one item went in two sections, one for time and one for completion. The
 * describe functions turn the labels and the comparison into chips, timing rows and measured rows;
 * the code here chooses which of them appear, gives them labels by key and adds hints where the
 * figures rest on estimated or untimed attempts. It keeps no state, so what is shown follows from
 * the item at each render.
 */
import { CircleCheck, Clock, type LucideIcon } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { useDoTexts } from '../editing'
import { FigureList, FigureRow } from '../ui/FigureList'
import { useTranslation } from '../ui/useTranslation'
import type { DoItem } from './dayModel'
import { describeMeasuredRows, describeSummaryChips, describeTimingRows } from './summary'

interface RuzaExecutionSummaryProps {
  item: Pick<DoItem, 'attempts' | 'latestAttempt' | 'labels' | 'comparison' | 'comparisonMeta'>
  /** Stands at the end, below how far the task came. */
  children: ReactNode
}

/**
 * Looked up by the key of a timing row, so a new kind of row needs its label here too.
 */
const timingLabels = {
  start: 'ruza.view.timeStartLabel',
  finish: 'ruza.view.timeFinishLabel',
  duration: 'ruza.view.timeDurationLabel',
} as const

/**
 * The same for measured rows, whose keys are looked up without a fallback.
 */
const measureLabels = {
  recordedMinutes: 'ruza.view.recordedLabel',
  elapsedMinutes: 'ruza.view.elapsedLabel',
  gapMinutes: 'ruza.view.gapLabel',
  overlapMinutes: 'ruza.view.overlapLabel',
} as const

/** How the Dos of a task went: their times beside the plan, and how far it came. */
export function RuzaExecutionSummary({ item, children }: RuzaExecutionSummaryProps) {
  const { t } = useTranslation()
  const { progressOf } = useDoTexts()
  const { attempts, latestAttempt, labels, comparison, comparisonMeta } = item
  const chips = describeSummaryChips(labels, comparison, t)
  // Rows without a state are left out of the list below, yet still count when the short note for
  // no attempts is decided.
  const timing = describeTimingRows(comparison, t)
  const measured = describeMeasuredRows(comparison, comparisonMeta, t)
  const { hasEstimatedAttempts, hasUntimedAttempts } = comparisonMeta
  // One estimated or one untimed attempt is enough. It brings the hint that only measured times
  // count, provided there are measured rows, and it holds back the short note for no attempts: a
  // single untimed Do with no figures gets neither.
  const isPartial = hasEstimatedAttempts || hasUntimedAttempts
  // Where there is nothing to compare, the chips say why.
  const compared = timing.flatMap(row => (row.state ? { ...row, label: timingLabels[row.key] } : []))

  return (
    <>
      <Section icon={Clock} heading={t('ruza.view.timeAxis')}>
        {chips.length > 0 && (
          <p className="flex flex-wrap gap-1.5">
            {chips.map(({ key, text, title }) => (
              <span key={key} title={title} className="rounded-full bg-well px-2.5 text-sm">
                {text}
              </span>
            ))}
          </p>
        )}
        {compared.length > 0 && (
          <FigureList>
            {compared.map(({ key, label, text }) => (
              <FigureRow key={key} label={t(label)}>
                {text}
              </FigureRow>
            ))}
          </FigureList>
        )}
        {hasEstimatedAttempts && <p className="text-sm text-soft">{t('ruza.view.inferredHint')}</p>}
        {isPartial && measured.length > 0 && <p className="text-sm text-soft">{t('ruza.view.measuredOnly')}</p>}
        {measured.length > 0 && (
          <FigureList>
            {measured.map(({ key, text }) => (
              <FigureRow key={key} label={t(measureLabels[key])}>
                {text}
              </FigureRow>
            ))}
          </FigureList>
        )}
        {chips.length + timing.length + measured.length === 0 && !isPartial && <p>{t('ruza.view.noAttemptsShort')}</p>}
      </Section>
      <Section icon={CircleCheck} heading={t('ruza.view.completionAxis')}>
        {latestAttempt && (
          <p>
            {t('ruza.view.latestShort')}
            {t('common.colon')}
            {progressOf(latestAttempt.progress)}
          </p>
        )}
        {attempts.length === 0 && <p>{t('ruza.view.noAttempts')}</p>}
        {children}
      </Section>
    </>
  )
}

interface SectionProps {
  icon: LucideIcon
  heading: string
  children: ReactNode
}

/**
 * The icon is renamed because JSX takes a lower-case tag for an HTML element. useId gives each
 * section its own heading id, so aria-labelledby can't point at the heading of another.
 */
function Section({ icon: Icon, heading, children }: SectionProps) {
  const headingId = useId()
  return (
    <section aria-labelledby={headingId} className="grid grid-cols-1 gap-2 border-t pt-3">
      <h3 id={headingId} className="flex items-center gap-2 font-semibold">
        <Icon size={16} className="shrink-0 text-soft" />
        {heading}
      </h3>
      {children}
    </section>
  )
}
