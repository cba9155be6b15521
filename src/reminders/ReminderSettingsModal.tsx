/*
 * Wraps the shared reminder form in a dialog, for changing reminder settings without leaving the
 * page. The dialog's own close control and the button below the form run the same function, which
 * only lowers the context's flag.
 */
import { useFeatureContext } from '../core'
import { Button } from '../ui/Button'
import { Dialog } from '../ui/Dialog'
import { useTranslation } from '../ui/useTranslation'
import { ReminderForm } from './ReminderForm'

export function ReminderSettingsModal() {
  const { t } = useTranslation()
  const { setShowRemindersSettings } = useFeatureContext()
  const close = () => setShowRemindersSettings(false)
  return (
    <Dialog title={t('settings.notifications')} closeLabel={t('common.close')} onClose={close}>
      <ReminderForm place="dialog" />
      <Button className="mt-5 w-full" onClick={close}>
        {t('common.close')}
      </Button>
    </Dialog>
  )
}
