/*
 * Warns that the browser may clear stored data and offers a button that asks it not to. On mount
 * the effect reads the present state; the button later writes its answer to the same state, so a
 * granted request makes the warning vanish by itself.
 */
import { useEffect, useState } from 'react'
import { useAppContext } from '../core'
import { isForgottenAfterWeek, isStoragePersistent, requestPersistentStorage } from '../platform/persistentStorage'
import { Button } from '../ui/Button'
import { useTranslation } from '../ui/useTranslation'

/** Shown while the browser may clear the user's data, with a way to have it keep them. */
export function PersistenceWarning() {
  const { t } = useTranslation()
  const { storageWarnDismissed, setStorageWarnDismissed } = useAppContext()
  // Null until the check has answered, so that the warning doesn't flash up where the data are
  // kept anyway.
  const [isPersistent, setPersistent] = useState<boolean | null>(null)
  const [isRefused, setRefused] = useState(false)

  useEffect(() => {
    isStoragePersistent().then(setPersistent)
  }, [])

  async function allow() {
    const answer = await requestPersistentStorage()
    setPersistent(answer)
    // Only a plain false counts as a refusal, which adds a line of text and turns the button into
    // another try.
    setRefused(answer === false)
  }

  if (isPersistent !== false || storageWarnDismissed) return null
  return (
    <div className="grid gap-3 rounded-md bg-well p-4">
      <p>{t(isForgottenAfterWeek() ? 'app.safariForgets' : 'app.browserMayForget')}</p>
      {isRefused && (
        <p role="status" className="text-sm text-soft">
          {t('app.persistenceRefused')}
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <Button look="primary" onClick={allow}>
          {t(isRefused ? 'app.tryAgain' : 'app.allowPersistence')}
        </Button>
        <Button look="text" onClick={() => setStorageWarnDismissed(true)}>
          {t('common.dismiss')}
        </Button>
      </div>
    </div>
  )
}
