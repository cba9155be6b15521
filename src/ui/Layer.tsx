import { type ComponentPropsWithoutRef, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { hasPressClosedTop, type OpenLayer } from './escapeStack'
import { useKeyboardHeight } from './useKeyboardHeight'
import { useLayer } from './useLayer'

/** What covers what. The class is also the mark by which a phone's sheet sees that something covers it. */
const levelMarks = {
  50: 'z-[50]', // dialogs and sheets
  60: 'z-[60]', // what is asked or shown above them
  70: 'z-[70]', // menus and forms of the timeline
  75: 'z-[75]', // the sessions of a task
  80: 'z-[80]', // the task editors
  90: 'z-[90]', // pickers, and dialogs that open over an editor
  95: 'z-[95]', // search
  96: 'z-[96]', // context menus
}
export type LayerLevel = keyof typeof levelMarks

interface LayerProps
  extends ComponentPropsWithoutRef<'div'>,
    Pick<OpenLayer, 'letsKeysPass' | 'holdsKeys' | 'coversPage'> {
  level: LayerLevel
  onClose(): void
  /** The user puts it away by a press beside it, or on its sheet's cross: comes before `onSlip` or `onClose`. */
  onPutAway?(): void
  /** What a press beside it does in place of `onClose`. */
  onSlip?(): void
  /** Off where a slip would cost what was typed. */
  closesOnBackdrop?: boolean
  /** What lies between the page and the panel: where the panel stands, and how far the page dims. */
  backdrop: Pick<ComponentPropsWithoutRef<'div'>, 'className' | 'style'>
}

/** The frame of every dialog, sheet and menu, above a phone's keyboard. All other properties are those of its panel, which needs a name. */
export function Layer({
  level,
  onClose,
  onPutAway,
  onSlip = onClose,
  closesOnBackdrop = true,
  letsKeysPass,
  holdsKeys,
  coversPage,
  backdrop,
  className = '',
  ...panel
}: LayerProps) {
  const ref = useRef<HTMLDivElement>(null)
  const pressBeganOutside = useRef(false)
  const place = useRef<HTMLSpanElement>(null)
  useLayer(ref, onClose, { level, letsKeysPass, holdsKeys, coversPage })

  // Opened from a night card on a bright page, it is as dark as the card.
  useLayoutEffect(() => {
    const layer = ref.current?.parentElement
    const scheme = place.current && getComputedStyle(place.current).colorScheme
    if (layer && scheme && scheme !== getComputedStyle(document.body).colorScheme) layer.classList.add(scheme)
  }, [])

  // What is typed into stays in sight when the keyboard takes room away.
  const keyboardHeight = useKeyboardHeight()
  useLayoutEffect(() => {
    const field = document.activeElement
    if (keyboardHeight && ref.current?.contains(field)) field?.scrollIntoView({ block: 'nearest' })
  }, [keyboardHeight])

  const layer = (
    // biome-ignore lint/a11y/noStaticElementInteractions: by keys, Escape closes
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      style={{ borderBottom: `${keyboardHeight}px solid transparent`, ...backdrop.style }}
      className={`fixed inset-0 text-ink ${levelMarks[level]} ${backdrop.className ?? ''}`}
      onPointerDown={event => {
        pressBeganOutside.current = event.target === event.currentTarget
      }}
      onClick={event => {
        // A selection dragged out of a field ends here too, but began inside.
        const isOutside = pressBeganOutside.current && event.target === event.currentTarget
        // A press that has closed a menu of the panel has done enough.
        if (!closesOnBackdrop || !isOutside || hasPressClosedTop()) return
        onPutAway?.()
        onSlip()
      }}
    >
      <div
        ref={ref}
        role="dialog"
        aria-modal="true"
        tabIndex={-1}
        data-stays={!closesOnBackdrop || undefined}
        className={`outline-none ${className}`}
        {...panel}
      />
    </div>
  )
  return (
    <>
      <span ref={place} hidden />
      {/* At the end of the page, so that of two on one level the one opened last is on top. */}
      {createPortal(layer, document.body)}
    </>
  )
}
