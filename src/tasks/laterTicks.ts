import type { RecurringTask } from './records'

type Ticks = Pick<RecurringTask, 'completedDates' | 'completedDatesTimestamps'>

/** One of two copies of a series, with what was ticked later in the other: a new rule must not undo what was done. */
export function withLaterTicks<Series extends Ticks>(series: Series, other: Ticks): Series {
  const stamps = series.completedDatesTimestamps ?? {}
  const later = Object.entries(other.completedDatesTimestamps ?? {}).filter(([date, at]) => at > (stamps[date] ?? ''))
  if (later.length === 0) return series
  const [done, doneThere] = [new Set(series.completedDates), new Set(other.completedDates)]
  for (const [date] of later) {
    if (doneThere.has(date)) done.add(date)
    else done.delete(date)
  }
  return { ...series, completedDates: [...done], completedDatesTimestamps: { ...stamps, ...Object.fromEntries(later) } }
}
