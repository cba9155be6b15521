import { pressOf } from '../../ui/Button'

interface ChoiceButtonProps {
  label: string
  hint: string
  /** What most people want. */
  isAdvised: boolean
  /** While an answer is being carried out. */
  isWaiting?: boolean
  onClick(): void
}

/** One answer to a question about all plans, with what it means. */
export const ChoiceButton = ({ label, hint, isAdvised, isWaiting, onClick }: ChoiceButtonProps) => (
  <button
    type="button"
    aria-disabled={isWaiting}
    onClick={pressOf({ onClick, 'aria-disabled': isWaiting })}
    className={`rounded-md border px-4 py-3 text-left transition-colors aria-disabled:opacity-50 ${isAdvised ? 'border-accent bg-accent-well' : 'hover:bg-well'}`}
  >
    <span className="block font-medium">{label}</span>
    <span className="block text-sm text-soft">{hint}</span>
  </button>
)
