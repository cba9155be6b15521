import type { ComponentProps, MouseEvent } from 'react'

const looks = {
  /** The one thing that a screen or dialog asks for. */
  primary: 'bg-accent text-on-accent hover:bg-accent-strong forced-colors:border',
  plain: 'border bg-surface hover:bg-well',
  /** Beside other things: in rows, under texts. */
  text: 'text-accent hover:bg-accent-well',
  danger: 'text-red hover:bg-red/10',
}

type Look = keyof typeof looks

interface ButtonProps extends ComponentProps<'button'> {
  look?: Look
}

/** Also for a link that looks like a button. */
export const buttonLook = (look: Look) =>
  `inline-flex min-h-touch items-center justify-center gap-2 rounded-md px-4 py-1.5 font-medium transition-colors disabled:bg-well disabled:text-soft aria-disabled:bg-well aria-disabled:text-soft ${looks[look]}`

const refuse = (event: MouseEvent) => event.preventDefault()

/**
 * What a press does. While that still runs, a button is `aria-disabled`: `disabled` would take the focus away from whoever
 * waits. It then takes no press, and sends no form.
 */
export const pressOf = ({ onClick, 'aria-disabled': isWaiting }: ComponentProps<'button'>) =>
  isWaiting ? refuse : onClick

export function Button({ look = 'plain', className = '', ...button }: ButtonProps) {
  return <button type="button" className={`${buttonLook(look)} ${className}`} {...button} onClick={pressOf(button)} />
}
