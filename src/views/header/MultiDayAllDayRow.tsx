/*
 * Draws the multi-day view's lane of things without a time. The row looks up the items of all
 * visible dates at once and gives each date a memoized cell, which lists tasks, then deadlines,
 * then routines. Each cell also takes all-day drops.
 */
import { memo } from 'react'
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { cardKey } from '../../tasks'
import { AllDayTaskChip } from '../cards/AllDayTaskChip'
import { DeadlineTaskCard } from '../cards/DeadlineTaskCard'
import { underDayHead } from '../dayHeader/dayHeadId'
import { AllDayLabel } from './AllDayLabel'
import { AllDayRoutines } from './AllDayRoutines'
import { type AllDayCell, isSameCell, useAllDayItems } from './useAllDayItems'
import { allDayTargetStyle, useAllDayTarget } from './useAllDayTarget'

/** What has no time, above the columns of its days. */
export function MultiDayAllDayRow() {
  const { visibleDates } = useAppContext()
  // The map keeps the order of the dates passed in, and the cells are drawn straight from it, so
  // they stand in the order of the visible dates.
  const items = useAllDayItems(visibleDates.map(toDateKey))
  if (!items) return null
  return (
    <div data-all-day-row className="flex border-b bg-surface">
      <AllDayLabel />
      {[...items].map(([date, dayItems]) => (
        <MultiDayAllDayCell key={date} date={date} {...dayItems} />
      ))}
    </div>
  )
}

/**
 * A redraw of the row passes over days whose entries stayed the same. The comparison knows the
 * date and the two lists alone: a further prop must be added to it, or the cell would keep showing
 * the old value.
 */
const MultiDayAllDayCell = memo(function MultiDayAllDayCell({ date, tasks, deadlineTasks }: AllDayCell) {
  const { isOver, target } = useAllDayTarget(date)
  return (
    <div
      data-all-day={date}
      {...underDayHead(date)}
      className={`grid max-h-48 min-w-0 has-data-card-notes:max-h-[60dvh] grow basis-0 grid-cols-1 content-start gap-1 overflow-y-auto border-l p-1 ${isOver ? allDayTargetStyle : ''}`}
      {...target}
    >
      {tasks.map(task => (
        <AllDayTaskChip key={cardKey(task)} task={task} date={date} />
      ))}
      {deadlineTasks.map(task => (
        <DeadlineTaskCard key={cardKey(task)} task={task} dateStr={date} />
      ))}
      <div className="flex flex-wrap gap-1 empty:hidden">
        <AllDayRoutines date={date} />
      </div>
    </div>
  )
}, isSameCell)
