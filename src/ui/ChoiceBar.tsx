import type { ReactNode } from 'react'

const chip = 'min-h-8 max-w-full truncate rounded-full border border-edge px-3 text-sm pointer-coarse:min-h-touch'

/** What is chosen has its text in the accent, on the accent's well; only filters are filled. */
const looks = {
  pills: {
    bar: 'flex-wrap gap-1',
    choice:
      'inline-flex min-h-touch min-w-touch items-center justify-center gap-2 rounded-md px-3 text-soft hover:bg-well aria-pressed:bg-accent-well aria-pressed:font-medium aria-pressed:text-accent',
  },
  /** Above a page's parts. */
  tabs: {
    bar: 'gap-6 border-b',
    choice:
      '-mb-px inline-flex min-h-touch min-w-touch items-center justify-center gap-2 border-b-2 border-transparent px-1 text-soft hover:text-ink aria-pressed:border-accent aria-pressed:font-medium aria-pressed:text-accent',
  },
  /** One setting of few values. */
  segments: {
    bar: 'flex-wrap rounded-md p-0.5 inset-ring inset-ring-line',
    choice:
      'inline-flex min-h-touch min-w-touch grow items-center justify-center gap-2 whitespace-nowrap rounded-sm px-3 text-soft hover:text-ink aria-pressed:bg-accent-well aria-pressed:font-medium aria-pressed:text-accent',
  },
  /** Many short values, of which several may be chosen. */
  chips: {
    bar: 'flex-wrap gap-2',
    choice: `${chip} hover:bg-well aria-pressed:border-accent aria-pressed:bg-accent-well aria-pressed:text-accent`,
  },
  /** Filled: what narrows a list must not be overlooked. */
  filters: {
    bar: 'flex-wrap gap-2',
    choice: `${chip} hover:bg-well aria-pressed:border-accent aria-pressed:bg-accent aria-pressed:text-on-accent`,
  },
}
type ChoiceLook = keyof typeof looks

interface ChoiceProps {
  /** Where its text alone doesn't say what it belongs to. */
  label?: string
  isChosen: boolean
  isDisabled?: boolean
  onPress(): void
  look?: ChoiceLook
  children: ReactNode
}

export const Choice = ({ label, isChosen, isDisabled, onPress, look = 'chips', children }: ChoiceProps) => (
  <button
    type="button"
    aria-label={label}
    aria-pressed={isChosen}
    disabled={isDisabled}
    onClick={onPress}
    className={`transition-colors disabled:opacity-50 ${looks[look].choice}`}
  >
    {children}
  </button>
)

/** Chips of which several may be chosen. */
export const Choices = ({ children }: { children: ReactNode }) => <div className="flex flex-wrap gap-2">{children}</div>

interface ChoiceBarProps<Value> {
  /** What is chosen here, for those who don't see it. */
  label: string
  choices: { value: Value; label: ReactNode; icon?: ReactNode; isDisabled?: boolean }[]
  /** None is marked when the choices lack it. */
  value: Value
  onChange(value: NoInfer<Value>): void
  look?: ChoiceLook
  className?: string
}

/** Buttons of which one is chosen: tabs, filters, the theme, a setting. */
export function ChoiceBar<Value extends string | number | null>({
  label,
  choices,
  value,
  onChange,
  look = 'pills',
  className = '',
}: ChoiceBarProps<Value>) {
  return (
    <fieldset className={`flex min-w-0 ${looks[look].bar} ${className}`}>
      <legend className="sr-only">{label}</legend>
      {choices.map(choice => (
        <Choice
          key={String(choice.value)}
          look={look}
          isChosen={choice.value === value}
          isDisabled={choice.isDisabled}
          onPress={() => onChange(choice.value)}
        >
          {choice.icon}
          {choice.label}
        </Choice>
      ))}
    </fieldset>
  )
}
