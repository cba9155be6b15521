import { type ComponentProps, useId } from 'react'
import { Dialog } from '../../ui/Dialog'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'

/** Every dialog of this layout. Back closes it as a press beside it does, rather than lead away from the planner. */
export function PlannerDialog(dialog: ComponentProps<typeof Dialog>) {
  useHistoryBackClose({ key: useId(), onClose: dialog.onSlip ?? dialog.onClose, coveredBy: '' })
  return <Dialog {...dialog} />
}
