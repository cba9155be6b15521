import { type ComponentProps, useId } from 'react'
import { Dialog } from '../../ui/Dialog'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'

/** Every dialog of this layout. Back closes it, rather than lead away from the planner. */
export function PlannerDialog(dialog: ComponentProps<typeof Dialog>) {
  useHistoryBackClose({ key: useId(), onClose: dialog.onClose, coveredBy: '' })
  return <Dialog {...dialog} />
}
