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
      // A mouse hits its unseen border, too: a positioned box on every button makes long lists slow to paint.
      className={`-m-0.5 box-content grid size-5 shrink-0 place-items-center rounded-[0.5rem] border-2 border-transparent bg-clip-padding forced-colors:border-[Canvas] outline-offset-0 outline-current hover:bg-white/25 pointer-coarse:relative pointer-coarse:after:absolute pointer-coarse:after:-inset-x-1 pointer-coarse:after:-inset-y-3 ${className}`}
      {...button}
    />
  )
}
