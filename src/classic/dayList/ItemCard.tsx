import type { ComponentProps, ReactNode } from 'react'
import { tinted } from './itemLooks'

interface ItemCardProps extends Pick<ComponentProps<'div'>, 'onClick' | 'onDoubleClick'> {
  accent: string
  isRunning: boolean
  isPale: boolean
  /** At the right. */
  actions?: ReactNode
  children: ReactNode
}

/** What the list shows of one thing, in its colour. */
export const ItemCard = ({ accent, isRunning, isPale, actions, children, ...press }: ItemCardProps) => (
  <div
    {...press}
    className={`relative flex min-h-18 flex-wrap items-center gap-x-1 overflow-hidden rounded-sm border pl-3 ${isPale ? 'opacity-50' : ''}`}
    style={tinted(accent)}
  >
    <span
      className={`absolute inset-y-0 left-0 w-1 ${isRunning ? 'motion-safe:animate-pulse' : ''}`}
      style={{ backgroundColor: accent }}
    />
    {/* With large text, the actions stand below. */}
    <div className="min-w-[min(100%,5rem)] grow basis-0 py-1.5 pr-1">{children}</div>
    {actions}
  </div>
)
