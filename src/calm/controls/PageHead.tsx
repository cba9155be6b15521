import type { ReactNode } from 'react'
import { Caption } from './Caption'

interface PageHeadProps {
  caption: string
  title: string
  line: string
  /** What can be done with the whole page. */
  children?: ReactNode
}

/** The top of every page. The focus comes here when what had it has gone. */
export function PageHead({ caption, title, line, children }: PageHeadProps) {
  return (
    <header>
      <Caption>{caption}</Caption>
      <div className="flex flex-wrap items-center justify-between gap-x-2 gap-y-1">
        <h1 tabIndex={-1} className="scroll-mt-20 text-xl font-semibold outline-none sm:text-2xl">
          {title}
        </h1>
        {children}
      </div>
      <p className="mt-1 wrap-anywhere text-soft max-sm:text-sm">{line}</p>
    </header>
  )
}
