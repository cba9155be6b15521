import { useAppContext } from '../../core'
import { useEscape } from '../../ui/escapeStack'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'

/** Escape, and Back on a phone, lead one step back. Else they would close the dialog, and all corrections would be lost. */
export function useStepBack(key: string, goBack: () => void) {
  useEscape(true, goBack)
  useHistoryBackClose({ open: useAppContext().isMobile, key, onClose: goBack, coveredBy: '' })
}
