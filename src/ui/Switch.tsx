/*
 * Draws a checkbox as a switch inside a label that spans the row, so the browser itself passes a
 * press on the text to the input. It keeps no state: the new value goes to the caller and shows
 * once it comes back as `checked`.
 */
import { type ReactNode, useId } from 'react'

interface SwitchProps {
  label: string
  /** Before the label. */
  icon?: ReactNode
  hint?: ReactNode
  checked: boolean
  /**
   * Gets the state asked for, not the present one.
   */
  onChange(checked: boolean): void
  disabled?: boolean
}

/** A row that turns something on or off; a press anywhere in it counts. */
export function Switch({ label, icon, hint, checked, onChange, disabled }: SwitchProps) {
  // Names the switch by the label text alone. Otherwise the surrounding label would draw the hint
  // into the name, and it would be read out again as the description.
  const id = useId()
  return (
    <label className="flex min-h-touch items-center justify-between gap-4 py-1.5">
      {icon}
      <span className="grow wrap-anywhere">
        <span id={id}>{label}</span>
        {hint && (
          <span id={`${id}-hint`} className="block text-sm text-soft">
            {hint}
          </span>
        )}
      </span>
      <input
        type="checkbox"
        role="switch"
        aria-checked={checked}
        aria-labelledby={id}
        aria-describedby={hint ? `${id}-hint` : undefined}
        checked={checked}
        disabled={disabled}
        onChange={event => onChange(event.target.checked)}
        className="h-6 w-10 shrink-0 appearance-none rounded-full border border-edge bg-well p-0.5 transition-colors before:block before:size-4.5 before:rounded-full before:bg-edge before:transition-transform checked:border-accent checked:bg-accent checked:before:translate-x-4 checked:before:bg-on-accent disabled:opacity-50"
      />
    </label>
  )
}
