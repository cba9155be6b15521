import { useAppContext } from '../../core'
import { useKeyboardShortcuts } from '../../editing'

/** Undo and redo for the whole page. A field that is being written in has its own. */
export function useUndoKeys() {
  const { performUndo, performRedo } = useAppContext()
  useKeyboardShortcuts([
    { presses: { 'Control+z': performUndo, 'Control+Shift+z': performRedo, 'Control+y': performRedo } },
  ])
}
