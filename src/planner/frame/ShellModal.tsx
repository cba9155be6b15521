/*
 * Puts content into the planner's dialog and ties closing to the shell, so its users pass no
 * `onClose`.
 */
import type { ReactNode } from 'react'
import { PlannerDialog } from '../controls/PlannerDialog'
import { useShell } from '../useShell'

interface ShellModalProps {
  /**
   * An empty one gives way to the default title too.
   */
  title: string
  wide?: boolean
  children: ReactNode
}

/** The frame of the shell's open dialog. */
export function ShellModal({ title, wide, children }: ShellModalProps) {
  const { closeDialog } = useShell()
  return (
    <PlannerDialog title={title || '我的空间'} closeLabel="关闭" onClose={closeDialog} wide={wide}>
      {children}
    </PlannerDialog>
  )
}
