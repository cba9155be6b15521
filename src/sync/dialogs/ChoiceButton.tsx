interface ChoiceButtonProps {
  label: string
  hint: string
  /** What most people want. */
  isAdvised: boolean
  onClick(): void
}

/** One answer to a question about all plans, with what it means. */
export const ChoiceButton = ({ label, hint, isAdvised, onClick }: ChoiceButtonProps) => (
  <button
    type="button"
    onClick={onClick}
    className={`rounded-md border px-4 py-3 text-left transition-colors ${isAdvised ? 'border-accent bg-accent-well' : 'hover:bg-well'}`}
  >
    <span className="block font-medium">{label}</span>
    <span className="block text-sm text-soft">{hint}</span>
  </button>
)
