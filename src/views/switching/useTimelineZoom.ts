import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { anchoredScrollTop, clampTimelineZoom, timelineZoomFor, useAppContext, wheelZoomSteps } from '../../core'

/** Sent on the window after each step of the gesture, with the new factor as its detail. */
export const zoomFlashEvent = 'tl-timeline-zoom-flash'

const step = 0.1

interface ZoomedElements {
  scrollRef: RefObject<HTMLElement | null>
  /** Where the content that is scaled begins. */
  originRef: RefObject<HTMLElement | null>
}

/** The factor of a view that draws its hours larger or smaller. Ctrl and the wheel, or a pinch on a trackpad, change it. */
export function useTimelineZoom(view: 'multi' | 'week' | 'ruza', { scrollRef, originRef }: ZoomedElements): number {
  const { timelineZooms, setTimelineZoom } = useAppContext()
  const zoom = timelineZoomFor(timelineZooms, view)
  const [memory] = useState(() => ({ zoom, scrollTop: 0, wheelRest: 0, pointerY: null as number | null }))

  const onWheel = useEffectEvent((event: WheelEvent, scroller: HTMLElement) => {
    if (!event.ctrlKey && !event.metaKey) return
    event.preventDefault()
    const { steps, rest } = wheelZoomSteps(memory.wheelRest, event.deltaY)
    memory.wheelRest = rest
    if (!steps) return
    const next = clampTimelineZoom(view, zoom + steps * step)
    memory.pointerY = next === zoom ? null : event.clientY - scroller.getBoundingClientRect().top
    setTimelineZoom(view, next)
    window.dispatchEvent(new CustomEvent(zoomFlashEvent, { detail: next }))
  })

  useEffect(() => {
    const scroller = scrollRef.current
    if (!scroller) return
    const listening = new AbortController()
    const { signal } = listening
    const remember = () => {
      memory.scrollTop = scroller.scrollTop
    }
    remember()
    scroller.addEventListener('scroll', remember, { signal, passive: true })
    scroller.addEventListener('wheel', event => onWheel(event, scroller), { signal, passive: false })
    return () => listening.abort()
  }, [scrollRef, memory])

  // Before the new size is seen: what lies under the pointer stays there.
  useLayoutEffect(() => {
    const ratio = zoom / memory.zoom
    const scroller = scrollRef.current
    memory.zoom = zoom
    if (ratio === 1 || !scroller) return
    const top = scroller.getBoundingClientRect().top - scroller.scrollTop
    scroller.scrollTop = anchoredScrollTop({
      // The browser may have cut off the present one already.
      scrollTop: memory.scrollTop,
      anchorY: memory.pointerY ?? scroller.clientHeight / 2,
      originOffset: (originRef.current?.getBoundingClientRect().top ?? top) - top,
      ratio,
    })
    memory.scrollTop = scroller.scrollTop
    memory.pointerY = null
  }, [zoom, memory, scrollRef, originRef])

  return zoom
}
