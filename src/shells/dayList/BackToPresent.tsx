import { useEffect, useState } from 'react'
import { useAppContext } from '../../core'
import { RefocusTimelineButton } from '../../views'

/** What the present moment lies on: the row of now, or the item that runs. */
const findPresent = () => document.querySelector('[data-present]')

/** There as long as the present moment of the list is out of sight. */
export function BackToPresent() {
  const { calendarRef, isMobile } = useAppContext()
  const [isAway, setAway] = useState(false)
  useEffect(() => {
    const calendar = calendarRef.current
    if (!calendar) return
    const look = () => {
      const { top, bottom } = calendar.getBoundingClientRect()
      const row = findPresent()?.getBoundingClientRect()
      setAway(row !== undefined && (row.bottom < top || row.top > bottom))
    }
    calendar.addEventListener('scroll', look, { passive: true })
    return () => calendar.removeEventListener('scroll', look)
  }, [calendarRef])
  if (!isAway) return null
  return (
    <RefocusTimelineButton
      isMobile={isMobile}
      onRefocus={() => findPresent()?.scrollIntoView({ behavior: 'smooth', block: 'center' })}
    />
  )
}
