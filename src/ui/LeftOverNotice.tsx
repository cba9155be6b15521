import { Button } from './Button'
import { useTranslation } from './useTranslation'

interface LeftOverNoticeProps {
  /** In the words of a layout that has its own. */
  texts?: { notice: string; drop: string }
  onDrop(): void
}

/** Stands above what was typed into a form some time ago and never saved. */
export function LeftOverNotice({ texts, onDrop }: LeftOverNoticeProps) {
  const { t } = useTranslation()
  const { notice, drop } = texts ?? { notice: t('task.typedEarlier'), drop: t('task.discardTyped') }
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-3 rounded-md bg-accent-well py-0.5 pr-1 pl-4">
      <p role="status" className="py-1.5">
        {notice}
      </p>
      <Button
        look="text"
        className="px-3! text-sm"
        onClick={({ currentTarget }) => {
          // The button goes with the notice.
          currentTarget.closest<HTMLElement>('[role=dialog]')?.focus()
          onDrop()
        }}
      >
        {drop}
      </Button>
    </div>
  )
}
