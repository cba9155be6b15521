import { useEffect } from 'react'
import { isIosShell } from '../platform/bridges'
import { isTrayWindow } from '../platform/trayWindow'

// A planner often lies in the background for hours. What has to catch up when it comes back adds itself here.

/** "native": a phone shell says so itself, and may have queued actions and links meanwhile. */
export type ForegroundTrigger = 'visible' | 'native'

const steps = new Set<(trigger: ForegroundTrigger) => void>()

/** Steps run in the order in which they were added. Returns the function that ends it. */
export function onForeground(step: (trigger: ForegroundTrigger) => void): () => void {
  steps.add(step)
  return () => {
    steps.delete(step)
  }
}

function catchUp(trigger: ForegroundTrigger) {
  for (const step of [...steps]) step(trigger)
}

export function useForegroundResync(): void {
  useEffect(() => {
    if (isTrayWindow()) return
    const whenVisible = () => {
      // On iOS the shell's own event is the reliable one.
      if (!isIosShell() && document.visibilityState === 'visible') catchUp('visible')
    }
    const whenNative = () => catchUp('native')
    document.addEventListener('visibilitychange', whenVisible)
    window.addEventListener('focus', whenVisible)
    document.addEventListener('tolvaneForeground', whenNative)
    return () => {
      document.removeEventListener('visibilitychange', whenVisible)
      window.removeEventListener('focus', whenVisible)
      document.removeEventListener('tolvaneForeground', whenNative)
    }
  }, [])
}
