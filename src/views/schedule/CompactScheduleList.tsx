/*
 * Shows the schedule as one narrow column, with its filters in a sheet that opens from a button.
 * One schedule object from useScheduleList feeds the button, the days and the sheet, so a choice
 * in the sheet shows at once in the list behind it. Whether a date range was given decides between
 * a list that ends with its dates and one that can be extended.
 */
import { Eye, ListFilter } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAppContext } from '../../core'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { ScheduleDays } from './ScheduleDays'
import { ScheduleFilterSheet } from './ScheduleFilterSheet'
import { countFilters } from './scheduleFilters'
import type { DateSpan } from './scheduleModel'
import { useScheduleList } from './useScheduleList'

/** The schedule in one column: on phones from the selected date on, elsewhere as part of a view over the given dates. */
export function CompactScheduleList({ dateRange }: { dateRange?: DateSpan }) {
  const { t } = useTranslation()
  const { calendarRef } = useAppContext()
  const schedule = useScheduleList(dateRange)
  const [isFiltering, setFiltering] = useState(false)
  const isScoped = dateRange !== undefined
  // Only the open-ended list goes back to the top when it appears. A scoped one is part of another
  // view, whose scroll position it must leave alone.
  useEffect(() => {
    if (!isScoped) calendarRef.current?.scrollTo({ top: 0 })
  }, [isScoped, calendarRef])

  // The switch for empty days is offered only without a date range. The number on the filter
  // button appears only while filters are active.
  const { filtersActive, showEmptyDays, toggleEmptyDays } = schedule
  return (
    <div data-sched-view={isScoped ? 'scoped' : 'rolling'} className="grid grid-cols-1 gap-4">
      <div className="flex gap-2">
        <Button look={filtersActive ? 'primary' : 'plain'} onClick={() => setFiltering(true)}>
          <ListFilter size={16} />
          {t('sched.filter')}
          {filtersActive && ` · ${countFilters(schedule.filters)}`}
        </Button>
        {!isScoped && (
          <Button
            aria-pressed={showEmptyDays}
            title={t(showEmptyDays ? 'sched.hideEmptyDays' : 'sched.showEmptyDays')}
            onClick={toggleEmptyDays}
            className={showEmptyDays ? 'text-accent' : ''}
          >
            <Eye size={16} />
            {t('sched.emptyDays')}
          </Button>
        )}
      </div>
      <ScheduleDays schedule={schedule} isScoped={isScoped} />
      {isFiltering && <ScheduleFilterSheet schedule={schedule} onClose={() => setFiltering(false)} />}
    </div>
  )
}
