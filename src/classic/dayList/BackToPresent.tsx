import { type RefObject, useEffect, useState } from 'react'
import { useAppContext } from '../../core'
import { scrollPace } from '../../ui/scrollPace'
import { RefocusTimelineButton } from '../../views'

/** What the present moment lies on: the row of now, or the item that runs. */
const findPresent = () => document.querySelector('[data-present]')

/** There as long as the present moment of the list is out of sight. `top`: what lies above the scrolled rows. */
export function BackToPresent({ top }: { top: RefObject<HTMLElement | null> }) {
  const { calendarRef, isMobile } = useAppContext()
  const [isAway, setAway] = useState(false)
  useEffect(() => {
    const calendar = calendarRef.current
    if (!calendar) return
    const look = () => {
      const [from, to] = [top.current, calendar].map(element => element?.getBoundingClientRect().bottom)
      const row = findPresent()?.getBoundingClientRect()
      setAway(row !== undefined && (row.bottom < (from ?? 0) || row.top > (to ?? 0)))
    }
    calendar.addEventListener('scroll', look, { passive: true })
    return () => calendar.removeEventListener('scroll', look)
  }, [calendarRef, top])
  if (!isAway) return null
  return (
    <RefocusTimelineButton
      isMobile={isMobile}
      onRefocus={() => findPresent()?.scrollIntoView({ behavior: scrollPace(), block: 'center' })}
    />
  )
}
