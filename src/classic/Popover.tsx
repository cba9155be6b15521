/*
 * Draws its children in a layer and places that layer by measuring the button it belongs to. The
 * position is written straight to the panel's style, outside React's rendering: once after
 * mounting, again when the anchor or the alignment options change, and on a window resize.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { Layer } from '../ui/Layer'
import { useHistoryBackClose } from '../ui/useHistoryBackClose'
import { useClassic } from './classicForm'

interface PopoverProps {
  /** The button that opened it. */
  anchor: Element | null
  label: string
  /** Under the middle of the button, or flush with its right side. */
  align?: 'center' | 'end'
  /** Marks an element around the button: there the popover is as wide as that. */
  container?: string
  className?: string
  letsKeysPass?: boolean
  onClose(): void
  children: ReactNode
}

/**
 * Pixels: the gap between button and panel, and the least distance kept from the window's edges.
 */
const [gap, margin] = [6, 8]

function hangUnder(
  anchor: Element,
  panel: HTMLElement,
  { align, container }: Pick<PopoverProps, 'align' | 'container'>,
) {
  const button = anchor.getBoundingClientRect()
  const around = container && anchor.closest(container)?.getBoundingClientRect()
  // The width comes first, because the offsetWidth and offsetHeight read below depend on it.
  if (around) panel.style.width = `${around.width}px`
  // Half of what the panel is wider than the button: a panel of 200 under a button of 40 sticks
  // out by 80 on both sides.
  const overhang = align === 'center' ? (panel.offsetWidth - button.width) / 2 : 0
  const rightmost = window.innerWidth - panel.offsetWidth - margin
  const lowest = window.innerHeight - panel.offsetHeight - margin
  // The outer max wins: a panel too wide for the window starts at the left margin and runs over on
  // the right.
  const left = Math.max(margin, Math.min(button.right + overhang - panel.offsetWidth, rightmost))
  panel.style.left = `${around ? around.left : left}px`
  // Near the bottom the panel moves up over its button. With a window of 800, a panel of 300 and a
  // button ending at 600, the top is 492, not 606.
  panel.style.top = `${Math.min(button.bottom + gap, Math.max(margin, lowest))}px`
}

/** Hangs under a button. The press that closes it reaches nothing beneath. */
export function Popover({
  anchor,
  label,
  align = 'end',
  container,
  className = '',
  letsKeysPass,
  onClose,
  children,
}: PopoverProps) {
  const content = useRef<HTMLDivElement>(null)
  // The hook is called in every form, as hooks must be, but is open on a phone alone.
  useHistoryBackClose({ open: useClassic().form === 'phone', key: 'popover', onClose })
  // A layout effect runs before the browser paints, so the panel isn't seen unplaced. It takes the
  // direct parent of the content as the panel, which relies on Layer putting its children straight
  // into the element it styles.
  useLayoutEffect(() => {
    const panel = content.current?.parentElement
    if (!panel || !anchor) return
    const place = () => hangUnder(anchor, panel, { align, container })
    place()
    window.addEventListener('resize', place)
    return () => window.removeEventListener('resize', place)
  }, [anchor, align, container])
  return (
    <Layer
      level={75}
      letsKeysPass={letsKeysPass}
      aria-label={label}
      onClose={onClose}
      backdrop={{ className: '' }}
      className={`absolute max-h-[80dvh] overflow-y-auto rounded-lg border bg-surface shadow-float ${className}`}
    >
      <div ref={content}>{children}</div>
    </Layer>
  )
}
