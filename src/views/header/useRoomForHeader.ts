import { useEffect } from 'react'
import { useAppContext } from '../../core'
import { isGestureActive } from '../drag/dragStore'

/** In milliseconds: by then, what a press or a drop has caused is in the header, also on a slow device. */
const answerMs = 2000

/** What comes into the header of a timeline doesn't cover the hour to which the planner has scrolled. */
export function useRoomForHeader() {
  const { stickyHeaderRef, timeGridRef, topOfHours, makeRoomForHeader } = useAppContext()
  useEffect(() => {
    const header = stickyHeaderRef.current
    if (!header) return
    const listening = new AbortController()
    let press = { y: 0, at: Number.NEGATIVE_INFINITY }
    const notePress = ({ target, clientY }: MouseEvent) => {
      if (timeGridRef.current?.contains(target as Node)) press = { y: clientY, at: performance.now() }
    }
    // A finger that drops a card causes no click, and a mouse that does only a drop.
    for (const type of ['pointerup', 'click', 'drop'] as const)
      document.addEventListener(type, notePress, { capture: true, signal: listening.signal })
    const observer = new ResizeObserver(() => {
      // On a phone held sideways, it scrolls away with the hours. Notes cover them only while they are open.
      const isFixed = getComputedStyle(header).position === 'sticky'
      if (!isFixed || header.querySelector('[data-card-notes]')) return
      // A second press finds what the first one did, unless the header has come over it.
      const isPressed = performance.now() < press.at + answerMs && press.y > topOfHours()
      // Under what is dragged, the hours hold still, too: it would land at another time.
      makeRoomForHeader(header, isPressed || isGestureActive())
    })
    observer.observe(header)
    return () => {
      listening.abort()
      observer.disconnect()
    }
  }, [stickyHeaderRef, timeGridRef, topOfHours, makeRoomForHeader])
}
