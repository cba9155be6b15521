/*
 * Supplies the header's daily content and the turn that says which piece to show. A fetch first
 * looks for today's copy in local storage and only then loads the fetching module, shares the
 * result and caches it. Rotation runs on its own timer, whether or not anything was fetched.
 */
import { useEffect, useState } from 'react'
import { useCommands, useSharedState } from '../core'
import { isMap } from '../lib/isMap'
import { isNativeShell } from '../platform/bridges'
import { readText, writeText } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import type { DailyContent } from './dailyContent'

const cacheKey = 'dailyContent'
const rotationMs = 15 * 60_000
const noDailyContent: DailyContent = { dadJoke: null, funFact: null, quote: null, history: null }

/**
 * Gives null for a missing, unreadable or differently dated cache, so the caller simply fetches.
 */
function readCache(day: string): DailyContent | null {
  try {
    const cache = JSON.parse(readText(cacheKey) ?? 'null') as { content: DailyContent; date: string } | null
    return cache?.date === day && isMap(cache.content) ? cache.content : null
  } catch {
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
  // useState ignores later values, so switching the setting on does not fetch by itself;
  // fetchAllDailyContent has to be called.
  const [enabledAtStart] = useState(enabled)
  const [dailyContent, setDailyContent] = useSharedState(noDailyContent)
  const [contentRotation, setContentRotation] = useSharedState(0)
  const { fetchAllDailyContent } = useCommands({
    async fetchAllDailyContent() {
      const now = new Date()
      // The local calendar day, taken before the fetch: an answer that arrives after midnight is
      // still filed under the day it was asked for.
      const day = now.toDateString()
      const cached = readCache(day)
      if (cached) return setDailyContent(cached)
      try {
        // Most never switch it on: the quotes stay out of the first load.
        const { fetchDailyContent } = await import('./dailyContent')
        const content = await fetchDailyContent(now)
        setDailyContent(content)
        // Pieces that failed are stored as null too, and are not asked for again until the day
        // changes.
        writeCache(content, day)
      } catch (error) {
        console.error('Failed to fetch daily content:', error)
      }
    },
  })

  useEffect(() => {
    if (isTrayWindow()) return
    if (enabledAtStart && !isNativeShell()) fetchAllDailyContent()
    // Turns run 0, 1, 2, 3 and back to 0, a quarter of an hour each, so a full round takes an
    // hour.
    const timer = setInterval(() => setContentRotation(turn => (turn + 1) % 4), rotationMs)
    return () => clearInterval(timer)
  }, [enabledAtStart, fetchAllDailyContent, setContentRotation])

  return { dailyContent, contentRotation, fetchAllDailyContent }
}
