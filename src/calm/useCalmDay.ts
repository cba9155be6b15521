import { useAppContext, useCommands } from '../core'
import { addMonthsToYearMonth, dayAtNoon, isValidCivilDate, yearMonthOf } from '../lib/civilDate'

/** How one moves through time: all pages show the one selected day, its month or its year. */
export function useCalmDay() {
  const { setSelectedDate } = useAppContext()
  return useCommands({
    selectDay(date: string) {
      if (isValidCivilDate(date)) setSelectedDate(dayAtNoon(date))
    },
    /** To the first day of the month that many months away. */
    shiftMonths(months: number) {
      const selected = yearMonthOf(setSelectedDate.now())
      const { year, month } = addMonthsToYearMonth(selected.year, selected.month, months)
      setSelectedDate(new Date(year, month - 1, 1, 12))
    },
  })
}
