import type { ComponentProps } from 'react'
import { useAppContext } from '../core'
import { BottomSheet } from '../ui/BottomSheet'
import { Dialog } from '../ui/Dialog'

interface SheetDialogProps extends ComponentProps<typeof Dialog> {
  title: string
  closeLabel: string
  /** Marks the sheet's entry in the browser's history. */
  historyKey: string
}

/** A dialog, which is a sheet on phones. */
export function SheetDialog({ historyKey, ...dialog }: SheetDialogProps) {
  const { title, closeLabel, closesOnBackdrop, onClose, children } = dialog
  if (!useAppContext().isMobile) return <Dialog {...dialog} />
  return (
    <BottomSheet
      historyKey={historyKey}
      title={title}
      closeLabel={closeLabel}
      closesOnBackdrop={closesOnBackdrop}
      onClose={onClose}
    >
      {children}
    </BottomSheet>
  )
}
