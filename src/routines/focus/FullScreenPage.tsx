import { X } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { holdReload, useAppContext } from '../../core'
import { IconButton } from '../../ui/IconButton'
import { Layer } from '../../ui/Layer'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'

interface FullScreenPageProps {
  label: string
  /** What it shows now. Back closes one after the other. */
  page: string
  onClose(): void
  /** While a timer runs: browsers leave full screen by Escape, and that must not end it. */
  ignoresEscape: boolean
  ignoresBack?: boolean
  children: ReactNode
}

/** Nothing but one thing to do, in the dark. */
export function FullScreenPage({ label, page, onClose, ignoresEscape, ignoresBack, children }: FullScreenPageProps) {
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  // A new day waits for the timer, and until its figures have been read.
  useEffect(holdReload, [])
  useHistoryBackClose({ open: isMobile, key: `fullScreen-${page}`, onClose, coveredBy: ignoresBack ? 'body' : '' })
  return (
    <Layer
      level={50}
      coversPage
      aria-label={label}
      onClose={() => ignoresEscape || onClose()}
      closesOnBackdrop={false}
      backdrop={{ className: 'dark overflow-y-auto overscroll-contain bg-ground' }}
      className="grid min-h-full grid-cols-1 content-center px-4 pt-[max(4rem,env(safe-area-inset-top))] pb-16"
    >
      <IconButton
        label={t('common.close')}
        onClick={onClose}
        className="fixed! short:absolute! top-[max(0.75rem,env(safe-area-inset-top))] right-3 z-10 bg-ground"
      >
        <X size={22} />
      </IconButton>
      <div className="mx-auto grid w-full max-w-md grid-cols-1 gap-8" {...useKeptFocus()}>
        {children}
      </div>
    </Layer>
  )
}
