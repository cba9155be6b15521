/*
 * Draws the card that stands for an item while it is dragged, with a pill above it for the place
 * where it would land. The card is fixed to the corner of the window and sets no other position
 * itself: its element goes out through ref for the owner to move.
 */
import { createPortal } from 'react-dom'
import { TargetPill } from './GapRow'
import { accentOf, nameOf, tinted } from './itemLooks'
import type { ListItem } from './listItems'
import { useRowTarget } from './listTarget'

interface CarriedCardProps {
  item: ListItem
  ref(element: HTMLDivElement | null): void
}

/** Under the finger. Both hide the row that tells where it would land, so that stands above the card, too. */
export function CarriedCard({ item, ref }: CarriedCardProps) {
  // Accepts whatever row is the target, where a gap or an item asks for itself alone.
  const target = useRowTarget(() => true)
  // In the body, no scrolling or transformed ancestor can clip or shift the card. Without
  // pointer-events-none it would catch the hits meant for the rows beneath.
  return createPortal(
    <div
      ref={ref}
      data-carried-card
      className="pointer-events-none fixed top-0 left-0 z-popover w-45 will-change-transform"
    >
      {target && (
        <span className="absolute bottom-full left-1/2 mb-2 -translate-x-1/2 rounded-full bg-surface shadow-float">
          <TargetPill {...target} />
        </span>
      )}
      <div
        className={`flex scale-103 items-center overflow-hidden rounded-sm border pr-3 font-medium opacity-90 shadow-float ${item._kind === 'routine' ? 'min-h-9.5' : 'min-h-18'}`}
        style={tinted(accentOf(item))}
      >
        <span className="mr-2 w-1 shrink-0 self-stretch" style={{ backgroundColor: accentOf(item) }} />
        <span className="truncate">{nameOf(item)}</span>
      </div>
    </div>,
    document.body,
  )
}
