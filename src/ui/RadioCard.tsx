interface RadioCardProps {
  /** Of the choice that it belongs to. */
  name: string
  label: string
  hint: string
  isChosen: boolean
  onChoose(): void
}

/** One of a few answers that take some words. */
export const RadioCard = ({ name, label, hint, isChosen, onChoose }: RadioCardProps) => (
  <label className="flex gap-3 rounded-md border px-4 py-3 transition-colors hover:bg-well has-checked:border-accent has-checked:bg-accent-well">
    <input
      type="radio"
      name={name}
      className="mt-1.5 shrink-0 self-start accent-accent"
      checked={isChosen}
      onChange={onChoose}
    />
    <span>
      <span className="block font-medium">{label}</span>
      <span className="block text-sm text-soft">{hint}</span>
    </span>
  </label>
)
