import { ConfirmDialog as Question } from '../../ui/ConfirmDialog'

interface ConfirmDialogProps {
  /** Names what is about to happen; the button that does it says the same. */
  title: string
  question: string
  onConfirm(): void
  onClose(): void
}

/** Asks before something that can't be taken back. */
export const ConfirmDialog = (question: ConfirmDialogProps) => <Question cancelLabel="取消" {...question} />
