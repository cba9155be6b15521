import { useAppContext } from '../../core'
import { useFullscreenEscape } from './useFullscreenEscape'
import { useKeyboardShortcuts } from './useKeyboardShortcuts'
import { useMultiFingerUndo } from './useMultiFingerUndo'
import { usePlannerKeys } from './usePlannerKeys'

/** Lets the classic layout be driven by keys, and by resting fingers. */
export function useClassicKeys(): void {
  const { isMobile, performUndo, performRedo } = useAppContext()
  useKeyboardShortcuts(usePlannerKeys())
  useMultiFingerUndo({ isMobile, performUndo, performRedo })
  useFullscreenEscape()
}
