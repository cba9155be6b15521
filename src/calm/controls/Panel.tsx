import { type ReactNode, useId } from 'react'
import { Caption } from './Caption'

interface PanelProps {
  caption?: string
  title: string
  hint?: string
  /** Stands beside the title: a button, a figure, an icon. */
  end?: ReactNode
  className?: string
  children: ReactNode
}

/** A card with a heading: what most pages are made of. */
export function Panel({ caption, title, hint, end, className = '', children }: PanelProps) {
  const titleId = useId()
  return (
    <section aria-labelledby={titleId} className={`min-w-0 rounded-lg bg-surface p-5 shadow-card lg:p-6 ${className}`}>
      <header className="mb-4 flex flex-wrap items-start justify-between gap-x-3 gap-y-2">
        <div className="flex-1">
          {caption && <Caption>{caption}</Caption>}
          <h2 id={titleId} className="text-lg font-semibold whitespace-nowrap">
            {title}
          </h2>
          {hint && <p className="text-sm text-soft">{hint}</p>}
        </div>
        {end}
      </header>
      {children}
    </section>
  )
}
