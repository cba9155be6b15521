import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

interface EmptyStateProps {
  icon: LucideIcon
  children: ReactNode
}

/** Stands where something will be, once the user has made it. */
export const EmptyState = ({ icon: Icon, children }: EmptyStateProps) => (
  <div className="grid justify-items-center gap-2 px-4 py-8 text-center text-soft">
    <Icon size={28} strokeWidth={1.25} aria-hidden />
    <div>{children}</div>
  </div>
)
