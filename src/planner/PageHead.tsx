import type { ReactNode } from 'react'
import { Caption } from './Caption'

interface PageHeadProps {
  caption: string
  title: ReactNode
  line: ReactNode
  /** What can be done with the whole page. */
  children?: ReactNode
}

/** The top of every page. The focus comes here when what had it has gone. */
export function PageHead({ caption, title, line, children }: PageHeadProps) {
  return (
    <header className="flex flex-wrap items-end justify-between gap-x-6 gap-y-4">
      <div className="min-w-0">
        <Caption>{caption}</Caption>
        <h1 tabIndex={-1} className="text-2xl leading-normal font-semibold wrap-anywhere outline-none">
          {title}
        </h1>
        <p className="wrap-anywhere text-soft">{line}</p>
      </div>
      {children && <div className="flex flex-wrap items-center gap-2">{children}</div>}
    </header>
  )
}
