import { X } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { IconButton } from './IconButton'
import { Layer, type LayerLevel } from './Layer'

interface DialogProps {
  title: string
  subtitle?: string
  /** Its name where the heading is more of an invitation. */
  label?: string
  /** Left out where only an answer ends it. */
  closeLabel?: string
  onClose(): void
  onSlip?(): void
  children: ReactNode
  wide?: boolean
  /** Where its height changes under the hand: the upper edge stays. */
  hangsFromTop?: boolean
  /** Off where a slip would cost what was typed. */
  closesOnBackdrop?: boolean
  /** For what is only there to be looked at. */
  focusesClose?: boolean
  level?: LayerLevel
  letsKeysPass?: boolean
  holdsKeys?: boolean
}

export function Dialog({
  title,
  subtitle,
  label,
  closeLabel,
  children,
  wide,
  hangsFromTop,
  focusesClose,
  level = 50,
  ...layer
}: DialogProps) {
  const titleId = useId()
  return (
    <Layer
      level={level}
      aria-label={label}
      aria-labelledby={label ? undefined : titleId}
      backdrop={{
        className: `grid justify-items-center overflow-y-auto overscroll-contain bg-backdrop p-3 desk:p-6 ${hangsFromTop ? 'items-start desk:pt-[12dvh]' : 'items-center'}`,
      }}
      className={`w-full ${wide ? 'max-w-2xl' : 'max-w-lg'} animate-appear scroll-my-6 rounded-xl bg-surface shadow-float`}
      {...layer}
    >
      <div className="flex items-start gap-2 pt-3 pr-3 pl-6">
        <div className="min-w-0 grow py-1.5">
          <h2 id={titleId} className="text-lg font-semibold wrap-anywhere max-zoomed-phone:text-base">
            {title}
          </h2>
          {subtitle && <p className="text-sm text-soft">{subtitle}</p>}
        </div>
        {closeLabel && (
          <IconButton label={closeLabel} autoFocus={focusesClose} onClick={layer.onClose}>
            <X size={20} />
          </IconButton>
        )}
      </div>
      <div className="px-6 pt-2 pb-6">{children}</div>
    </Layer>
  )
}
