import { sameData } from '../lib/canonicalJson'
import { isLaterStamp, stampAfter } from '../lib/mergeStamp'
import type { RecurringTask } from './records'

// What single days of a series have of their own. Two devices may each change another day of it, such as move one away:
// were only the later copy of the series to count, the other day would come again, beside the task that it has become.

type OwnDays = Pick<RecurringTask, 'exceptions' | 'exceptionStamps'>

/** The series with the moment at which each of its days was last changed. */
export function stampOwnDays<Series extends OwnDays>(series: Series, before: OwnDays, now: Date): Series {
  const { exceptions = {}, exceptionStamps: stamps } = before
  const dates = series.exceptions === before.exceptions ? [] : Object.keys({ ...exceptions, ...series.exceptions })
  const changed = dates.filter(date => !sameData(exceptions[date], series.exceptions?.[date]))
  if (changed.length === 0) return series
  const news = changed.map(date => [date, stampAfter(now, stamps?.[date])])
  return { ...series, exceptionStamps: { ...stamps, ...Object.fromEntries(news) } }
}

export function stampDaysOfEach(changed: RecurringTask[], previous: RecurringTask[], now: Date): RecurringTask[] {
  const before = new Map(previous.map(series => [series.id, series]))
  return changed.map(series => stampOwnDays(series, before.get(series.id) ?? series, now))
}

/** One of two copies of a series, with the days that were changed later in the other. */
export function withLaterDays<Series extends OwnDays>(series: Series, other: OwnDays): Series {
  const { exceptionStamps: stamps = {} } = series
  const later = Object.entries(other.exceptionStamps ?? {}).filter(([date, at]) => isLaterStamp(at, stamps[date]))
  if (later.length === 0) return series
  const exceptions = { ...series.exceptions }
  for (const [date] of later) {
    const own = other.exceptions?.[date]
    if (own) exceptions[date] = own
    else delete exceptions[date]
  }
  return { ...series, exceptions, exceptionStamps: { ...stamps, ...Object.fromEntries(later) } }
}
