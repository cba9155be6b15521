import { useEffect } from 'react'
import { i18n, type UndoToast, useBusyWhile, useLeaveQuestion } from '../core'

interface UnsavedSettingsInput {
  currentTime: Date
  hasUnsavedSettings: boolean
  storeSettings(): void
  setUndoToast(toast: UndoToast): void
}

/** A setting for which the store has no room waits as the lists do: the user hears of it, and each tick tries again. */
export function useUnsavedSettings(input: UnsavedSettingsInput): void {
  const { currentTime, hasUnsavedSettings, storeSettings, setUndoToast } = input
  useEffect(() => {
    if (hasUnsavedSettings) setUndoToast({ message: i18n.t('app.storageFull'), actionable: false })
  }, [hasUnsavedSettings, setUndoToast])
  useEffect(() => {
    if (hasUnsavedSettings) storeSettings()
  }, [currentTime])
  useBusyWhile(hasUnsavedSettings, true)
  useLeaveQuestion(hasUnsavedSettings)
}
