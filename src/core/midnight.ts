import { readSession, writeSession } from '../platform/sessionStore'

// The page begins each day afresh. The reload at midnight hands the open views over in the per-session store.

const stashKey = 'tl-midnight-view'
const stashLifeMs = 120_000

/** Until 00:00:30 of the next calendar day, however long this one is. */
export const msUntilNextDayStart = (now: Date) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, 0, 0, 30).getTime() - now.getTime()

export interface OpenViews {
  desktop: string | null
  mobile: string | null
}

export const stashMidnightViews = (views: OpenViews, now: Date) =>
  writeSession(stashKey, JSON.stringify({ ...views, at: now.getTime() }))

/** The views of a reload that has just happened. */
export function readMidnightViews(now: Date): OpenViews {
  try {
    const { desktop = null, mobile = null, at } = JSON.parse(readSession(stashKey) ?? '{}')
    const age = now.getTime() - at
    if (age >= 0 && age <= stashLifeMs) return { desktop, mobile }
  } catch {
    // As if there were none.
  }
  return { desktop: null, mobile: null }
}

export const clearMidnightViews = () => writeSession(stashKey, null)
