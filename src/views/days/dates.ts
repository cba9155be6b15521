import { addDays, addMonthsClamped, daysInMonth, noonOfDay, weekdayOfDate } from '../../lib/civilDate'

interface MonthCell {
  dateStr: string
  inMonth: boolean
  /** 0 (Sunday) to 6 (Saturday). */
  weekday: number
  day: number
}

export interface MonthGrid {
  /** Weeks, 4 to 6. */
  rows: number
  /** Cells of the previous and of the next month. */
  leading: number
  trailing: number
  /** The weekdays of the columns. */
  weekdays: number[]
  cells: MonthCell[]
}

/** The weeks that a month (1 to 12) touches. */
export function buildMonthGrid(year: number, month: number, weekStartDay = 0): MonthGrid {
  const first = `${String(year).padStart(4, '0')}-${String(month).padStart(2, '0')}-01`
  const days = daysInMonth(year, month)
  const leading = ((weekdayOfDate(first) ?? 0) - weekStartDay + 7) % 7
  const rows = Math.ceil((leading + days) / 7)
  return {
    rows,
    leading,
    trailing: rows * 7 - leading - days,
    weekdays: Array.from({ length: 7 }, (_, column) => (weekStartDay + column) % 7),
    cells: Array.from({ length: rows * 7 }, (_, cell) => {
      const dateStr = addDays(first, cell - leading)
      return {
        dateStr,
        inMonth: cell >= leading && cell < leading + days,
        weekday: (weekStartDay + cell) % 7,
        day: Number(dateStr.slice(8)),
      }
    }),
  }
}

export interface ShownSpan {
  effectiveViewMode: string
  monthViewActive: boolean
  /** Columns of the multi-day view. */
  visibleDays: number
}

/** The selected date after a number of steps forward or back, each as long as what the view shows. */
export function stepDate(date: Date, steps: number, { effectiveViewMode, monthViewActive, visibleDays }: ShownSpan) {
  if (monthViewActive) return addMonthsClamped(date, steps)
  const stepDays: Partial<Record<string, number>> = { day: 1, ruza: 1, week: 7, sched: 7 }
  return noonOfDay(date, steps * (stepDays[effectiveViewMode] ?? visibleDays))
}
