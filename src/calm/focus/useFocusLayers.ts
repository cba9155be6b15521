/*
 * Reacts to a change of log, base or records by raising the log at once or, if it needs no
 * raising, by settling the base after a rest.
 */
import { useEffect } from 'react'
import type { SharedSetter } from '../../core'
import type { FocusLog } from '../../routines'
import type { FocusRecords } from '../calmRecords'
import { useStoredState } from '../useStoredState'
import { focusRestMs, raisedFocusLog, settledFocusBase } from './focusLog'

interface FocusLayers {
  dataLoaded: boolean
  focusLog: FocusLog
  setFocusLog: SharedSetter<FocusLog>
  focusRecords: FocusRecords
}

/** Keeps the planner's focus log in agreement with the calm layout's base and records. */
export function useFocusLayers({ dataLoaded, focusLog, setFocusLog, focusRecords }: FocusLayers) {
  const [base, setBase] = useStoredState('hush-focus-base', null)

  useEffect(() => {
    if (!dataLoaded) return
    const settle = () => {
      const settled = settledFocusBase(focusLog, base, focusRecords)
      // Compared by identity: storing an unchanged base would only run the effect again.
      if (settled !== base) setBase(settled)
    }
    if (!base) return settle()
    const raised = raisedFocusLog(focusLog, base, focusRecords)
    // The raised log runs the effect again, and that run starts the timer, so the base is never
    // settled from the log before the raise.
    if (raised !== focusLog) return setFocusLog(raised)
    const timer = setTimeout(settle, focusRestMs)
    return () => clearTimeout(timer)
  }, [dataLoaded, focusLog, setFocusLog, focusRecords, base, setBase])
}
