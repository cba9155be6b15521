import type { ComponentProps } from 'react'

const looks = {
  /** The one thing that a screen or dialog asks for. */
  primary: 'bg-accent text-on-accent hover:bg-accent-strong forced-colors:border',
  plain: 'border bg-surface hover:bg-well',
  /** Beside other things: in rows, under texts. */
  text: 'text-accent hover:bg-accent-well',
  danger: 'text-red hover:bg-red/10',
}

interface ButtonProps extends ComponentProps<'button'> {
  look?: keyof typeof looks
}

export function Button({ look = 'plain', className = '', ...button }: ButtonProps) {
  return (
    <button
      type="button"
      className={`inline-flex min-h-touch items-center justify-center gap-2 rounded-md px-4 py-1.5 font-medium transition-colors disabled:bg-well disabled:text-soft aria-disabled:bg-well aria-disabled:text-soft ${looks[look]} ${className}`}
      {...button}
    />
  )
}
