/*
 * Draws a button with a count and, while it is open, a panel anchored to it. One state decides
 * whether the panel exists: the button toggles it, and the dismiss hook or the content can close
 * it. The content is a function called only while open, so a closed popover builds none of its
 * cards.
 */
import { type ReactNode, useRef, useState } from 'react'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { useLightDismiss } from '../../ui/useLightDismiss'

interface CountPopoverProps {
  /** Says how many there are. */
  label: string
  className: string
  /** The width of the panel, in pixels. */
  width: number
  children(close: () => void): ReactNode
}

/** A button that counts items, and shows them over the page. */
export function CountPopover({ label, className, width, children }: CountPopoverProps) {
  const [isOpen, setOpen] = useState(false)
  // Already set when the panel reads it during render, as only a click on the mounted button opens
  // it.
  const frame = useRef<HTMLSpanElement>(null)
  const close = () => setOpen(false)
  useLightDismiss(frame, isOpen, close)
  return (
    <span ref={frame} className="shrink-0">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className={`relative rounded-full px-2 text-xs/5 font-semibold after:absolute after:-inset-x-0.5 after:-inset-y-1.5 ${className}`}
      >
        {label}
      </button>
      {isOpen && (
        <AnchoredPanel
          anchor={frame.current}
          side="below"
          style={{ width }}
          className="grid max-h-[60dvh] grid-cols-1 gap-1 overflow-y-auto bg-surface p-2 text-left"
        >
          {children(close)}
        </AnchoredPanel>
      )}
    </span>
  )
}
