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
    window.addEventListener('beforeunload', askBeforeLeaving)
    return () => window.removeEventListener('beforeunload', askBeforeLeaving)
  }, [isAsking])
}
