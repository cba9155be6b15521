import type { LucideIcon } from 'lucide-react'
import './cardIcon.css'

interface CardIconProps {
  /** One of those that the style sheet has a picture of. */
  Icon: LucideIcon
  isPale?: boolean
  /** A mouse sees it on the card that it points at, or that holds the focus. */
  isQuiet?: boolean
  className?: string
}

/** A white icon as a picture. The browser handles each inline SVG as a piece of its own, at every change of the page. */
export const CardIcon = ({ Icon, isPale, isQuiet, className = 'size-3.5' }: CardIconProps) => (
  <span
    data-icon={Icon.displayName}
    data-pale={isPale || undefined}
    data-quiet={isQuiet || undefined}
    className={`card-icon ${className}`}
  />
)
