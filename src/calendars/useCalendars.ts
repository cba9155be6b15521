import { type CalendarRefreshInput, useCalendarRefresh } from './feeds/useCalendarRefresh'
import { type FileImportInput, useFileImport } from './fileImport/useFileImport'
import { type TaskCalendarInput, useTaskCalendar } from './taskCalendar/useTaskCalendar'
import { useTodoTicks } from './taskCalendar/useTodoTicks'
import { useCalendarSyncState } from './useCalendarSyncState'

/** Everything that the planner has of other calendars. */
export function useCalendars(
  input: Omit<FileImportInput, 'syncRetentionDays' | 'completedTaskUids'> &
    Pick<TaskCalendarInput, 'setRecycleBin'> &
    Pick<CalendarRefreshInput, 'language' | 'dataLoaded' | 'markOnboardingStep'>,
) {
  const settings = useCalendarSyncState()
  const ticks = useTodoTicks(settings.setSyncRetentionDays.now)
  const parts = { ...input, ...settings, ...ticks }
  const fileImport = useFileImport(parts)
  const taskCalendar = useTaskCalendar(parts)
  const refresh = useCalendarRefresh({ ...parts, ...taskCalendar })
  const slices = [...settings.slices, ...ticks.slices]
  return { ...settings, ...ticks, ...fileImport, ...taskCalendar, ...refresh, slices }
}
