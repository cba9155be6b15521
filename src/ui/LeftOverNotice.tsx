import { Button } from './Button'

interface LeftOverNoticeProps {
  text: string
  dropLabel: string
  onDrop(): void
}

/** Stands above what was typed into a form some time ago and never saved. */
export const LeftOverNotice = ({ text, dropLabel, onDrop }: LeftOverNoticeProps) => (
  <div className="flex flex-wrap items-center justify-between gap-x-3 rounded-md bg-accent-well py-0.5 pr-1 pl-4">
    <p role="status" className="py-1.5">
      {text}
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
      {dropLabel}
    </Button>
  </div>
)
