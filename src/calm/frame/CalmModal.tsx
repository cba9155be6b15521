import type { ReactNode } from 'react'
import { PlannerDialog } from '../controls/PlannerDialog'
import { useCalm } from '../useCalm'

interface CalmModalProps {
  title: string
  wide?: boolean
  /** Comes before the cross or Escape closes it: these are a no, Back and a press beside it are slips. */
  onCallOff?(): void
  children: ReactNode
}

/** The frame of the calm layout's open dialog. */
export function CalmModal({ title, wide, onCallOff, children }: CalmModalProps) {
  const { closeDialog } = useCalm()
  return (
    <PlannerDialog
      title={title || '我的空间'}
      closeLabel="关闭"
      onClose={() => {
        onCallOff?.()
        closeDialog()
      }}
      onSlip={closeDialog}
      wide={wide}
    >
      {children}
    </PlannerDialog>
  )
}
