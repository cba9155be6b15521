import { type PointerEvent, useLayoutEffect, useRef } from 'react'
import { useElementSize } from '../../ui/useElementSize'

interface Swipe {
  x: number
  y: number
  at: number
  isSideways?: boolean
}

/** A finger that moves less says nothing yet; one that rests this long carries what lies under it. */
const lockDistance = 6
const holdMs = 500
const turnDistance = 40
/** By now a turned page has come to rest. */
const turnMs = 900

interface PagesInput {
  count: number
  current: number
  /** The user has turned to this page. */
  onTurn(page: number): void
}

/**
 * A strip of pages, each as wide as the strip. It moves to the current one: smoothly when the user has turned it, else at
 * once, as after a change of the list or of the window.
 */
export function usePages({ count, current, onTurn }: PagesInput) {
  const [strip, { width }] = useElementSize<HTMLDivElement>()
  const isTurning = useRef(false)
  const turnedAt = useRef(Number.NEGATIVE_INFINITY)
  const swipe = useRef<Swipe>(null)

  useLayoutEffect(() => {
    strip.current?.scrollTo({ left: current * width, behavior: isTurning.current ? 'auto' : 'instant' })
    isTurning.current = false
  }, [strip, current, width, count])

  function turnTo(page: number) {
    if (page === current || page < 0 || page >= count) return
    isTurning.current = true
    turnedAt.current = performance.now()
    onTurn(page)
  }

  const stripProps = {
    ref: strip,
    onPointerDown({ clientX: x, clientY: y, timeStamp: at, pointerType }: PointerEvent) {
      swipe.current = pointerType === 'mouse' ? null : { x, y, at }
    },
    onPointerMove({ clientX, clientY, timeStamp }: PointerEvent) {
      const now = swipe.current
      if (!now || now.isSideways) return
      const [across, down] = [Math.abs(clientX - now.x), Math.abs(clientY - now.y)]
      if (Math.max(across, down) <= lockDistance) return
      if (across >= down && timeStamp - now.at < holdMs) now.isSideways = true
      else swipe.current = null
    },
    onPointerUp({ clientX }: PointerEvent) {
      const distance = swipe.current?.isSideways ? clientX - swipe.current.x : 0
      swipe.current = null
      if (Math.abs(distance) >= turnDistance) turnTo(current + (distance < 0 ? 1 : -1))
    },
    onPointerCancel() {
      swipe.current = null
    },
    /** Moved by a wheel or by keys. What it passes on its way is not where it comes to rest. */
    onScrollEnd() {
      const place = (strip.current?.scrollLeft ?? 0) / (width || 1)
      const page = Math.round(place)
      if (page === current || Math.abs(place - page) >= 0.01) return
      // A quick finger has turned on while the page before was still moving: that one's end must not bring it back.
      if (performance.now() - turnedAt.current < turnMs) strip.current?.scrollTo({ left: current * width })
      else onTurn(page)
    },
  }
  return { stripProps, turnTo }
}
