import { RefreshCw, Sparkles, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { IconButton } from '../ui/IconButton'

const small = 'size-9! pointer-coarse:size-touch!'

interface AiCardProps {
  title: string
  detail?: string
  isAsking: boolean
  refreshLabel: string
  onRefresh(): void
  dismissLabel: string
  onDismiss(): void
  children: ReactNode
}

/** What a model has to say about the day. */
export const AiCard = ({
  title,
  detail,
  isAsking,
  refreshLabel,
  onRefresh,
  dismissLabel,
  onDismiss,
  children,
}: AiCardProps) => (
  <div data-row className="rounded-md bg-accent-well pb-3 pl-3">
    <div className="flex items-center">
      <Sparkles size={16} className="mr-2 shrink-0 text-accent" />
      <h2 className="min-w-0 grow py-1 text-sm font-semibold wrap-anywhere">
        {title}
        {detail && <span className="font-normal text-soft"> · {detail}</span>}
      </h2>
      <IconButton label={refreshLabel} className={small} onClick={onRefresh}>
        <RefreshCw size={16} className={isAsking ? 'motion-safe:animate-spin' : ''} />
      </IconButton>
      <IconButton label={dismissLabel} className={small} onClick={onDismiss}>
        <X size={16} />
      </IconButton>
    </div>
    <div aria-live="polite" aria-busy={isAsking} className="grid grid-cols-1 gap-2 pr-3 text-sm/6">
      {children}
    </div>
  </div>
)

interface AwaitedTextProps {
  isAsking: boolean
  waitingLabel: string
  /** In lines, where nothing has been written yet that could hold the place. */
  usualLength: number
  /** The text of before. */
  children?: ReactNode
}

/** Holds the place of a text while it is written, so that nothing below it jumps. */
export const AwaitedText = ({ isAsking, waitingLabel, usualLength, children }: AwaitedTextProps) => (
  <div className="grid each:col-start-1 each:row-start-1">
    {children && <div className={isAsking ? 'invisible' : undefined}>{children}</div>}
    {isAsking && (
      <div className="flex flex-col" style={children ? undefined : { minHeight: `${usualLength}lh` }}>
        <p className="text-soft">{waitingLabel}</p>
        <div className="grow bg-[repeating-linear-gradient(transparent_0_0.3lh,currentColor_0.3lh_0.7lh,transparent_0.7lh_1lh)] opacity-10" />
      </div>
    )}
  </div>
)
