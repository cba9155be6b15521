import { useId } from 'react'
import { Button } from './Button'
import { Dialog } from './Dialog'
import type { LayerLevel } from './Layer'
import { useHistoryBackClose } from './useHistoryBackClose'

interface ConfirmDialogProps {
  /** Names what is about to happen. */
  title: string
  question: string
  /** What else follows from it. */
  note?: string
  /** On the button that does it; the title, if left out. */
  confirmLabel?: string
  cancelLabel: string
  onConfirm(): void
  onClose(): void
  level?: LayerLevel
}

/** Asks before something that can't be taken back. Back says no. */
export function ConfirmDialog({
  title,
  question,
  note,
  confirmLabel = title,
  cancelLabel,
  onConfirm,
  onClose,
  level,
}: ConfirmDialogProps) {
  useHistoryBackClose({ key: useId(), onClose, coveredBy: '' })
  return (
    <Dialog title={title} closeLabel={cancelLabel} onClose={onClose} level={level}>
      <p>{question}</p>
      {note && <p className="mt-2 text-sm text-soft">{note}</p>}
      <div className="mt-6 flex flex-wrap justify-end gap-3">
        <Button onClick={onClose}>{cancelLabel}</Button>
        <Button
          look="danger"
          onClick={() => {
            onClose()
            onConfirm()
          }}
        >
          {confirmLabel}
        </Button>
      </div>
    </Dialog>
  )
}
