import { applyVoice, useVoicePlanner, type VoiceResult } from '../../ai'
import { useCommands } from '../../core'
import { sendThought } from './sendActions'

/** Changes the tray's own copy at once, and has the main window do the same. */
export function useApplyVoiceInTray() {
  // Only the main window writes into the notes vault.
  const planner = { ...useVoicePlanner(), asVaultTask: <Added>(added: Added) => added }
  const { apply } = useCommands({
    apply(result: VoiceResult) {
      applyVoice(planner, result)
      sendThought({ id: crypto.randomUUID(), result })
    },
  })
  return apply
}
