import { useAppContext } from '../core'
import { useHistoryBackClose } from '../ui/useHistoryBackClose'

/** On a phone, Back closes this dialog and leaves alone what lies beneath. */
export function useBackOnPhone(key: string, onClose: () => void, coveredBy = '') {
  useHistoryBackClose({ open: useAppContext().isMobile, key, onClose, coveredBy })
}
