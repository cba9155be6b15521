/*
 * Shows the notification held in the sync context, and nothing while there is none. Its type picks
 * the icon, the colour and a title for when it brings none of its own. Both buttons and the
 * dialog's own closing clear the notification in the context.
 */
import { CircleAlert, CircleCheck, Info } from 'lucide-react'
import { useAppContext, useSyncContext } from '../../core/contexts'
import { useWatched } from '../../core/members'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'

/**
 * The keys are the notification types. A type without an entry would make the destructuring below
 * throw.
 */
const looks = {
  success: { title: 'app.syncCompleteTitle', Icon: CircleCheck, color: 'text-green' },
  error: { title: 'app.syncFailedTitle', Icon: CircleAlert, color: 'text-red' },
  info: { title: 'settings.calendarSync', Icon: Info, color: 'text-accent' },
} as const

/** What the user has to know, and confirms to have read. */
export function NotificationDialog() {
  const { t } = useTranslation()
  const { syncNotification, setSyncNotification } = useSyncContext()
  const { newestUndoStep, performUndo } = useAppContext()
  // Watched above the early return, because hooks have to run in the same order on every render.
  const newestStep = useWatched(newestUndoStep)
  if (!syncNotification) return null
  const { title, Icon, color } = looks[syncNotification.type]
  const close = () => setSyncNotification(null)
  return (
    <Dialog title={syncNotification.title || t(title)} closeLabel={t('common.close')} onClose={close}>
      <div className="flex gap-3">
        <Icon className={`mt-0.5 shrink-0 ${color}`} />
        <p className="wrap-anywhere">{syncNotification.message}</p>
      </div>
      <div className="mt-6 flex gap-2">
        {syncNotification.step && syncNotification.step === newestStep && (
          <Button
            className="grow"
            onClick={() => {
              close()
              // performUndo isn't told which step is meant, so the button shows only while the
              // notification's step is still the newest one.
              performUndo()
            }}
          >
            {t('shortcuts.undoAction')}
          </Button>
        )}
        <Button className={`grow ${color}`} onClick={close}>
          {t('common.ok')}
        </Button>
      </div>
    </Dialog>
  )
}
