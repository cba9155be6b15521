import { formatDateForLocale } from '../lib/localeText'
import { useLanguage } from '../ui/useLanguage'
import { useAppContext } from './contexts'

/** Writes a stamp as date and time, by the clock that was chosen. */
export function useMomentText() {
  const { use24HourClock } = useAppContext()
  const language = useLanguage()
  const format = { dateStyle: 'medium', timeStyle: 'short', hourCycle: use24HourClock ? 'h23' : 'h12' } as const
  return (stamp: string) => formatDateForLocale(new Date(stamp), format, language)
}
