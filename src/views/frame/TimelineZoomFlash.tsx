/*
 * Waits for `zoomFlashEvent` on the window, whose detail is the zoom as a factor: 1.5 is shown as
 * 150 percent. The number goes into state and a timer takes it out again. The status element stays
 * in the body even while empty, so that screen readers can notice the text arriving.
 */
import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { formatPercent } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'
import { zoomFlashEvent } from '../switching/useTimelineZoom'

const shownMs = 1200

/** Says for a moment how large a timeline is drawn now. */
export function TimelineZoomFlash() {
  const language = useLanguage()
  const [zoom, setZoom] = useState<number | null>(null)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>
    const show = (event: Event) => {
      setZoom((event as CustomEvent<number>).detail)
      // Each event starts the time anew; otherwise the timer of an earlier step would hide the
      // later number too soon.
      clearTimeout(timer)
      timer = setTimeout(() => setZoom(null), shownMs)
    }
    window.addEventListener(zoomFlashEvent, show)
    return () => {
      window.removeEventListener(zoomFlashEvent, show)
      clearTimeout(timer)
    }
  }, [])
  return createPortal(
    <div role="status" className="pointer-events-none fixed inset-0 z-popover grid place-content-center">
      {zoom !== null && (
        <span className="rounded-lg bg-black/70 px-6 py-3 text-3xl font-semibold text-white tabular-nums">
          {formatPercent(zoom * 100, language)}
        </span>
      )}
    </div>,
    document.body,
  )
}
