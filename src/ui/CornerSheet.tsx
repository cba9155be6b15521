/*
 * Draws a titled sheet in the lower left corner on top of Layer, with a heading, an optional
 * action and a close button. Whatever the sheet doesn't use for its own heading goes on to Layer,
 * so the same onClose and onPutAway serve both Layer and the button.
 */
import { X } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useId } from 'react'
import { IconButton } from './IconButton'
import { Layer } from './Layer'

interface CornerSheetProps {
  title: ReactNode
  icon: ReactNode
  closeLabel: string
  /** Stands beside the title. */
  action?: ReactNode
  onClose(): void
  onPutAway?(): void
  onKeyDown?(event: KeyboardEvent): void
  letsKeysPass?: boolean
  children: ReactNode
}

/** What wide screens show in a corner, beside the page and, where there is room, above the bar that opened it. */
export function CornerSheet({ title, icon, closeLabel, action, children, ...layer }: CornerSheetProps) {
  // Ties the heading to the layer as its accessible name, with an id that stays unique if several
  // sheets are open.
  const titleId = useId()
  return (
    <Layer
      level={50}
      aria-labelledby={titleId}
      backdrop={{ className: 'flex items-end bg-black/20 p-3 not-short:pb-[calc(4.5rem+env(safe-area-inset-bottom))]' }}
      className="flex max-h-[min(85dvh,100%)] w-80 animate-appear flex-col rounded-xl bg-surface shadow-float"
      {...layer}
    >
      <div className="flex items-center gap-2 py-2 pr-2 pl-4">
        <span className="shrink-0 text-soft">{icon}</span>
        <h2 id={titleId} className="grow font-semibold">
          {title}
        </h2>
        {action}
        <IconButton
          label={closeLabel}
          onClick={() => {
            // Runs before onClose, while the sheet is still there; onClose may take it out of the
            // page.
            layer.onPutAway?.()
            layer.onClose()
          }}
        >
          <X size={20} />
        </IconButton>
      </div>
      {children}
    </Layer>
  )
}
