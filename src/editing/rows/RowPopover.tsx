import { type CSSProperties, type MouseEvent, type ReactNode, type RefObject, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { useLightDismiss } from '../../ui/useLightDismiss'

/** For a button that opens a popover and closes it again: what each of them is given. */
export function useRowPopover() {
  const opener = useRef<HTMLButtonElement>(null)
  const [isOpen, setOpen] = useState(false)
  const button = {
    ref: opener,
    type: 'button',
    'aria-expanded': isOpen,
    onClick(event: MouseEvent) {
      // What lies beneath has a press of its own.
      event.stopPropagation()
      setOpen(!isOpen)
    },
  } as const
  return { isOpen, button, popover: { opener, onClose: () => setOpen(false) } }
}

interface RowPopoverProps {
  label: string
  /** The button to which it belongs. */
  opener: RefObject<HTMLElement | null>
  side?: 'below' | 'beside'
  onClose(): void
  className: string
  style?: CSSProperties
  children: ReactNode
}

/** Tells more of a row or card, lightly over the page. */
export function RowPopover(props: RowPopoverProps) {
  const { label, opener, side = 'below', onClose, className, style, children } = props
  const panel = useRef<HTMLDivElement>(null)
  useLightDismiss(panel, true, onClose, opener)
  // A screen reader reads it when it has the focus.
  useEffect(() => {
    const button = opener.current
    panel.current?.querySelector<HTMLElement>('[role=dialog]')?.focus({ preventScroll: true })
    return () => button?.focus({ preventScroll: true })
  }, [opener])
  useEffect(() => {
    window.addEventListener('resize', onClose, { once: true })
    return () => window.removeEventListener('resize', onClose)
  })
  // Cards cut off what hangs out of them, and may be half transparent.
  return createPortal(
    <div ref={panel}>
      <AnchoredPanel
        role="dialog"
        aria-label={label}
        tabIndex={-1}
        anchor={opener.current}
        side={side}
        className={`p-3 text-sm outline-none ${className}`}
        style={style}
      >
        {children}
      </AnchoredPanel>
    </div>,
    document.body,
  )
}
