import { useEffect, useEffectEvent } from 'react'

/**
 * Runs when the component goes, and when the page is hidden: on a phone a page may end in the background without any
 * further event.
 */
export function useBeforeGone(save: () => void) {
  const saveLatest = useEffectEvent(save)
  useEffect(() => {
    const whenHidden = () => {
      if (document.visibilityState === 'hidden') saveLatest()
    }
    const whenLeft = () => saveLatest()
    document.addEventListener('visibilitychange', whenHidden)
    window.addEventListener('pagehide', whenLeft)
    return () => {
      document.removeEventListener('visibilitychange', whenHidden)
      window.removeEventListener('pagehide', whenLeft)
      saveLatest()
    }
  }, [])
}
