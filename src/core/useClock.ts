import { useEffect } from 'react'
import { toDateKey } from '../lib/civilDate'
import { onForeground, useForegroundResync } from './foreground'
import { useSharedState } from './members'

const tickMs = 15_000

/** The clock of every screen, of reminders and of the new day. */
export function useClock() {
  const [currentTime, setCurrentTime] = useSharedState(() => new Date())
  useEffect(() => {
    const tick = () => setCurrentTime(new Date())
    const timer = setInterval(tick, tickMs)
    const endForeground = onForeground(tick)
    return () => {
      clearInterval(timer)
      endForeground()
    }
  }, [setCurrentTime])
  useForegroundResync()
  return {
    currentTime,
    setCurrentTime,
    /** For screens that need no more than the date: they are not drawn again at each tick. */
    today: toDateKey(currentTime),
  }
}
