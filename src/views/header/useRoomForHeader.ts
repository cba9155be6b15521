import { useEffect } from 'react'
import { useAppContext } from '../../core'
import { isGestureActive, useDragState } from '../drag/dragStore'

/** In milliseconds: so soon comes into the header what a press has caused. */
const answerMs = 500

/** What comes into the header of a timeline doesn't cover the hour to which the planner has scrolled. */
export function useRoomForHeader() {
  const { stickyHeaderRef, makeRoomForHeader } = useAppContext()
  // The hours hold still under what is dragged, or it would land at another time.
  const isHeld = useDragState(isGestureActive)
  useEffect(() => {
    const header = stickyHeaderRef.current
    if (!header || isHeld) return
    let press = { y: 0, at: Number.NEGATIVE_INFINITY }
    const notePress = ({ target, clientY }: MouseEvent) => {
      if ((target as Element).closest('[data-date-column]')) press = { y: clientY, at: performance.now() }
    }
    document.addEventListener('click', notePress, { capture: true })
    const observer = new ResizeObserver(() => {
      // On a phone held sideways, it scrolls away with the hours. Notes cover them only while they are open.
      const isFixed = getComputedStyle(header).position === 'sticky'
      if (!isFixed || header.querySelector('[data-card-notes]')) return
      // A second press finds what the first one did, unless the header has come over it.
      const isPressed = performance.now() < press.at + answerMs && press.y > header.getBoundingClientRect().bottom
      makeRoomForHeader(header, isPressed)
    })
    observer.observe(header)
    return () => {
      document.removeEventListener('click', notePress, { capture: true })
      observer.disconnect()
    }
  }, [stickyHeaderRef, makeRoomForHeader, isHeld])
}
