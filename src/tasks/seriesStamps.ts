/*
 * Stamps each series of a changed list against the one with the same id in the previous list.
 */
import { stampSeries } from '../lib/ruleAndDays'
import type { RecurringTask } from './records'

export function stampEachSeries(changed: RecurringTask[], previous: RecurringTask[], now: Date): RecurringTask[] {
  const before = new Map(previous.map(series => [series.id, series]))
  // A series with no earlier copy is compared with itself.
  return changed.map(series => stampSeries(series, before.get(series.id) ?? series, now))
}
