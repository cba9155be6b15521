import type { ReactNode } from 'react'
import { useShell } from '../shellForm'

interface PanelCardProps {
  title: ReactNode
  children: ReactNode
  /** A press on the card, and what it is called. */
  onOpen?(): void
  openLabel?: string
}

/** One of the small cards of the day panel. Only a desk has the room to frame them. */
export function PanelCard({ title, children, onOpen, openLabel }: PanelCardProps) {
  const { form } = useShell()
  const look = form === 'desktop' ? 'rounded-lg border bg-surface px-4 py-3' : 'border-t px-1 pt-3 pb-1'
  return (
    <section className={`relative ${look}`}>
      <h2 className="font-semibold">{title}</h2>
      {children}
      {onOpen && (
        <button
          type="button"
          aria-label={openLabel}
          onClick={onOpen}
          className="absolute inset-0 rounded-lg transition-colors hover:bg-ink/5"
        />
      )}
    </section>
  )
}
