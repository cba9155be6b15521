import { sameData } from './canonicalJson'
import { isLaterStamp, stampAfter } from './mergeStamp'

// The rule of a series, and each day that differs from it, have stamps of their own. Two devices may each change another day,
// such as move one away: were only the later copy of the series to count, the other day would come again, beside the task that
// it has become. Nor must a tick elsewhere bring back the days that an end has taken. The dates of a time frame are stamped
// alike, and so are the focus sessions of a project.

interface RuleAndDays {
  recurrence?: unknown
  earlierRules?: unknown
  ruleChangedAt?: string
  exceptions?: Record<string, object>
  exceptionStamps?: Record<string, string>
}

const ruleOf = ({ recurrence, earlierRules }: RuleAndDays) => ({ recurrence, earlierRules })

/** The series with the moment at which each of its days, and its rule, was last changed. */
export function stampSeries<Series extends RuleAndDays>(series: Series, before: RuleAndDays, now: Date): Series {
  const { exceptions, exceptionStamps: stamps, ruleChangedAt } = before
  const dates = series.exceptions === before.exceptions ? [] : Object.keys({ ...exceptions, ...series.exceptions })
  const changed = dates.filter(date => !sameData(exceptions?.[date], series.exceptions?.[date]))
  const news = changed.map(date => [date, stampAfter(now, stamps?.[date])])
  // What an undo or a backup brings back knows less of them.
  const next = {
    exceptionStamps: news.length > 0 ? { ...stamps, ...Object.fromEntries(news) } : stamps,
    ruleChangedAt: sameData(ruleOf(series), ruleOf(before)) ? ruleChangedAt : stampAfter(now, ruleChangedAt),
  }
  const { exceptionStamps, ruleChangedAt: ownChange } = series
  return sameData({ exceptionStamps, ruleChangedAt: ownChange }, next) ? series : { ...series, ...next }
}

/** One of two copies of a series, with the rule and the days that were changed later in the other. */
export function withLaterRuleAndDays<Series extends RuleAndDays>(series: Series, other: RuleAndDays): Series {
  const stamps = series.exceptionStamps ?? {}
  const { ruleChangedAt } = other
  const ruled = isLaterStamp(ruleChangedAt, series.ruleChangedAt)
    ? { ...series, ...ruleOf(other), ruleChangedAt }
    : series
  const later = Object.entries(other.exceptionStamps ?? {}).filter(([date, at]) => isLaterStamp(at, stamps[date]))
  if (later.length === 0) return ruled
  const exceptions = { ...series.exceptions }
  for (const [date] of later) {
    const own = other.exceptions?.[date]
    if (own) exceptions[date] = own
    else delete exceptions[date]
  }
  return { ...ruled, exceptions, exceptionStamps: { ...stamps, ...Object.fromEntries(later) } }
}
