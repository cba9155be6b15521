import { useAppContext, useSyncContext } from '../../core'
import type { DailyNotes } from '../../tasks'

const none: DailyNotes = {}

/** The daily notes that a search looks through. Those of a vault are searched there. */
export function useNotesToSearch(): DailyNotes {
  const { dailyNotes } = useAppContext()
  return useSyncContext().obsidianConfig?.enabled ? none : dailyNotes
}
