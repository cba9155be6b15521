import { formatDateForLocale } from '../lib/localeText'
import { useLanguage } from '../ui/useLanguage'

/** When a backup was made, as the user's language writes it. */
export function useBackupTime() {
  const language = useLanguage()
  return (time: string) => formatDateForLocale(new Date(time), { dateStyle: 'short', timeStyle: 'short' }, language)
}
