import { jsonSlice, useSharedState } from '../../core'
import { listOf, mapOf, number, record, type ValueOf } from '../../lib/recordKinds'

const focusLogEntryKind = record(
  {
    totalMinutes: number,
    sessions: number,
    cyclesCompleted: number,
    tasksCompleted: number,
    /** Minutes of the day, oldest first; a span that crosses midnight ends after 1440. */
    spans: listOf(record({ start: number, end: number }, ['start', 'end'])),
  },
  [],
  { totalMinutes: 0, sessions: 0 },
)
/** One day's focused work. Entries of the calm layout's timer carry only minutes and sessions. */
export type FocusLogEntry = ValueOf<typeof focusLogEntryKind>

/** By the date on which a session was begun. */
export const focusLogKind = mapOf(focusLogEntryKind)
export type FocusLog = ValueOf<typeof focusLogKind>

export function useFocusLog() {
  const [focusLog, setFocusLog] = useSharedState<FocusLog>({})
  const [focusLogModalDate, setFocusLogModalDate] = useSharedState<string | null>(null)
  const slice = jsonSlice('dar-adarave-focus-log', setFocusLog, { kind: focusLogKind })
  return { focusLog, setFocusLog, focusLogModalDate, setFocusLogModalDate, slices: [slice] }
}
