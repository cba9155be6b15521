import { jsonSlice, useSharedState } from '../core'

/** One day's focused work. Entries of the planner shell's timer carry only minutes and sessions. */
export interface FocusLogEntry {
  totalMinutes: number
  sessions: number
  cyclesCompleted?: number
  tasksCompleted?: number
  /** Minutes of the day, oldest first; a span that crosses midnight ends after 1440. */
  spans?: { start: number; end: number }[]
}

/** By the date on which a session was begun. */
export type FocusLog = Record<string, FocusLogEntry>

export function useFocusLog() {
  const [focusLog, setFocusLog] = useSharedState<FocusLog>({})
  const slice = jsonSlice('dar-adarave-focus-log', setFocusLog, {
    complete: stored => Object.fromEntries(Object.entries(stored).filter(([, entry]) => entry)),
  })
  return { focusLog, setFocusLog, slices: [slice] }
}
