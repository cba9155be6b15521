import { CircleAlert } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useSyncContext } from '../../core'
import { formatDateForLocale } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'

/** When the plans were last brought together with the file, or what keeps them apart until it is mended. */
export function LastRound() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { cloudSyncError, cloudSyncConflict, cloudSyncLastSynced } = useSyncContext()
  if (cloudSyncError) {
    return (
      <p role="status" className="flex gap-2 text-red">
        <CircleAlert size={20} className="mt-0.5 shrink-0" />
        {cloudSyncError}
      </p>
    )
  }
  if (cloudSyncConflict) return <p role="status">{t('app.existingDataFound')}</p>
  if (!cloudSyncLastSynced) return null
  const when = new Date(cloudSyncLastSynced)
  return (
    <p className="text-sm text-soft">
      {t('common.lastSynced')}: {formatDateForLocale(when, { dateStyle: 'medium', timeStyle: 'short' }, language)}
    </p>
  )
}
