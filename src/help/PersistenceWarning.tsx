import { useEffect, useState } from 'react'
import { useAppContext } from '../core'
import { isForgottenAfterWeek, isStoragePersistent, requestPersistentStorage } from '../platform/persistentStorage'
import { Button } from '../ui/Button'
import { useTranslation } from '../ui/useTranslation'

/** Shown while the browser may clear the user's data, with a way to have it keep them. */
export function PersistenceWarning() {
  const { t } = useTranslation()
  const { storageWarnDismissed, setStorageWarnDismissed } = useAppContext()
  const [isPersistent, setPersistent] = useState<boolean | null>(null)
  const [isRefused, setRefused] = useState(false)

  useEffect(() => {
    isStoragePersistent().then(setPersistent)
  }, [])

  async function allow() {
    const answer = await requestPersistentStorage()
    setPersistent(answer)
    setRefused(answer === false)
  }

  if (isPersistent !== false || storageWarnDismissed) return null
  return (
    <div className="grid gap-3 rounded-md bg-well p-4">
      <p>
        {isForgottenAfterWeek()
          ? 'Safari deletes your data after seven days without a visit, unless you open the planner from your home screen.'
          : 'Your data may be cleared by the browser when storage is low.'}
      </p>
      {isRefused && (
        <p role="status" className="text-sm text-soft">
          Your browser declined the request. Browsers usually only grant persistent storage once Tolvane is installed to
          your home screen. Open the browser menu and choose “Add to Home screen” / “Install app”, then reopen Tolvane
          from the home-screen icon.
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <Button look="primary" onClick={allow}>
          {isRefused ? 'Try again' : 'Allow persistent storage'}
        </Button>
        <Button look="text" onClick={() => setStorageWarnDismissed(true)}>
          {t('common.dismiss')}
        </Button>
      </div>
    </div>
  )
}
