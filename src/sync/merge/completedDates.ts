import { sameData } from '../../lib/canonicalJson'
import { isLaterStamp } from '../../lib/mergeStamp'
import type { RecurringTask } from '../../tasks'

type Stamps = Record<string, string>

/** For each date the later change counts. Without a difference, what is ticked on either side is done. */
function mergeCompletedDates(
  localDates: readonly string[],
  incomingDates: readonly string[],
  localTimestamps: Stamps,
  incomingTimestamps: Stamps,
): { completedDates: string[]; completedDatesTimestamps: Stamps } {
  const [here, there] = [new Set(localDates), new Set(incomingDates)]
  const stamps = new Map(Object.entries(localTimestamps))
  const isDone = (date: string) => {
    const [own, theirs] = [localTimestamps[date], incomingTimestamps[date]]
    if (isLaterStamp(own, theirs)) return here.has(date)
    return there.has(date) || (here.has(date) && !isLaterStamp(theirs, own))
  }
  for (const [date, at] of Object.entries(incomingTimestamps))
    if (isLaterStamp(at, stamps.get(date))) stamps.set(date, at)
  return {
    completedDates: [...new Set([...here, ...there])].filter(isDone).sort(),
    completedDatesTimestamps: Object.fromEntries(stamps),
  }
}

type Ticks = Pick<RecurringTask, 'completedDates' | 'completedDatesTimestamps'>

/** One of two copies of a series, with what was ticked later in the other: a new rule must not undo what was done. */
export function withLaterTicks<Series extends Ticks>(series: Series, other: Ticks): Series {
  const [own, theirs] = [series, other].map(
    copy => [copy.completedDates ?? [], copy.completedDatesTimestamps ?? {}] as const,
  )
  if (!own || !theirs || sameData(own, theirs)) return series
  const { completedDates, completedDatesTimestamps } = mergeCompletedDates(own[0], theirs[0], own[1], theirs[1])
  if (sameData([completedDates, completedDatesTimestamps], [own[0].toSorted(), own[1]])) return series
  const hasStamps = Object.keys(completedDatesTimestamps).length > 0
  return { ...series, completedDates, completedDatesTimestamps: hasStamps ? completedDatesTimestamps : undefined }
}
