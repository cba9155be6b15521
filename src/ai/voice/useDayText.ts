import { useAppContext } from '../../core'
import { dayAtNoon, yearMonthOf } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'

/** Names a day as people say it. A task may be found in an earlier year, which the text then tells. */
export function useDayText() {
  const { today } = useAppContext()
  const language = useLanguage()
  return (date: string) => {
    const year = yearMonthOf(date).year === yearMonthOf(today).year ? undefined : 'numeric'
    return formatDateForLocale(dayAtNoon(date), { weekday: 'short', month: 'short', day: 'numeric', year }, language)
  }
}
