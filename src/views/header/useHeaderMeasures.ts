import { useEffect } from 'react'
import { useAppContext } from '../../core'

/** Tells the styles of a view how much the header covers of it, and how much it leaves. */
export function useHeaderMeasures() {
  const { calendarRef, stickyHeaderRef } = useAppContext()
  useEffect(() => {
    const [calendar, header] = [calendarRef.current, stickyHeaderRef.current]
    if (!calendar || !header) return
    const observer = new ResizeObserver(() => {
      calendar.style.setProperty('--header-height', `${header.offsetHeight}px`)
      calendar.style.setProperty('--free-height', `${calendar.clientHeight - header.offsetHeight}px`)
    })
    observer.observe(calendar)
    observer.observe(header)
    return () => observer.disconnect()
  }, [calendarRef, stickyHeaderRef])
}
