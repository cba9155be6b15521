import type { ReactNode } from 'react'
import { useAppContext } from '../../core'
import { DayAllDayRow } from './DayAllDayRow'
import { HeaderRow } from './HeaderRow'
import { MultiDayAllDayRow } from './MultiDayAllDayRow'
import { NowBanner } from './NowBanner'
import { WeekAllDayRow } from './WeekAllDayRow'

/** What stays at the top of the calendar: the dates, what has no time, and what runs now. */
export function TimelineHeader({ aside }: { aside?: ReactNode }) {
  const { effectiveViewMode, tabletListView, tabletRuzaView } = useAppContext()
  return (
    <>
      <HeaderRow aside={aside} />
      {effectiveViewMode === 'day' && <DayAllDayRow />}
      {effectiveViewMode === 'week' && <WeekAllDayRow />}
      {effectiveViewMode === 'multi' && !tabletListView && <MultiDayAllDayRow />}
      <NowBanner isOverHours={effectiveViewMode === 'multi' && !tabletListView && !tabletRuzaView} />
    </>
  )
}
