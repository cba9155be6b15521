import { useLayoutEffect, useMemo, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon, toDateKey, weekDates } from '../../lib/civilDate'
import { runInSlices } from './inSlices'
import { createRuzaReportBuilder } from './reportBuilder'
import { reportOnScope, type StatisticsScope } from './scopes'

/** What the statistics are made of; null until the ledger is read. */
export function useRuzaStatisticsData() {
  const { today, tasks, unscheduledTasks, recurringTasks } = useAppContext()
  const { ruzaLoaded, shownRuzaRecords: records, isVisibleForUser } = useFeatureContext()
  return useMemo(() => {
    if (!ruzaLoaded || !records) return null
    const history = { tasks, unscheduledTasks, recurringTasks, records, today, isVisibleForUser }
    return { history, buildReport: createRuzaReportBuilder(history) }
  }, [ruzaLoaded, tasks, unscheduledTasks, recurringTasks, records, today, isVisibleForUser])
}

type ScopeFigures = ReturnType<typeof reportOnScope> extends Generator<void, infer Result> ? Result : never

/** The figures of a scope around the selected date; null while they are worked out. After a change the old ones stay until then. */
export function useScopeFigures(scope: StatisticsScope): ScopeFigures | null {
  const { selectedDate, weekViewMode, weekStartDay, today } = useAppContext()
  const data = useRuzaStatisticsData()
  const [done, setDone] = useState<{ scope: StatisticsScope; figures: ScopeFigures }>()
  const anchorDate = toDateKey(selectedDate)

  // Before the browser paints: most are ready at once, and take the place of another scope's unseen.
  useLayoutEffect(() => {
    setDone(done => (done?.scope === scope ? done : undefined))
    if (!data) return
    const week = weekDates({
      viewMode: 'week',
      selectedDate: dayAtNoon(anchorDate),
      weekViewMode,
      weekStartDay,
      today: dayAtNoon(today),
    })
    const work = reportOnScope({ ...data, scope, anchorDate, weekDates: week.map(toDateKey) })
    return runInSlices(work, figures => setDone({ scope, figures }))
  }, [data, scope, anchorDate, weekViewMode, weekStartDay, today])
  return done?.figures ?? null
}
