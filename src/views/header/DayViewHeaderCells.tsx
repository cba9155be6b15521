import { useAppContext } from '../../core'
import { DayHeader } from '../dayHeader/DayHeader'
import { gutterHourLabel } from '../grid/hourLabels'
import { type DayGroup, groupDayColumns } from './dayGroups'
import { allDayTargetStyle, useAllDayTarget } from './useAllDayTarget'

/** The dates of the day view, each over its columns. */
export const DayViewHeaderCells = () =>
  groupDayColumns(useAppContext().dayViewColumns).map(group => <GroupCell key={group.dateStr} group={group} />)

function GroupCell({ group: { date, dateStr, startHour, endHour, count } }: { group: DayGroup }) {
  const { use24HourClock } = useAppContext()
  const { isOver, target } = useAllDayTarget(dateStr)
  const isWhole = startHour === 0 && endHour === 24
  return (
    <DayHeader
      date={date}
      hours={isWhole ? undefined : `${fullHour(startHour, use24HourClock)} – ${fullHour(endHour, use24HourClock)}`}
      style={{ flexGrow: count }}
      className={`basis-0 border-l ${isOver ? allDayTargetStyle : ''}`}
      {...target}
    />
  )
}

function fullHour(hour: number, use24HourClock: boolean): string {
  const { text, suffix } = gutterHourLabel(hour, use24HourClock)
  return [text, suffix].filter(Boolean).join(' ')
}
