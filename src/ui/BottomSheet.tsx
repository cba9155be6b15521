import { X } from 'lucide-react'
import { type ComponentProps, type ReactNode, useEffect, useId } from 'react'
import { IconButton } from './IconButton'
import { Layer } from './Layer'
import type { PageDirection } from './sheetController'
import { useBottomSheet } from './useBottomSheet'

interface BottomSheetProps extends Omit<ComponentProps<'div'>, 'title' | 'className' | 'style' | 'ref'> {
  /** Marks the sheet's entry in the browser's history. */
  historyKey: string
  title: string
  subtitle?: string
  closeLabel: string
  /** Stands beside the title. */
  action?: ReactNode
  /** On wide screens a card in the middle. */
  isCard?: boolean
  holdsKeys?: boolean
  /** Off where a slip would cost what was typed: then a pull at the content doesn't close it either. */
  closesOnBackdrop?: boolean
  onClose(): void
  onPutAway?(): void
  onPage?(direction: PageDirection): void
}

/** A dialog that rises from the bottom of the screen. Back, a pull and a swipe close it, too. */
export function BottomSheet({
  historyKey,
  title,
  subtitle,
  closeLabel,
  action,
  isCard,
  closesOnBackdrop,
  onClose,
  onPutAway,
  onPage,
  children,
  ...panel
}: BottomSheetProps) {
  const titleId = useId()
  const sheet = useBottomSheet({ open: true, key: historyKey, isFixed: closesOnBackdrop === false, onClose, onPage })
  const { dismiss, dragOffset, dragging, handleProps, contentProps } = sheet

  // Another page begins at its top.
  const content = contentProps.ref
  useEffect(() => {
    if (title) content.current?.scrollTo({ top: 0 })
  }, [title, content])

  const shape = isCard ? 'max-h-3/4 sm:max-w-lg sm:rounded-b-xl' : 'h-[88%] sm:max-w-2xl'
  const motion = dragging ? '' : 'transition-[translate,transform] duration-calm'
  return (
    <Layer
      level={50}
      aria-labelledby={titleId}
      onClose={dismiss}
      closesOnBackdrop={closesOnBackdrop}
      onPutAway={onPutAway}
      backdrop={{
        className: `flex flex-col items-center justify-end bg-backdrop ${isCard ? 'sm:justify-center' : ''}`,
      }}
      // At rest there is none: menus inside stand where the window says.
      style={{ transform: dragOffset ? `translateY(${dragOffset}px)` : undefined }}
      className={`flex w-full flex-col rounded-t-xl bg-surface pb-[env(safe-area-inset-bottom)] shadow-float starting:translate-y-full ${shape} ${motion}`}
      {...panel}
    >
      <div className="shrink-0 cursor-grab" {...handleProps}>
        <span className="mx-auto mt-2 block h-1 w-10 rounded-full bg-edge" />
        <div className="flex items-center gap-2 pr-2 pl-4">
          <div className="min-w-0 grow">
            <h2 id={titleId} className="line-clamp-2 text-lg/6 font-semibold">
              {title}
            </h2>
            {subtitle && <p className="truncate pb-2 text-sm text-soft">{subtitle}</p>}
          </div>
          {/* A press here pulls nothing. */}
          <span className="flex shrink-0" onPointerDown={event => event.stopPropagation()}>
            {action}
            <IconButton
              label={closeLabel}
              onClick={() => {
                onPutAway?.()
                dismiss()
              }}
            >
              <X size={20} />
            </IconButton>
          </span>
        </div>
      </div>
      <div className="grow overflow-y-auto overscroll-contain px-4 pb-4" {...contentProps}>
        {children}
      </div>
    </Layer>
  )
}
