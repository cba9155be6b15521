import type { ReactNode } from 'react'
import { useClassic } from '../classicForm'

interface PanelCardProps {
  title: ReactNode
  /** At the right of the title. */
  action?: ReactNode
  children: ReactNode
  /** A press on the card, and what it is called. */
  onOpen?(): void
  openLabel?: string
}

/** One of the small cards of the day panel. Only a desk has the room to frame them. */
export function PanelCard({ title, action, children, onOpen, openLabel }: PanelCardProps) {
  const { form } = useClassic()
  const look = form === 'desktop' ? 'rounded-md border bg-surface px-3 py-2.5' : 'border-t px-1 pt-3 pb-1'
  return (
    <section className={`relative ${look}`}>
      <div className="flex items-center justify-between gap-2">
        <h2 className="text-sm font-semibold">{title}</h2>
        {action}
      </div>
      {children}
      {onOpen && (
        <button
          type="button"
          aria-label={openLabel}
          onClick={onOpen}
          className="absolute inset-0 rounded-md transition-colors hover:bg-ink/5"
        />
      )}
    </section>
  )
}
