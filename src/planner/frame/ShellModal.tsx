import type { ReactNode } from 'react'
import { Dialog } from '../../ui/Dialog'
import { useShell } from '../useShell'

interface ShellModalProps {
  title: string
  wide?: boolean
  children: ReactNode
}

/** The frame of the shell's open dialog. */
export function ShellModal({ title, wide, children }: ShellModalProps) {
  const { closeDialog } = useShell()
  return (
    <Dialog title={title || '我的空间'} closeLabel="关闭" onClose={closeDialog} wide={wide}>
      {children}
    </Dialog>
  )
}
