import type { ReactNode } from 'react'

interface LabelledProps {
  label: string
  className?: string
  /** The one field that it names. */
  children: ReactNode
}

/** Puts a label above a field that has none of its own. */
export function Labelled({ label, className = '', children }: LabelledProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the field is its child
    <label className={`grid min-w-0 content-start gap-1 ${className}`}>
      <span className="text-sm text-soft">{label}</span>
      {children}
    </label>
  )
}
