import type { ReactNode } from 'react'
import { useShell } from '../shellForm'

interface PanelCardProps {
  title: ReactNode
  /** A press on the card. */
  onOpen?(): void
  children: ReactNode
}

/** One of the small cards of the day panel. Only a desk has the room to frame them. */
export function PanelCard({ title, onOpen, children }: PanelCardProps) {
  const { form } = useShell()
  const look = form === 'desktop' ? 'rounded-lg border bg-surface px-4 py-3' : 'border-t px-1 pt-3'
  const content = (
    <>
      <h3 className="font-semibold">{title}</h3>
      {children}
    </>
  )
  if (!onOpen) return <section className={look}>{content}</section>
  return (
    <section className={`relative ${look}`}>
      {content}
      <button
        type="button"
        aria-label={typeof title === 'string' ? title : undefined}
        onClick={onOpen}
        className="absolute inset-0 rounded-lg transition-colors hover:bg-ink/5"
      />
    </section>
  )
}
