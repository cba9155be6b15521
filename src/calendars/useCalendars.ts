import { type FileImportInput, useFileImport } from './fileImport/useFileImport'
import { type TaskCalendarInput, useTaskCalendar } from './taskCalendar/useTaskCalendar'
import { useTodoTicks } from './taskCalendar/useTodoTicks'
import { useCalendarSyncState } from './useCalendarSyncState'

/** Everything that the planner has of other calendars. */
export function useCalendars(
  input: Omit<FileImportInput, 'syncRetentionDays' | 'completedTaskUids'> & Pick<TaskCalendarInput, 'setRecycleBin'>,
) {
  const settings = useCalendarSyncState()
  const ticks = useTodoTicks(settings.setSyncRetentionDays.now)
  const fileImport = useFileImport({ ...input, ...settings, ...ticks })
  const taskCalendar = useTaskCalendar({ ...input, ...settings, ...ticks })
  return { ...settings, ...ticks, ...fileImport, ...taskCalendar, slices: [...settings.slices, ...ticks.slices] }
}
