import { useEffect } from 'react'
import { readSession, writeSession } from '../platform/sessionStore'
import { useSharedState } from './members'
import { isReloadHeld } from './pageBusy'

// The page begins each day afresh. The reload at midnight, like that for a new version, hands the open views over in the
// per-session store.

const stashKey = 'tl-midnight-view'
const stashLifeMs = 120_000

/** Until 00:00:30 of the next calendar day, however long this one is. */
export const msUntilNextDayStart = (now: Date) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, 0, 0, 30).getTime() - now.getTime()

export interface OpenViews {
  desktop: string | null
  mobile: string | null
}

interface Stash extends Partial<OpenViews> {
  /** The state of screens that hand it on, by name. */
  screens?: Record<string, unknown>
}

/** What a reload that has just happened handed over. */
function readStash(now: Date): Stash {
  try {
    const { at, ...stash } = JSON.parse(readSession(stashKey) ?? '{}')
    const age = now.getTime() - at
    if (age >= 0 && age <= stashLifeMs) return stash
  } catch {
    // An unreadable stash is as good as none.
  }
  return {}
}

export const stashMidnightViews = (views: OpenViews, now: Date) =>
  writeSession(stashKey, JSON.stringify({ ...views, screens, at: now.getTime() }))

let openViews: OpenViews = { desktop: null, mobile: null }

export function noteOpenViews(views: OpenViews): void {
  openViews = views
}

let isHeld = isReloadHeld

/** Whether a reload has to wait that the user has not asked for: the open planner knows more of it than the page. */
export const isOwnReloadHeld = () => isHeld()

/** Returns the function that ends it. */
export function checkOwnReloads(check: () => boolean): () => void {
  isHeld = check
  return () => {
    isHeld = isReloadHeld
  }
}

/** Reloads the page with its open views, when the user has not asked for it. */
export function reloadWithViews(): void {
  stashMidnightViews(openViews, new Date())
  location.reload()
}

export function readMidnightViews(now: Date): OpenViews {
  const { desktop = null, mobile = null } = readStash(now)
  return { desktop, mobile }
}

export const clearMidnightViews = () => writeSession(stashKey, null)

const screens: Record<string, unknown> = {}
/** Read while the page loads: the first screen comes after the stash has been cleared. */
const handedOver = readStash(new Date()).screens ?? {}

/** State that outlives the planner's own reloads. */
export function useHandedState<T>(name: string, initial: T) {
  const [state, setState] = useSharedState(() => (name in handedOver ? (handedOver[name] as T) : initial))
  useEffect(() => {
    delete handedOver[name]
    screens[name] = state
    return () => {
      delete screens[name]
    }
  }, [name, state])
  return [state, setState] as const
}
