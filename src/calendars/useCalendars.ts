import { type FileImportInput, useFileImport } from './fileImport/useFileImport'
import { useCalendarSyncState } from './useCalendarSyncState'

/** Everything that the planner has of other calendars. */
export function useCalendars(input: Omit<FileImportInput, 'syncRetentionDays' | 'completedTaskUids'>) {
  const settings = useCalendarSyncState()
  const fileImport = useFileImport({ ...input, ...settings })
  return { ...settings, ...fileImport }
}
