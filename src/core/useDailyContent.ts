/*
 * Supplies the header's daily content and the counter that turns it over. Content comes from the
 * local cache if that was written on the same local day, else it is fetched, shown and then
 * cached. An effect starts the first load and the rotation timer, but does neither in the tray
 * window.
 */
import { useEffect, useState } from 'react'
import { isNativeShell } from '../platform/bridges'
import { readText, writeText } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import { type DailyContent, fetchDailyContent, noDailyContent } from './dailyContent'
import { useCommands, useSharedState } from './members'

const cacheKey = 'dailyContent'
const rotationMs = 15 * 60_000

function readCache(day: string): DailyContent | null {
  try {
    const cache = JSON.parse(readText(cacheKey) ?? 'null') as { content: DailyContent; date: string } | null
    // A copy from another day counts as none, so yesterday's content is never shown as today's.
    return cache?.date === day ? cache.content : null
  } catch {
    // An unreadable cache leads to a new fetch.
    return null
  }
}

function writeCache(content: DailyContent, date: string) {
  try {
    writeText(cacheKey, JSON.stringify({ content, date }))
  } catch {
    // Without room it is fetched again at the next start.
  }
}

/** What the header shows by turns; `enabled` counts as it is at the start of the page. */
export function useDailyContent(enabled: boolean) {
  // State keeps its first value, so switching later neither loads anything nor restarts the timer.
  const [enabledAtStart] = useState(enabled)
  const [dailyContent, setDailyContent] = useSharedState(noDailyContent)
  const [contentRotation, setContentRotation] = useSharedState(0)
  const { fetchAllDailyContent } = useCommands({
    async fetchAllDailyContent() {
      const now = new Date()
      const day = now.toDateString()
      const cached = readCache(day)
      const content = cached ?? (await fetchDailyContent(now))
      setDailyContent(content)
      if (!cached) writeCache(content, day)
    },
  })

  useEffect(() => {
    if (isTrayWindow()) return
    // In the native shell nothing is loaded from here; the returned command remains for that.
    if (enabledAtStart && !isNativeShell()) fetchAllDailyContent()
    // The turns go 0, 1, 2, 3 and back to 0, one full round an hour.
    const timer = setInterval(() => setContentRotation(turn => (turn + 1) % 4), rotationMs)
    return () => clearInterval(timer)
  }, [enabledAtStart, fetchAllDailyContent, setContentRotation])

  return { dailyContent, contentRotation, fetchAllDailyContent }
}
