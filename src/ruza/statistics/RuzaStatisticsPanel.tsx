/*
 * Lays out a finished report as sections of tiles, lines of detail and a table by priority. The
 * panel hands the same summary to two memoized halves, of which the lower one is mounted later.
 * The halves pick figures from the summary and have useFigureTexts turn them into text, so
 * Section, Tiles and Details deal with nothing but strings and nodes. One figure is worked out
 * here because it depends on the clock: the plans that have ended without a Do.
 */
import { Info, TriangleAlert } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import { useAppContext } from '../../core'
import { civilDateMinutes, minuteOfDay, toDateKey } from '../../lib/civilDate'
import { useReach } from '../../ui/useReach'
import { useTranslation } from '../../ui/useTranslation'
import { priorityBuckets } from './dayReport'
import type { RuzaScopeReport } from './mergeReports'
import { useFigureTexts } from './useFigureTexts'

interface SummaryProps {
  summary: RuzaScopeReport
}

/** All figures of one or several days. The lower half follows between the next frames. */
export const RuzaStatisticsPanel = memo(function RuzaStatisticsPanel({ summary }: SummaryProps) {
  // While this is 1, the upper half stands alone. As both halves are memoized on the summary, the
  // render that adds the lower one doesn't repeat the upper one.
  const halves = useReach(2, 1, 1)
  return (
    <div className="grid grid-cols-1 gap-6">
      <UpperHalf summary={summary} />
      {halves > 1 && <LowerHalf summary={summary} />}
    </div>
  )
})

const UpperHalf = memo(function UpperHalf({ summary }: SummaryProps) {
  const { t } = useTranslation()
  const { thisMinute } = useAppContext()
  const { count, minutes, ratio, compared } = useFigureTexts()
  const { native, comparison } = summary
  // The comparison is null when the ledger has unreadable records. The empty object then leaves
  // these four undefined, and the tiles keep their places with the text for an unknown figure.
  const { start, finish, duration, comparableCount } = comparison ?? {}
  // Minutes of the date plus minutes of the day, to be on one scale with the ends of the plans,
  // which can lie on several days.
  const now = (civilDateMinutes(toDateKey(thisMinute)) ?? 0) + minuteOfDay(thisMinute)
  // A plan counts from the very minute it ends: with ends at 600 and 660 minutes into today and
  // the clock at 600, one counts. Filtering here lets the number grow with the clock while the
  // report stays the same. It is undefined where idlePlanEnds is null.
  const noDoCount = summary.idlePlanEnds?.filter(end => end <= now).length

  // With unreadable records the task counts still hold, but recorded time and comparisons are
  // unknown, which the warning at the top accounts for.
  return (
    <>
      {summary.invalidCount > 0 && (
        <p role="status" className="flex items-center gap-2 rounded-md bg-gold/15 px-3 py-2 text-sm">
          <TriangleAlert size={16} className="shrink-0" />
          {t('ruza.statistics.invalid')}
        </p>
      )}
      <Section title={t('ruza.statistics.overview')} hint={t('ruza.statistics.taskScope')}>
        <Tiles
          figures={[
            [t('ruza.stats.native'), ratio(native.completed, native.total)],
            [t('ruza.stats.recorded'), minutes(summary.recordedMinutes)],
            [t('ruza.statistics.noDo'), count(noDoCount)],
            [t('ruza.statistics.compared'), ratio(comparableCount, summary.groupCount)],
          ]}
        />
        <Details>
          {t('ruza.stats.timeDetails', {
            planned: minutes(native.plannedMinutes),
            untimed: count(summary.untimedCount),
            inferred: count(summary.inferredCount),
          })}
        </Details>
      </Section>
      <Section title={t('ruza.statistics.comparison')}>
        <Tiles
          figures={[
            [t('ruza.stats.lateStart'), compared(start?.late, comparableCount)],
            [t('ruza.stats.lateFinish'), compared(finish?.late, comparableCount)],
            [t('ruza.stats.longer'), compared(duration?.longer, comparableCount)],
            [t('ruza.statistics.withinPlan'), compared(comparison?.withinPlan, comparableCount)],
          ]}
        />
        {comparison && (
          <Details>
            {t('ruza.stats.breakdownTiming', { early: count(start?.early), on: count(start?.onTime) })}
            {' · '}
            {t('ruza.stats.breakdownDuration', { early: count(duration?.shorter), on: count(duration?.onEstimate) })}
          </Details>
        )}
      </Section>
    </>
  )
})

/**
 * The figures on execution have two units: progress counts Dos, while single, split and contexts
 * count groups. Three Dos in one group of three attempts are three records but one split, so the
 * numbers needn't add up to each other.
 */
