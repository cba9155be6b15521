/*
 * Asks whether a device should take over the plans found in iCloud or start fresh. The counts and
 * the date come from icloudFirstRun in the sync context, and the answer goes back there as true
 * for restoring and false for starting fresh. The question waits for a typing pause before it is
 * mounted.
 */
import { useSyncContext } from '../../core'
import { formatDateForLocale } from '../../lib/localeText'
import { Dialog } from '../../ui/Dialog'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { ChoiceButton } from './ChoiceButton'
import { useTypingPause } from './useTypingPause'

/** iCloud holds plans and this device has none. Nothing but an answer ends it. */
export const IcloudFirstRunModal = () => useTypingPause() && <Question />

function Question() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { icloudFirstRun, answerIcloudFirstRun } = useSyncContext()
  // Comes after all hooks, whose order must not change between renders.
  if (!icloudFirstRun) return null
  const { taskCount, inboxCount, lastModified } = icloudFirstRun
  // Without a date this stays falsy and the line about it is left out. Formatting null instead
  // would show a day in 1970.
  const when =
    lastModified && formatDateForLocale(new Date(lastModified), { dateStyle: 'medium', timeStyle: 'short' }, language)
  // The empty onClose is deliberate: a request to close does nothing here, and only the two
  // buttons call answerIcloudFirstRun.
  return (
    <Dialog title={t('icloudFirstRun.title')} onClose={() => {}}>
      <p>{t('icloudFirstRun.body', { tasks: taskCount, inbox: inboxCount })}</p>
      {when && <p className="mt-1 text-sm text-soft">{t('icloudFirstRun.lastModified', { when })}</p>}
      <div className="mt-5 grid gap-3">
        <ChoiceButton
          label={t('icloudFirstRun.restore')}
          hint={t('icloudFirstRun.restoreHint')}
          isAdvised
          onClick={() => answerIcloudFirstRun(true)}
        />
        <ChoiceButton
          label={t('icloudFirstRun.startFresh')}
          hint={t('icloudFirstRun.startFreshHint')}
          isAdvised={false}
          onClick={() => answerIcloudFirstRun(false)}
        />
      </div>
    </Dialog>
  )
}
