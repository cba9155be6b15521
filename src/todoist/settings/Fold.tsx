/*
 * Draws a section that folds by the browser's own details element, so it needs no React state; the
 * arrow turns by CSS.
 */
import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'

/**
 * A count of 0 is shown as well, only a left-out one is not.
 */
interface FoldProps {
  title: string
  /** How many are chosen within. */
  count?: number
  /**
   * Rendered while folded too, so their hooks run.
   */
  children: ReactNode
}

/** What nobody needs at first. */
export const Fold = ({ title, count, children }: FoldProps) => (
  <details className="[&[open]>summary>svg]:rotate-180">
    <summary className="flex min-h-touch cursor-pointer list-none items-center gap-2 rounded-md py-1.5 font-medium hover:bg-well">
      <span className="min-w-0 grow">
        {title}
        {count !== undefined && <span className="ml-2 font-normal text-soft">{count}</span>}
      </span>
      <ChevronDown size={18} className="shrink-0 text-soft transition-transform" aria-hidden />
    </summary>
    <div className="grid grid-cols-1 gap-3 pt-1 pb-3">{children}</div>
  </details>
)
