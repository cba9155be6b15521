import type { useAppContext } from '../../core'

type DayColumn = ReturnType<typeof useAppContext>['dayViewColumns'][number]

/** Columns of the day view that stand side by side and belong to one date. */
export interface DayGroup extends DayColumn {
  count: number
}

const columnCount = 3

/** Over its columns, in a row that begins with the gutter: the first group has what that and the others leave. */
export const groupWidth = ({ count }: DayGroup, index: number) => ({
  flex: index === 0 ? '1 1 0' : `0 0 ${(count / columnCount) * 100}%`,
})

export function groupDayColumns(columns: DayColumn[]): DayGroup[] {
  const groups: DayGroup[] = []
  for (const column of columns) {
    const last = groups.at(-1)
    if (last?.dateStr === column.dateStr) Object.assign(last, { endHour: column.endHour, count: last.count + 1 })
    else groups.push({ ...column, count: 1 })
  }
  return groups
}
