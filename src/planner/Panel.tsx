import { type ReactNode, useId } from 'react'
import { Caption } from './Caption'

interface PanelProps {
  caption?: string
  title: ReactNode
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
      <header className="mb-4 flex items-start justify-between gap-3">
        <div className="min-w-0">
          {caption && <Caption>{caption}</Caption>}
          <h2 id={titleId} className="text-lg font-semibold wrap-anywhere">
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
