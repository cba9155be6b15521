/*
 * Draws the text of the shell's current toast, or nothing without one.
 */
import { JoinedToast } from '../../ui/Toast'
import { useShell } from '../useShell'

export function ShellToast() {
  const { toast } = useShell()
  return (
    toast && (
      <JoinedToast>
        <span className="block text-pretty">{toast.text}</span>
      </JoinedToast>
    )
  )
}
