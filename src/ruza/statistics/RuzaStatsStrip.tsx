/*
 * Sums up the selected day in a row of tiles, with a button that opens the full statistics. The
 * day's report passes through createRuzaTotal although it is a single one, so that the tiles read
 * the same shape as the panel of the dialog. Until the data is there, nothing is rendered.
 * DayTiles turns the figures into texts and keeps no state.
 */
import { ChartNoAxesColumn, CircleCheckBig, Clock, Flag, Hourglass, type LucideIcon, Play } from 'lucide-react'
import { useMemo, useState } from 'react'
import { fetchedScreen, useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { FigureTile } from '../../ui/FigureTile'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { createRuzaTotal, type RuzaScopeReport } from './mergeReports'
import { useFigureTexts } from './useFigureTexts'
import { useRuzaStatisticsData } from './useRuzaStatisticsData'

/**
 * The string has to match the name under which the module exports the component.
 */
const RuzaStatisticsDialog = fetchedScreen(() => import('./RuzaStatisticsDialog'), 'RuzaStatisticsDialog')

/** How the selected day went, and the way to all other figures. */
export function RuzaStatsStrip() {
  const { t } = useTranslation()
  const date = toDateKey(useAppContext().selectedDate)
  const data = useRuzaStatisticsData()
  // Built again when the data or the date changes, not on other renders such as the opening of the
  // dialog.
  const stats = useMemo(() => data && createRuzaTotal(data.buildReport(date)).report(), [data, date])
  // Holds the date for which the dialog was opened instead of a flag: once another day is
  // selected, the two differ and the dialog is gone.
  const [openDate, setOpenDate] = useState<string>()
  // Has to stay below the hooks, which React needs in the same order on every render.
  if (!stats) return null
  return (
    <div className="ml-auto flex min-w-0 items-center">
      <DayTiles date={date} stats={stats} />
      <IconButton label={t('ruza.statistics.button')} aria-haspopup="dialog" onClick={() => setOpenDate(date)}>
        <ChartNoAxesColumn size={20} />
      </IconButton>
      {openDate === date && <RuzaStatisticsDialog onClose={() => setOpenDate(undefined)} />}
    </div>
  )
}

interface Tile {
  name: string
  icon: LucideIcon
  label: string
  value: string
  hint: string
  /** Hides it where there is no room. */
  className?: string
}

function DayTiles({ date, stats }: { date: string; stats: RuzaScopeReport }) {
  const { t } = useTranslation()
  const { count, minutes, ratio, compared } = useFigureTexts()
  const { native, recordedMinutes, untimedCount, inferredCount, groupCount, comparison } = stats
  const { start, finish, duration, comparableCount, excludedCount } = comparison ?? {}
  // Unreadable records make the comparison null, so the usual sentence would lack its counts. The
  // number of those records is given instead, in the title of every tile.
  const scope =
    stats.invalidCount > 0
      ? t('ruza.view.invalidRecords', { count: stats.invalidCount })
      : t('ruza.stats.scope', {
          comparable: count(comparableCount),
          total: count(groupCount),
          untimed: count(untimedCount),
        })
  // Leaves out the late ones, as they are the value of the tile itself.
  const timing = (tally: typeof start) =>
    t('ruza.stats.breakdownTiming', { early: count(tally?.early), on: count(tally?.onTime) })
  const comparisonHint = (breakdown: string) =>
    `${t('ruza.stats.comparisonScope')}\n${breakdown} · ${t('ruza.stats.notCompared', { excluded: count(excludedCount) })}`
  // These two also go into the title of the whole group, where they can be read while their tiles
  // are hidden.
  const lateFinishes = compared(finish?.late, comparableCount)
  const longer = compared(duration?.longer, comparableCount)
  // As room shrinks, finish and duration go below xl, start below lg and time below 58rem. The
  // first tile has no className and stays.
  const tiles: Tile[] = [
    {
      name: 'native',
      icon: CircleCheckBig,
      label: t('ruza.stats.native'),
      value: ratio(native.completed, native.total),
      hint: t('ruza.stats.nativeScope'),
    },
    {
      name: 'time',
      className: 'max-[58rem]:hidden',
      icon: Clock,
      label: t('ruza.stats.recorded'),
      value: minutes(recordedMinutes),
      hint: `${t('ruza.stats.timeScope')} ${t('ruza.stats.timeDetails', {
        planned: minutes(native.plannedMinutes),
        untimed: count(untimedCount),
        inferred: count(inferredCount),
      })}`,
    },
    {
      name: 'start',
      className: 'max-lg:hidden',
      icon: Play,
      label: t('ruza.stats.lateStart'),
      value: compared(start?.late, comparableCount),
      hint: comparisonHint(timing(start)),
    },
    {
      name: 'finish',
      className: 'max-xl:hidden',
      icon: Flag,
      label: t('ruza.stats.lateFinish'),
      value: lateFinishes,
      hint: comparisonHint(timing(finish)),
    },
    {
      name: 'duration',
      className: 'max-xl:hidden',
      icon: Hourglass,
      label: t('ruza.stats.longer'),
      value: longer,
      hint: comparisonHint(
        t('ruza.stats.breakdownDuration', { early: count(duration?.shorter), on: count(duration?.onEstimate) }),
      ),
    },
  ]
  // The data attributes are empty for an unknown figure, which keeps it apart from a real 0.
  return (
    <fieldset
      aria-label={t('ruza.stats.title')}
      title={`${scope}\n${t('ruza.stats.secondary', { finish: lateFinishes, longer })}`}
      data-ruza-stats-date={date}
      data-recorded-minutes={recordedMinutes ?? ''}
      data-comparable-groups={comparableCount ?? ''}
      className="flex min-w-0 items-end gap-4 overflow-x-auto px-2 max-lg:pr-0 max-half:pl-0.5 [scrollbar-width:none] 2xl:gap-6 2xl:px-4"
    >
      {tiles.map(({ name, value, hint, ...tile }) => (
        <FigureTile key={name} title={`${hint}\n${scope}`} {...tile}>
          {value}
        </FigureTile>
      ))}
    </fieldset>
  )
}
