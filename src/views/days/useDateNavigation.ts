import { type SharedSetter, useCommands, useSharedState } from '../../core'
import { dayAtNoon, noonOfDay } from '../../lib/civilDate'
import { type ShownSpan, stepDate } from './dates'

interface DateNavigationInput extends ShownSpan {
  setSelectedDate: SharedSetter<Date>
}

export function useDateNavigation(input: DateNavigationInput) {
  const { setSelectedDate } = input
  /** The month in which a date is picked, beside the steps. */
  const [showMonthView, setShowMonthView] = useSharedState(false)
  const commands = useCommands({
    /** Steps as long as what the view shows; negative ones go back. */
    changeDate: (steps: number) => setSelectedDate(date => stepDate(date, steps, input)),
    goToToday: () => setSelectedDate(noonOfDay(new Date())),
    goToDate(date: string | Date) {
      setSelectedDate(typeof date === 'string' ? dayAtNoon(date) : noonOfDay(date))
      setShowMonthView(false)
    },
  })
  return { showMonthView, setShowMonthView, ...commands }
}
