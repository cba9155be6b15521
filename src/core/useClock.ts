import { useEffect } from 'react'
import { minuteOfDay, toDateKey } from '../lib/civilDate'
import { nextFrame } from '../platform/pageTime'
import { onForeground, useForegroundResync } from './foreground'
import { useSharedState, useWatchableState } from './members'

const tickMs = 15_000

/** Midnight is a tick of its own, or the new day would still show yesterday's routines. */
const msUntilNextTick = (now: Date) =>
  Math.min(tickMs, new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime() - now.getTime())

/** The clock of every screen, of reminders and of the new day. */
export function useClock() {
  const [currentTime, setCurrentTime] = useSharedState(() => new Date())
  useEffect(() => {
    let timer = 0
    const wait = (now: Date) => {
      timer = window.setTimeout(tick, msUntilNextTick(now))
    }
    function tick() {
      clearTimeout(timer)
      const now = new Date()
      setCurrentTime(now)
      wait(now)
    }
    wait(new Date())
    const endForeground = onForeground(tick)
    return () => {
      clearTimeout(timer)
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
