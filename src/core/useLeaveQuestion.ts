import { useEffect } from 'react'
import { isResetInProgress } from '../platform/resetFlag'

export function askBeforeLeaving(event: BeforeUnloadEvent) {
  if (isResetInProgress()) return
  event.preventDefault()
  // Older browsers only look at this.
  event.returnValue = true
}

/** The browser asks before it closes a page that holds what no store has taken. */
export function useLeaveQuestion(isAsking: boolean): void {
  useEffect(() => {
    if (!isAsking) return
    // A function of its own: the window keeps the same one only once, and the first to end would end it for all.
    const ask = (event: BeforeUnloadEvent) => askBeforeLeaving(event)
    window.addEventListener('beforeunload', ask)
    return () => window.removeEventListener('beforeunload', ask)
  }, [isAsking])
}
