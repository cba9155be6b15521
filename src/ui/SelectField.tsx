/*
 * Wraps a native select in a label, a drawn arrow and an optional hint, tied together by one id.
 * The value and change handler pass straight through to the select, so the caller holds the
 * choice, while `className` goes to the outer frame.
 */
import { ChevronDown } from 'lucide-react'
import { type ComponentProps, useId } from 'react'

interface SelectFieldProps extends ComponentProps<'select'> {
  /**
   * Even when hidden it stays in the page for screen readers.
   */
  label: string
  /** Where the choices themselves say what is chosen. */
  hidesLabel?: boolean
  hint?: string
  /**
   * Values must be unique, as they are the keys too. A number comes back from the change event as
   * text: 3 is read as "3".
   */
  choices: { value: string | number; label: string }[]
}

/** One of a few choices; it looks like the text fields beside it. Choices in groups are its children. */
export function SelectField({
  label,
  hidesLabel,
  hint,
  choices,
  className = '',
  children,
  id,
  ...select
}: SelectFieldProps) {
  // Generated even when the caller brings an id, because a hook can't be called conditionally. The
  // hint's id is derived from whichever is used.
  const ownId = useId()
  const selectId = id ?? ownId
  return (
    <div className={`grid grid-cols-1 content-start gap-1 ${className}`}>
      <label htmlFor={selectId} className={hidesLabel ? 'sr-only' : 'text-sm text-soft'}>
        {label}
      </label>
      <div className="relative">
        <select
          id={selectId}
          aria-describedby={hint && `${selectId}-hint`}
          className="min-h-touch w-full appearance-none truncate field-frame pr-9 pl-3 disabled:border-line disabled:bg-well disabled:text-soft"
          {...select}
        >
          {choices.map(choice => (
            <option key={choice.value} value={choice.value}>
              {choice.label}
            </option>
          ))}
          {children}
        </select>
        <ChevronDown
          size={18}
          className="pointer-events-none absolute inset-y-0 right-3 my-auto text-soft"
          aria-hidden
        />
      </div>
      {hint && (
        <p id={`${selectId}-hint`} className="text-sm text-soft">
          {hint}
        </p>
      )}
    </div>
  )
}
