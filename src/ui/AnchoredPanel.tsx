import { type ComponentProps, useLayoutEffect, useRef } from 'react'

interface AnchoredPanelProps extends ComponentProps<'div'> {
  /** What the panel belongs to. */
  anchor: Element | null
  side: 'beside' | 'below'
}

const gap = 8

/** Lies over the page next to something, wherever the window has room for it, and stays with it. */
export function AnchoredPanel({ anchor, side, className = '', ...panel }: AnchoredPanelProps) {
  const ref = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const panel = ref.current
    if (!panel || !anchor) return
    const follow = () => {
      if (anchor.isConnected) place(panel, anchor.getBoundingClientRect(), side)
    }
    follow()
    const growth = new ResizeObserver(follow)
    growth.observe(panel)
    window.addEventListener('scroll', follow, true)
    window.addEventListener('resize', follow)
    return () => {
      growth.disconnect()
      window.removeEventListener('scroll', follow, true)
      window.removeEventListener('resize', follow)
    }
  }, [anchor, side])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press on it is no press on what lies beneath
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      ref={ref}
      onClick={event => event.stopPropagation()}
      className={`pointer-events-auto fixed z-popover animate-appear rounded-lg border shadow-float ${className}`}
      {...panel}
    />
  )
}

function place({ style, offsetWidth, offsetHeight }: HTMLElement, anchor: DOMRect, side: 'beside' | 'below') {
  const [right, bottom] = [window.innerWidth - gap - offsetWidth, window.innerHeight - gap - offsetHeight]
  const [left, top] =
    side === 'beside'
      ? [anchor.right + gap <= right ? anchor.right + gap : anchor.left - gap - offsetWidth, anchor.top]
      : [anchor.left, anchor.bottom + gap <= bottom ? anchor.bottom + gap : anchor.top - gap - offsetHeight]
  style.left = `${Math.max(gap, Math.min(left, right))}px`
  style.top = `${Math.max(gap, Math.min(top, bottom))}px`
}
