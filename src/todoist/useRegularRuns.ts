import { useEffect } from 'react'

const firstMs = 1500
const minuteMs = 60_000

/** Soon after it is switched on, then every so many minutes, and when page or network come back. */
export function useRegularRuns(isOn: boolean, minutes: number, run: () => void): void {
  useEffect(() => {
    if (!isOn) return
    const tick = () => {
      if (!document.hidden && navigator.onLine) run()
    }
    const first = setTimeout(tick, firstMs)
    const every = setInterval(tick, minutes * minuteMs)
    window.addEventListener('online', tick)
    document.addEventListener('visibilitychange', tick)
    return () => {
      clearTimeout(first)
      clearInterval(every)
      window.removeEventListener('online', tick)
      document.removeEventListener('visibilitychange', tick)
    }
  }, [isOn, minutes, run])
}
