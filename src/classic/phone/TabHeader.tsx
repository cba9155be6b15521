import type { ComponentProps } from 'react'

/** At the top of a tab. */
export const TabHeader = ({ className = '', ...header }: ComponentProps<'header'>) => (
  <header className={`flex h-14 shrink-0 items-center border-b bg-surface px-2 ${className}`} {...header} />
)
