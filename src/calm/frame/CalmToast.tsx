/*
 * Shows the calm layout's current short message, or nothing while there is none.
 */
import { JoinedToast } from '../../ui/Toast'
import { useCalm } from '../useCalm'

export function CalmToast() {
  const { toast } = useCalm()
  return (
    toast && (
      <JoinedToast>
        <span className="block text-pretty">{toast.text}</span>
      </JoinedToast>
    )
  )
}
