import { useEffect } from 'react'
import { minuteOfDay, toDateKey } from '../lib/civilDate'
import { nextFrame } from '../platform/pageTime'
import { onForeground, useForegroundResync } from './foreground'
import { useSharedState, useWatchableState } from './members'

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

  const minute = minuteOfDay(currentTime)
  const [minuteOfTexts, setMinuteOfTexts] = useWatchableState(minute)
  useEffect(() => {
    nextFrame().then(() => setMinuteOfTexts(minute))
  }, [minute, setMinuteOfTexts])
  return {
    currentTime,
    setCurrentTime,
    /** For screens that need no more than the date: they are not drawn again at each tick. */
    today: toDateKey(currentTime),
    /** For the many texts of a full day that change with each minute: they come a frame after all else. */
    minuteOfTexts,
  }
}