const LowerHalf = memo(function LowerHalf({ summary }: SummaryProps) {
  const { t } = useTranslation()
  const { count, minutes } = useFigureTexts()
  // The first two can be null, for which the code below uses optional access. The other two are
  // counted anew by report() and are there even when they are all 0.
  const { comparison, changes, progress, contexts } = summary
  // Joins labels and counts into one line, so that 2 and 1 read like "mostly: 2 · partial: 1" with
  // the colon of the translation.
  const pairs = (named: [string, number][]) =>
    named.map(([label, value]) => `${label}${t('common.colon')}${count(value)}`).join(' · ')

  // The gap tile is left out where gapMinutes is null, which is so once a second day was added or
  // when a day has no measured sessions. A gap of 0 is shown. The other tiles stay even if their
  // figure is unknown.
  return (
    <>
      <Section title={t('ruza.statistics.execution')}>
        <Tiles
          figures={[
            [t('ruza.statistics.doRecords'), count(summary.doCount)],
            [t('ruza.statistics.single'), count(summary.single)],
            [t('ruza.statistics.split'), count(summary.split)],
            [t('common.completed'), count(progress.completed)],
          ]}
        />
        <Details>
          {pairs([
            [t('ruza.view.progress.mostly'), progress.mostly],
            [t('ruza.view.progress.partial'), progress.partial],
            [t('ruza.view.progress.started'), progress.started],
            [t('ruza.statistics.noPlan'), contexts.noPlan],
          ])}
        </Details>
      </Section>
      <Section title={t('ruza.statistics.planChanges')}>
        <Tiles
          figures={[
            [t('ruza.statistics.changed'), count(changes?.changed)],
            [t('ruza.statistics.startChanged'), count(changes?.start)],
            [t('ruza.statistics.finishChanged'), count(changes?.finish)],
            [t('ruza.statistics.durationChanged'), count(changes?.duration)],
          ]}
        />
        {changes && (
          <Details>
            {pairs([
              [t('ruza.statistics.unchanged'), changes.unchanged],
              [t('ruza.statistics.unknown'), changes.unknown],
            ])}
          </Details>
        )}
      </Section>
      <Section title={t('ruza.statistics.priority')}>
        <PriorityTable priorities={summary.priorities} />
      </Section>
      <Section title={t('ruza.statistics.timing')} hint={t('ruza.statistics.timingScope')}>
        <Tiles
          figures={[
            [t('ruza.view.overlapLabel'), minutes(summary.overlapMinutes)],
            [t('ruza.statistics.insidePlan'), minutes(comparison?.insideMinutes)],
            [t('ruza.statistics.outsidePlan'), minutes(comparison?.outsideMinutes)],
            [t('ruza.statistics.maxSpan'), minutes(summary.maxSpanMinutes)],
            [t('ruza.statistics.maxLateStart'), minutes(summary.maxStart)],
            [t('ruza.statistics.maxLateFinish'), minutes(summary.maxFinish)],
            [t('ruza.statistics.maxOverrun'), minutes(summary.maxLonger)],
            ...(summary.gapMinutes === null
              ? []
              : [[t('ruza.view.gapLabel'), minutes(summary.gapMinutes)] satisfies Figure]),
          ]}
        />
      </Section>
    </>
  )
})

interface SectionProps {
  title: string
  /** What exactly is counted. */
  hint?: string
  children: ReactNode
}

/**
 * With a hint, the heading becomes the summary of a native details element, which opens and closes
 * without any state here. The info icon takes the place of the browser's marker, which list-none
 * removes.
 */
function Section({ title, hint, children }: SectionProps) {
  const heading = <h3 className="text-sm font-semibold text-soft uppercase">{title}</h3>
  return (
    <section className="grid grid-cols-1 gap-2">
      {hint ? (
        <details>
          <summary title={hint} className="flex w-fit cursor-pointer list-none items-center gap-2 rounded-sm">
            {heading}
            <Info size={16} className="text-soft" />
          </summary>
          <p className="pt-1 text-sm text-soft">{hint}</p>
        </details>
      ) : (
        heading
      )}
      {children}
    </section>
  )
}

/**
 * The value is finished text, so unknown figures have to be put into words before they get here.
 * Tiles uses the label as the React key, so the labels within one list must differ.
 */
type Figure = [label: string, value: string]

const Tiles = ({ figures }: { figures: Figure[] }) => (
  <dl className="grid grid-cols-2 gap-2 lg:grid-cols-4">
    {figures.map(([label, value]) => (
      <div key={label} className="flex flex-col justify-between rounded-md bg-well px-3 py-2">
        <dt className="text-sm/5 text-soft">{label}</dt>
        <dd className="text-lg/7 font-semibold tabular-nums">{value}</dd>
      </div>
    ))}
  </dl>
)

const Details = ({ children }: { children: ReactNode }) => <p className="text-sm text-soft">{children}</p>

/**
 * Has a row for each bucket, also for those without tasks. The minutes needn't add up to the total
 * of the day: a high Do from 9:00 to 10:00 and a low one from 9:30 to 10:30 give 60 each, but 90
 * together.
 */
function PriorityTable({ priorities }: Pick<RuzaScopeReport, 'priorities'>) {
  const { t } = useTranslation()
  const { count, minutes, ratio } = useFigureTexts()
  // In the order of the cells below, so a column moved here must be moved there as well.
  const columns = [t('common.completed'), t('ruza.stats.recorded'), t('ruza.statistics.compared')]
  return (
    <table className="w-full text-right text-sm tabular-nums [&_:is(td,th)]:py-1.5 [&_:is(td,thead_th)]:pl-2">
      <thead>
        <tr className="border-b text-soft">
          <th className="sr-only">{t('ruza.statistics.priority')}</th>
          {columns.map(column => (
            <th key={column} scope="col" className="font-normal">
              {column}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {priorityBuckets.map(bucket => {
          // The first two go by the current task, the last two by the source task of Dos and
          // captured plans. A row can therefore show minutes beside a total of 0.
          const { completed, total, recordedMinutes, comparable } = priorities[bucket]
          return (
            <tr key={bucket} className="border-b last:border-0">
              <th scope="row" className="text-left font-normal">
                {t(`ruza.statistics.priority_${bucket}`)}
              </th>
              <td>{ratio(completed, total)}</td>
              <td>{minutes(recordedMinutes)}</td>
              <td>{count(comparable)}</td>
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}
