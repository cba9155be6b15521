import { type MouseEvent, type ReactNode, useEffect, useRef } from 'react'
import { afterPress } from '../../ui/heldPress'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { FieldButton, type FieldProps } from './FieldButton'

interface FieldMenuProps extends FieldProps {
  /** What stands on the button in place of the field's value. */
  shown?: ReactNode
  className?: string
  /** The menu's width. */
  menuClassName?: string
  children: ReactNode
}

/** A field whose button opens a menu beside itself. */
export function FieldMenu({
  field,
  isInSheet,
  isOpen,
  setOpen,
  shown,
  className,
  menuClassName = '',
  children,
}: FieldMenuProps) {
  const frame = useRef<HTMLDivElement>(null)
  const menu = useRef<HTMLDivElement>(null)
  // With a menu may go the room that the form has kept for its choice.
  const close = () => afterPress(() => setOpen(false))
  useLightDismiss(frame, isOpen, close)
  useEffect(() => {
    if (!isOpen) return
    const button = frame.current?.querySelector('button')
    const chosen = menu.current?.querySelector<HTMLElement>('[aria-pressed=true]')
    const first = chosen ?? menu.current?.querySelector<HTMLElement>('button')
    first?.focus()
    menu.current?.scrollIntoView({ block: 'nearest' })
    return () => {
      if (document.activeElement === document.body) button?.focus()
    }
  }, [isOpen])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears the focus go on
    <div
      ref={frame}
      className="relative min-w-0"
      onBlur={({ currentTarget, relatedTarget }) => {
        // Else the menu covers the fields to which Tab leads.
        const isInForm = relatedTarget?.closest('form')
        if (isOpen && isInForm && !currentTarget.contains(relatedTarget)) close()
      }}
    >
      <FieldButton field={field} aria-expanded={isOpen} className={className} onClick={() => setOpen(!isOpen)}>
        {shown}
      </FieldButton>
      {isOpen && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
        <div
          ref={menu}
          role="group"
          aria-label={field.label}
          className={`absolute z-10 animate-appear rounded-lg border border-edge/60 bg-surface shadow-float ${isInSheet ? 'bottom-full mb-1' : 'top-full mt-1'} ${menuClassName}`}
        >
          {children}
        </div>
      )}
    </div>
  )
}

interface MenuRowProps {
  isChosen?: boolean
  onClick(event: MouseEvent): void
  children: ReactNode
}

export const MenuRow = ({ isChosen, onClick, children }: MenuRowProps) => (
  <button
    type="button"
    aria-pressed={isChosen}
    onClick={onClick}
    className="flex min-h-9 w-full items-center gap-2 rounded-md px-3 py-1 text-left -outline-offset-2 hover:bg-well aria-pressed:bg-accent-well aria-pressed:font-medium pointer-coarse:min-h-touch"
  >
    {children}
  </button>
)
