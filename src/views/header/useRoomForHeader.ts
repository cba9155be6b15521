import { useEffect } from 'react'
import { useAppContext } from '../../core'

/** What comes into the header of a timeline doesn't cover the hour to which the planner has scrolled. */
export function useRoomForHeader() {
  const { stickyHeaderRef, makeRoomForHeader } = useAppContext()
  useEffect(() => {
    const header = stickyHeaderRef.current
    if (!header) return
    const observer = new ResizeObserver(() => {
      // On a phone held sideways, it scrolls away with the hours. Notes cover them only while they are open.
      const isFixed = getComputedStyle(header).position === 'sticky'
      if (isFixed && !header.querySelector('[data-card-notes]')) makeRoomForHeader(header)
    })
    observer.observe(header)
    return () => observer.disconnect()
  }, [stickyHeaderRef, makeRoomForHeader])
}
