import { useSyncContext } from '../core'
import { useCalm } from './useCalm'
import { notSavedText } from './useStoredState'

/**
 * Tells of a change to the planner's own lists once the store has taken it. What the store refuses stays on the screen,
 * and is tried again.
 */
export function useSavedToast() {
  const { saveData } = useSyncContext()
  const { showShellToast } = useCalm()
  return (savedText?: string, undoes = false) => {
    if (saveData().length > 0) showShellToast(notSavedText)
    else if (savedText) showShellToast(savedText, undoes)
  }
}
