import { CircleAlert, CircleCheck, Info } from 'lucide-react'
import { useSyncContext } from '../../core/contexts'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'

const looks = {
  success: { title: 'app.syncCompleteTitle', Icon: CircleCheck, color: 'text-green' },
  error: { title: 'app.syncFailedTitle', Icon: CircleAlert, color: 'text-red' },
  info: { title: 'settings.calendarSync', Icon: Info, color: 'text-accent' },
} as const

/** What the user has to know, and confirms to have read. */
export function NotificationDialog() {
  const { t } = useTranslation()
  const { syncNotification, setSyncNotification } = useSyncContext()
  if (!syncNotification) return null
  const { title, Icon, color } = looks[syncNotification.type]
  const close = () => setSyncNotification(null)
  return (
    <Dialog title={syncNotification.title || t(title)} closeLabel={t('common.close')} onClose={close}>
      <div className="flex gap-3">
        <Icon className={`mt-0.5 shrink-0 ${color}`} />
        <p className="wrap-anywhere">{syncNotification.message}</p>
      </div>
      <Button className={`mt-6 w-full ${color}`} onClick={close}>
        {t('common.ok')}
      </Button>
    </Dialog>
  )
}
