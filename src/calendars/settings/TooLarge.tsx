import { useSyncContext } from '../../core'
import { SyncFailure } from '../../sync'
import { useTranslation } from '../../ui/useTranslation'
import { placeOf } from '../feeds/feedSources'

/** Says so of a calendar that holds too much to be shown. */
export function TooLarge({ address }: { address: string }) {
  const { t } = useTranslation()
  const { largeCalendars } = useSyncContext()
  return largeCalendars.includes(placeOf(address)) && <SyncFailure>{t('sync.calendarTooLarge')}</SyncFailure>
}
