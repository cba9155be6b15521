import type { ComponentProps } from 'react'
import { pressOf } from './Button'

interface IconButtonProps extends ComponentProps<'button'> {
  /** What the icon means: read out, and shown as a hint under the pointer. */
  label: string
}

export function IconButton({ label, className = '', ...button }: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      className={`inline-grid size-touch shrink-0 place-items-center rounded-md text-soft transition-colors hover:bg-well hover:text-ink disabled:opacity-50 aria-disabled:opacity-50 aria-pressed:text-accent ${className}`}
      {...button}
      onClick={pressOf(button)}
    />
  )
}
