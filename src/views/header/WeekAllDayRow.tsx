/*
 * Draws the week's lane of things without a time, with counts in place of cards. The row looks up
 * the items of the shown week and gives each day a memoized cell. There, tasks and deadlines each
 * get a button that opens their cards in a popover, while routines stand in the cell as small
 * chips. Unlike the lanes of the day and multi-day views, these cells set up no all-day drop
 * target.
 */
import { memo } from 'react'
import { useAppContext } from '../../core'
import { cardKey, type Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { AllDayTaskCard } from '../cards/AllDayTaskCard'
import { DeadlineTaskCard } from '../cards/DeadlineTaskCard'
import { useCardPress } from '../cards/useMovableCard'
import { underDayHead } from '../dayHeader/dayHeadId'
import { useShownWeek } from '../days/ShownWeek'
import { AllDayLabel } from './AllDayLabel'
import { AllDayRoutines } from './AllDayRoutines'
import { CountPopover } from './CountPopover'
import { type AllDayCell, isSameCell, useAllDayItems } from './useAllDayItems'

const popoverWidth = 360

/** A week has room only to say how much of each day has no time. */
export function WeekAllDayRow() {
  const dates = useShownWeek()
  const items = useAllDayItems(dates)
  if (!items) return null
  return (
    <div data-all-day-row className="flex min-h-8 border-b bg-surface">
      <AllDayLabel />
      {dates.map((date, place) => {
        // The cells follow the list of dates, not the map: a map holds a repeated date once, which
        // would leave the row a cell short.
        const dayItems = items.get(date)
        // While the next week comes, a date of both can stand in two places.
        return dayItems && <WeekAllDayCell key={`${place} ${date}`} date={date} {...dayItems} />
      })}
    </div>
  )
}

const WeekAllDayCell = memo(function WeekAllDayCell({ date, tasks, deadlineTasks }: AllDayCell) {
  const { t } = useTranslation()
  // Read from the context, not passed as a prop, so the mark moves at a change of day even where
  // the cell's lists are the same.
  const isToday = date === useAppContext().today
  return (
    <div
      data-all-day={date}
      {...underDayHead(date)}
      className={`flex min-w-0 grow basis-0 flex-wrap content-center justify-center gap-1 border-l p-1 ${isToday ? 'bg-accent-well/50' : ''}`}
    >
      {tasks.length > 0 && (
        <CountPopover
          label={t('sched.allDayCount', { count: tasks.length })}
          width={popoverWidth}
          className="bg-accent-well text-accent"
        >
          {() => tasks.map(task => <CountedCard key={cardKey(task)} task={task} />)}
        </CountPopover>
      )}
      {deadlineTasks.length > 0 && (
        <CountPopover
          label={t('sched.deadlineCount', { count: deadlineTasks.length })}
          width={popoverWidth}
          className="bg-red/10 text-red"
        >
          {() =>
            deadlineTasks.map(task => <DeadlineTaskCard key={cardKey(task)} task={task} dateStr={date} isInPopover />)
          }
        </CountPopover>
      )}
      <AllDayRoutines date={date} isSmall />
    </div>
  )
}, isSameCell)

/**
 * A component of its own because it calls a hook for its task: called inside the popover's map,
 * the number of hook calls would change with the list.
 */
const CountedCard = ({ task }: { task: Task }) => (
  <div {...useCardPress(task)}>
    <AllDayTaskCard task={task} fillWidth={false} />
  </div>
)
