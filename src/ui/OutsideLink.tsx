/*
 * Renders a link that opens in a new tab and keeps its presses from the React handlers of the
 * elements around it.
 */
import type { ReactNode, SyntheticEvent } from 'react'

/**
 * Only the bubbling is stopped, not the default, so the browser still follows the link.
 */
const stayHere = (event: SyntheticEvent) => event.stopPropagation()

interface OutsideLinkProps {
  href: string
  className?: string
  children: ReactNode
}

/** A web link inside something that can itself be pressed, dragged or double-clicked. */
export function OutsideLink({ href, className = '', children }: OutsideLinkProps) {
  return (
    <a
      href={href}
      title={href}
      target="_blank"
      rel="noopener noreferrer"
      draggable={false}
      className={`underline underline-offset-2 [-webkit-app-region:no-drag] ${className}`}
      onClick={stayHere}
      onDoubleClick={stayHere}
      onPointerDown={stayHere}
      onMouseDown={stayHere}
      onTouchStart={stayHere}
    >
      {children}
    </a>
  )
}
