import type { ReactNode } from 'react'

interface ChoiceBarProps<Value extends string> {
  /** What is chosen here, for those who don't see it. */
  label: string
  choices: { value: Value; label: ReactNode; icon?: ReactNode }[]
  value: Value
  onChange(value: NoInfer<Value>): void
  className?: string
}

/** Buttons of which one is always chosen: tabs, filters, the theme. */
export function ChoiceBar<Value extends string>({
  label,
  choices,
  value,
  onChange,
  className = '',
}: ChoiceBarProps<Value>) {
  return (
    <fieldset className={`flex flex-wrap gap-1 ${className}`}>
      <legend className="sr-only">{label}</legend>
      {choices.map(choice => (
        <button
          key={choice.value}
          type="button"
          aria-pressed={choice.value === value}
          onClick={() => onChange(choice.value)}
          className="inline-flex min-h-touch items-center justify-center gap-2 rounded-md px-3.5 text-soft transition-colors hover:bg-well aria-pressed:bg-accent-well aria-pressed:font-medium aria-pressed:text-accent"
        >
          {choice.icon}
          {choice.label}
        </button>
      ))}
    </fieldset>
  )
}
