/*
 * Works out how many pixels an hour gets so that the wanted hours fill the container below its
 * header. A ResizeObserver keeps the free height in state, and each view adds its own hours and
 * lower limits. The day view also holds its container at the top.
 */
import { type RefObject, useEffect, useState } from 'react'

// Hours that fill what is visible below the header of a view.

type ElementRef = RefObject<HTMLElement | null>

interface Fitting {
  hours: number
  /** Until it is measured. */
  first: number
  lowestHour: number
  lowestTotal: number
}

function useFittedHourHeight(container: ElementRef, header: ElementRef, fitting: Fitting): number {
  const { hours, first, lowestHour, lowestTotal } = fitting
  const [free, setFree] = useState<number | null>(null)
  useEffect(() => {
    // An observer also reports when observing begins, so the first measurement needs no resize.
    const observer = new ResizeObserver(() =>
      setFree((container.current?.clientHeight ?? 0) - (header.current?.offsetHeight ?? 0)),
    )
    for (const { current } of [container, header]) if (current) observer.observe(current)
    return () => observer.disconnect()
  }, [container, header])
  // With 8 hours and a lowest total of 160, 640 px free gives 80 an hour, and 100 px free gives
  // 20.
  return free === null ? first : Math.max(lowestHour, Math.max(lowestTotal, free) / hours)
}

export const useWeekHourHeight = (container: ElementRef, header: ElementRef, visibleHours: number) =>
  useFittedHourHeight(container, header, { hours: visibleHours, first: 33, lowestHour: 10, lowestTotal: 240 })

/** The day view stands still: whatever scrolls its container, that goes back to the top. */
export function useDayHourHeight(container: ElementRef, header: ElementRef): number {
  const height = useFittedHourHeight(container, header, { hours: 8, first: 80, lowestHour: 20, lowestTotal: 160 })
  useEffect(() => {
    const element = container.current
    // Once at the top, another call moves nothing and fires no further scroll event, so this
    // cannot loop.
    const backToTop = () => element?.scrollTo({ top: 0, behavior: 'instant' })
    backToTop()
    element?.addEventListener('scroll', backToTop, { passive: true })
    return () => element?.removeEventListener('scroll', backToTop)
  }, [container])
  return height
}
