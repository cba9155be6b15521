import type { ReactNode } from 'react'
import { PlannerDialog } from '../controls/PlannerDialog'
import { useCalm } from '../useCalm'

interface CalmModalProps {
  title: string
  wide?: boolean
  children: ReactNode
}

/** The frame of the calm layout's open dialog. */
export function CalmModal({ title, wide, children }: CalmModalProps) {
  const { closeDialog } = useCalm()
  return (
    <PlannerDialog title={title || '我的空间'} closeLabel="关闭" onClose={closeDialog} wide={wide}>
      {children}
    </PlannerDialog>
  )
}
