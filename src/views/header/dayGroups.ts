import type { useAppContext } from '../../core'

type DayColumn = ReturnType<typeof useAppContext>['dayViewColumns'][number]

/** Columns of the day view that stand side by side and belong to one date. */
export interface DayGroup extends DayColumn {
  count: number
}

export function groupDayColumns(columns: DayColumn[]): DayGroup[] {
  const groups: DayGroup[] = []
  for (const column of columns) {
    const last = groups.at(-1)
    if (last?.dateStr === column.dateStr) Object.assign(last, { endHour: column.endHour, count: last.count + 1 })
    else groups.push({ ...column, count: 1 })
  }
  return groups
}
