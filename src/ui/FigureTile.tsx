import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'

interface FigureTileProps extends ComponentProps<'div'> {
  icon: LucideIcon
  label: string
}

/** One figure in a strip of them. Where room is short, a label of several words takes two lines. */
export const FigureTile = ({ icon: Icon, label, className = '', children, ...tile }: FigureTileProps) => (
  <div className={className} {...tile}>
    <p className="flex items-center gap-1 py-0.5 text-xs/3 text-soft uppercase">
      <Icon size={12} className="shrink-0" />
      {label}
    </p>
    <p className="flex items-center gap-2 leading-6 font-semibold whitespace-nowrap">{children}</p>
  </div>
)
