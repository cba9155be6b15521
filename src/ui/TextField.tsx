import { type ComponentProps, type ReactNode, useId } from 'react'
import { scrollOn } from './scrollOn'

interface TextFieldProps extends ComponentProps<'input'> {
  label: string
  hint?: ReactNode
  /** Stands in the field at its end, such as the button that shows a password. */
  end?: ReactNode
}

export function TextField({ label, hint, end, className = '', id, ...input }: TextFieldProps) {
  const ownId = useId()
  const inputId = id ?? ownId
  return (
    <div className={`grid grid-cols-1 content-start gap-1 ${className}`}>
      <label htmlFor={inputId} className="text-sm text-soft">
        {label}
      </label>
      <div className="flex rounded-md border border-edge bg-surface transition-colors focus-within:border-accent focus-within:outline-1 focus-within:outline-accent has-user-invalid:border-red">
        <input
          id={inputId}
          aria-describedby={hint ? `${inputId}-hint` : undefined}
          // On a clear ground, Safari doesn't pale the date that it shows in an empty field.
          className="min-h-touch w-full min-w-0 rounded-md bg-surface px-3 outline-none"
          onWheel={scrollOn}
          {...input}
        />
        {end}
      </div>
      {hint && (
        <p id={`${inputId}-hint`} className="text-sm text-soft">
          {hint}
        </p>
      )}
    </div>
  )
}
