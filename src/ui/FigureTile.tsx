import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'

interface FigureTileProps extends ComponentProps<'div'> {
  icon: LucideIcon
  label: string
}

/** One figure in a strip of them. */
export const FigureTile = ({ icon: Icon, label, className = '', children, ...tile }: FigureTileProps) => (
  <div className={`shrink-0 ${className}`} {...tile}>
    <p className="flex items-center gap-1 text-xs text-soft uppercase">
      <Icon size={12} />
      {label}
    </p>
    <p className="flex items-center gap-2 leading-6 font-semibold">{children}</p>
  </div>
)
