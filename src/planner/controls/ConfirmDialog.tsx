import { Button } from '../../ui/Button'
import { PlannerDialog } from './PlannerDialog'

interface ConfirmDialogProps {
  /** Names what is about to happen; the button that does it says the same. */
  title: string
  question: string
  onConfirm(): void
  onClose(): void
}

/** Asks before something that can't be taken back. */
export function ConfirmDialog({ title, question, onConfirm, onClose }: ConfirmDialogProps) {
  return (
    <PlannerDialog title={title} closeLabel="关闭" onClose={onClose}>
      <p>{question}</p>
      <div className="mt-6 flex flex-wrap justify-end gap-3">
        <Button onClick={onClose}>取消</Button>
        <Button
          look="danger"
          onClick={() => {
            onClose()
            onConfirm()
          }}
        >
          {title}
        </Button>
      </div>
    </PlannerDialog>
  )
}
