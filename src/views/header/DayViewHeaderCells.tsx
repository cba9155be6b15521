/*
 * Draws the date heads of the day view, one for each group of neighbouring columns with the same
 * date. A head is as wide as its group, and takes all-day drops just as the lane for that date
 * does.
 */
import { useAppContext } from '../../core'
import { DayHeader } from '../dayHeader/DayHeader'
import { gutterHourLabel } from '../grid/hourLabels'
import { type DayGroup, groupDayColumns, groupWidth } from './dayGroups'
import { allDayTargetStyle, useAllDayTarget } from './useAllDayTarget'

/** The dates of the day view, each over its columns. */
export const DayViewHeaderCells = () =>
  groupDayColumns(useAppContext().dayViewColumns).map((group, index) => (
    <GroupCell key={group.dateStr} group={group} index={index} />
  ))

function GroupCell({ group, index }: { group: DayGroup; index: number }) {
  const { date, dateStr, startHour, endHour } = group
  const { use24HourClock } = useAppContext()
  const { isOver, target } = useAllDayTarget(dateStr)
  // A group from 0 to 24 needs only its date; one from 16 to 24 also names its hours.
  const isWhole = startHour === 0 && endHour === 24
  return (
    <DayHeader
      date={date}
      hours={isWhole ? undefined : `${fullHour(startHour, use24HourClock)} – ${fullHour(endHour, use24HourClock)}`}
      style={groupWidth(group, index)}
      className={`min-w-0 border-l ${isOver ? allDayTargetStyle : ''}`}
      {...target}
    />
  )
}

/**
 * An empty suffix is dropped before joining, so no space trails the hour.
 */
function fullHour(hour: number, use24HourClock: boolean): string {
  const { text, suffix } = gutterHourLabel(hour, use24HourClock)
  return [text, suffix].filter(Boolean).join(' ')
}
