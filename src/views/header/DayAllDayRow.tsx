/*
 * Draws the day view's lane of things without a time, one cell for each run of columns that share
 * a date. The columns are grouped first, the items are then looked up by the groups' dates, and
 * each lane is as wide as its group. A lane is also a target for all-day drops and is marked while
 * something is over it.
 */
import { useAppContext } from '../../core'
import { underDayHead } from '../dayHeader/dayHeadId'
import { AllDayLabel } from './AllDayLabel'
import { AllDayRoutines } from './AllDayRoutines'
import { DayAllDayStrip } from './DayAllDayStrip'
import { type DayGroup, groupDayColumns, groupWidth } from './dayGroups'
import { type AllDayItems, useAllDayItems } from './useAllDayItems'
import { allDayTargetStyle, useAllDayTarget } from './useAllDayTarget'

/** What has no time, above the columns of the day view. */
export function DayAllDayRow() {
  const groups = groupDayColumns(useAppContext().dayViewColumns)
  const items = useAllDayItems(groups.map(group => group.dateStr))
  if (!items) return null
  return (
    <div data-all-day-row className="flex border-b bg-surface">
      <AllDayLabel />
      {groups.map((group, index) => {
        // Each date asked for has an entry, if only with empty lists, so a free day keeps its lane
        // and the others their places.
        const dayItems = items.get(group.dateStr)
        return dayItems && <DayAllDayLane key={group.dateStr} group={group} index={index} items={dayItems} />
      })}
    </div>
  )
}

function DayAllDayLane({ group, index, items }: { group: DayGroup; index: number; items: AllDayItems }) {
  const { dateStr } = group
  const { isOver, target } = useAllDayTarget(dateStr)
  return (
    <div
      data-all-day={dateStr}
      {...underDayHead(dateStr)}
      style={groupWidth(group, index)}
      className={`grid min-w-0 grid-cols-1 content-start gap-1 border-l p-1 ${isOver ? allDayTargetStyle : ''}`}
      {...target}
    >
      <DayAllDayStrip date={dateStr} {...items} />
      <div className="flex flex-wrap gap-1 empty:hidden">
        <AllDayRoutines date={dateStr} isToggle />
      </div>
    </div>
  )
}
