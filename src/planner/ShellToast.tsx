/*
 * Shows the text of the shell's toast while there is one.
 */
import { JoinedToast } from '../ui/Toast'
import { useShell } from './useShell'

export function ShellToast() {
  const { toast } = useShell()
  return toast && <JoinedToast>{toast.text}</JoinedToast>
}
