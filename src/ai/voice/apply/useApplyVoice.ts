/*
 * Binds `applyVoice` to the app: one hook gathers what a planner needs from the app and sync
 * contexts, the other turns it into a single function that takes a result.
 */
import { useAppContext, useCommands, useSyncContext } from '../../../core'
import { useTranslation } from '../../../ui/useTranslation'
import type { VoiceResult } from '../voiceTypes'
import { applyVoice, type VoicePlanner } from './applyVoice'

export function useVoicePlanner(): VoicePlanner {
  const { t } = useTranslation()
  const { listsNow, changeLists, pushUndo, setUndoToast, playUISound, showAdded } = useAppContext()
  const { setSyncNotification, asVaultTask } = useSyncContext()
  const notices = { t, playUISound, setUndoToast, setSyncNotification, showAdded }
  return { listsNow, changeLists, pushUndo, asVaultTask, ...notices }
}

/** For the main window. */
export function useApplyVoice() {
  // Gathered anew on each render, so `apply` is built from the current context values.
  const planner = useVoicePlanner()
  return useCommands({ apply: (result: VoiceResult) => applyVoice(planner, result) }).apply
}
