import { useEffect } from 'react'
import { addDeepLinkRoutes, useCommands, useSharedState } from '../../core'
import type { VoiceResult } from './voiceTypes'

/** A request to open the voice input. */
export interface VoiceOpening {
  /** The microphone goes on without another press. */
  listensAtOnce: boolean
}

export interface VoiceInputProps {
  /** Each request is a new one. */
  opening: VoiceOpening
  apply(result: VoiceResult): void
  /** Whether the review holds corrections. */
  onCorrected?(isCorrected: boolean): void
  onClose(): void
}

interface VoiceDialogInput {
  openWhenFree(open: () => void): void
  showAddTask: boolean
  leaveEditor(): void
}

export function useVoiceDialog({ openWhenFree, showAddTask, leaveEditor }: VoiceDialogInput) {
  const [showVoiceInput, setShowVoiceInput] = useSharedState<VoiceOpening | null>(null)
  const commands = useCommands({
    openVoiceInput: () => setShowVoiceInput({ listensAtOnce: false }),
    closeVoiceInput: () => setShowVoiceInput(null),
  })
  const { listen } = useCommands({
    listen() {
      // It holds nothing that isn't saved, and would lie above the dialog.
      if (showAddTask) leaveEditor()
      setShowVoiceInput({ listensAtOnce: true })
    },
  })
  useEffect(() => addDeepLinkRoutes({ voiceInput: () => openWhenFree(listen) }), [openWhenFree, listen])
  return { showVoiceInput, ...commands }
}
