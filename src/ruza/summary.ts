/*
 * Turns a finished comparison into translated rows and chips, without comparing anything itself.
 * Timing rows need complete times, while measured rows fall back to the part that has them. A Do
 * without times therefore replaces the timing rows by a single notice and puts a chip in front of
 * the others.
 */
import type { TFunction } from 'i18next'
import { formatDuration } from '../lib/durationText'
import type { AttemptsComparison, ComparisonFlag, DurationComparison, RuzaComparison, Timing } from './comparison'

// What the comparison of a plan with its Dos says in words.

/** Without a sign, which is in the words around it. */
export function formatOffsetAmount(minutes: number | null, t: TFunction): string {
  // Rounds before the unit is chosen, so 59.6 is written as an hour and not as 60 minutes. Null
  // counts as 0.
  const amount = Math.abs(Math.round(minutes ?? 0))
  if (amount < 60) return t('ruza.view.offsetMinutes', { minutes: amount })
  if (amount < 1440) return formatDuration(amount, t)
  // From a day on, minutes are dropped: 1530 gives 1 day and 1 hour, 1470 just 1 day.
  const [days, hours] = [Math.floor(amount / 1440), Math.floor((amount % 1440) / 60)]
  return t(hours ? 'ruza.view.offsetDaysHours' : 'ruza.view.offsetDays', { days, hours })
}

type TimingRow =
  | { key: 'start' | 'finish' | 'duration'; text: string; state: Timing | DurationComparison }
  /** The only row: why there is nothing to compare. */
  | { key: 'incomplete' | 'notStarted' | 'unplanned'; text: string; state?: undefined }

/**
 * The order of the checks decides which reason is given: a missing time comes before a plan not
 * started, and that before no plan.
 */
export function describeTimingRows(comparison: RuzaComparison | null, t: TFunction): TimingRow[] {
  if (!comparison) return []
  const { startTiming, finishTiming, durationComparison, metrics } = comparison
  if (metrics.untimedAttemptCount > 0) return [{ key: 'incomplete', text: t('ruza.view.timeIncomplete') }]
  if (comparison.notStarted) return [{ key: 'notStarted', text: t('ruza.view.summary.notStarted') }]
  if (comparison.planContext === 'noPlan') return [{ key: 'unplanned', text: t('ruza.view.summary.unplanned') }]
  if (!startTiming || !finishTiming || !durationComparison) return []
  // The sign can go because the key holds the direction: -45 with "early" reads "Started 45 min
  // early".
  const by = (minutes: number | null) => ({ amount: formatOffsetAmount(minutes, t) })
  return [
    {
      key: 'start',
      state: startTiming,
      text: t(`ruza.view.timeStart.${startTiming}`, by(metrics.startOffsetMinutes)),
    },
    {
      key: 'finish',
      state: finishTiming,
      text: t(`ruza.view.timeFinish.${finishTiming}`, by(metrics.finishOffsetMinutes)),
    },
    {
      key: 'duration',
      state: durationComparison,
      text: t(`ruza.view.timeDuration.${durationComparison}`, by(metrics.durationDifferenceMinutes)),
    },
  ]
}

/**
 * Also the order of the rows.
 */
const measures = ['recordedMinutes', 'elapsedMinutes', 'gapMinutes', 'overlapMinutes'] as const

/** What was measured of a task's Dos, be it only a part of them. */
export function describeMeasuredRows(
  comparison: RuzaComparison | null,
  { measured, measuredComparison }: AttemptsComparison,
  t: TFunction,
) {
  // With a Do that has no times, the comparison of the timed ones is used; without either
  // comparison, the bare measurements.
  const ofAll = comparison?.metrics.untimedAttemptCount ? measuredComparison : comparison
  const metrics: Partial<Record<(typeof measures)[number], number | null>> = ofAll?.metrics ?? measured
  return measures.flatMap(key => {
    const minutes = metrics[key] ?? null
    // Only null drops a row; a gap of 0 minutes is known and stays.
    return minutes === null ? [] : { key, minutes, text: t(`ruza.view.${key}`, { minutes }) }
  })
}

interface SummaryChip {
  key: ComparisonFlag | 'timeIncomplete'
  text: string
  title?: string
}

export function describeSummaryChips(
  flags: ComparisonFlag[],
  comparison: RuzaComparison | null,
  t: TFunction,
): SummaryChip[] {
  // A late start wins over a late finish: 09:10–10:00 beside a plan from 09:00 says "Started
  // late", 09:00–11:30 says "Finished late".
  const late = !comparison ? 'late' : comparison.startTiming === 'late' ? 'startedLate' : 'finishedLate'
  const chips: SummaryChip[] = flags.map(key => ({
    key,
    text: t(`ruza.view.summary.${key === 'late' ? late : key}`),
  }))
  if (!comparison?.metrics.untimedAttemptCount) return chips
  const [text, title] = [t('ruza.view.timeIncompleteShort'), t('ruza.view.timeIncomplete')]
  return [{ key: 'timeIncomplete', text, title }, ...chips]
}
