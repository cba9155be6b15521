/*
 * Lays out pairs of label and value as a description list, in which a row without a value leaves
 * itself out.
 */
import type { ReactNode } from 'react'

export const FigureList = ({ children }: { children: ReactNode }) => <dl className="grid gap-1 text-sm">{children}</dl>

/** Absent without a figure. */
export function FigureRow({ label, children }: { label: string; children: ReactNode }) {
  // A 0 is a figure and keeps its row.
  if (children === null || children === false) return null
  return (
    <div className="flex justify-between gap-4">
      <dt className="text-soft">{label}</dt>
      <dd className="text-right">{children}</dd>
    </div>
  )
}
