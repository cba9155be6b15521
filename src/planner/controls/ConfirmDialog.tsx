import { useId } from 'react'
import { ConfirmDialog as Question } from '../../ui/ConfirmDialog'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'

interface ConfirmDialogProps {
  /** Names what is about to happen; the button that does it says the same. */
  title: string
  question: string
  onConfirm(): void
  onClose(): void
}

/** Asks before something that can't be taken back. Back says no. */
export function ConfirmDialog(question: ConfirmDialogProps) {
  useHistoryBackClose({ key: useId(), onClose: question.onClose, coveredBy: '' })
  return <Question cancelLabel="取消" {...question} />
}
