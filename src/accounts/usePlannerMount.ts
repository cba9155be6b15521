import { useState } from 'react'
import { flushSync } from 'react-dom'
import { cancelWriteTicket, unsavedTexts } from '../platform/localStore'

/**
 * Whether the planner is on screen, and what a fresh one has to tell first. `remount` takes it away, runs the step on the
 * stored data and mounts another one, also when the step fails.
 */
export function usePlannerMount() {
  const [isMounted, setIsMounted] = useState(true)
  const [notice, setNotice] = useState('')
  const [remount] = useState(() => (step: (unsavedTexts: Record<string, string>) => void) => {
    flushSync(() => setIsMounted(false))
    // Fields that were still open have handed over their text by now.
    const unsaved = unsavedTexts()
    cancelWriteTicket()
    try {
      step(unsaved)
    } finally {
      flushSync(() => {
        setNotice('')
        setIsMounted(true)
      })
    }
  })
  return { isMounted, notice, setNotice, remount }
}
