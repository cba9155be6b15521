import type { ComponentProps } from 'react'

interface CardButtonProps extends ComponentProps<'button'> {
  /** What the icon means: read out, and shown as a hint under the pointer. */
  label: string
}

/** An icon on the colour of a card. A press on it does nothing to the card itself. */
export function CardButton({ label, onClick, className = '', ...button }: CardButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      onClick={event => {
        event.stopPropagation()
        onClick?.(event)
      }}
      className={`relative grid size-5 shrink-0 place-items-center rounded-sm outline-current after:absolute after:-inset-0.5 hover:bg-white/25 pointer-coarse:after:-inset-x-1 pointer-coarse:after:-inset-y-3 ${className}`}
      {...button}
    />
  )
}
