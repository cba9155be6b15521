/*
 * Draws a labelled group of buttons, one for each choice, in one of three looks. It holds no
 * state: the caller passes the chosen value, a click reports the clicked one through onChange, and
 * the mark moves once the caller passes that back. A click on the chosen button is reported too.
 */
import type { ReactNode } from 'react'

/**
 * The chosen button is styled through aria-pressed, so what is seen and what is read aloud can't
 * differ.
 */
const looks = {
  pills: { bar: 'flex-wrap gap-1', choice: 'rounded-md px-3 hover:bg-well aria-pressed:bg-accent-well' },
  /** Above a page's parts. */
  tabs: {
    bar: 'gap-6 border-b',
    choice: '-mb-px border-b-2 border-transparent px-1 hover:text-ink aria-pressed:border-accent',
  },
  /** One setting. */
  segments: {
    bar: 'rounded-md bg-well p-0.5',
    choice:
      'grow rounded-md px-3 hover:text-ink aria-pressed:bg-surface aria-pressed:shadow-card aria-pressed:inset-ring aria-pressed:inset-ring-accent/40',
  },
}

interface ChoiceBarProps<Value extends string> {
  /** What is chosen here, for those who don't see it. */
  label: string
  /**
   * The value is also the React key, so no two choices may share one.
   */
  choices: { value: Value; label: ReactNode; icon?: ReactNode }[]
  value: Value
  /**
   * Value is inferred from the choices and the value, not from this handler.
   */
  onChange(value: NoInfer<Value>): void
  look?: keyof typeof looks
  className?: string
}

/** Buttons of which one is always chosen: tabs, filters, the theme. */
export function ChoiceBar<Value extends string>({
  label,
  choices,
  value,
  onChange,
  look = 'pills',
  className = '',
}: ChoiceBarProps<Value>) {
  return (
    <fieldset className={`flex ${looks[look].bar} ${className}`}>
      <legend className="sr-only">{label}</legend>
      {choices.map(choice => (
        <button
          key={choice.value}
          type="button"
          aria-pressed={choice.value === value}
          onClick={() => onChange(choice.value)}
          className={`inline-flex min-h-touch min-w-touch items-center justify-center gap-2 text-soft transition-colors aria-pressed:font-medium aria-pressed:text-accent ${looks[look].choice}`}
        >
          {choice.icon}
          {choice.label}
        </button>
      ))}
    </fieldset>
  )
}
