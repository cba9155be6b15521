import { useCommands } from '../core'
import { type DeviceEventsInput, useDeviceEvents } from './device/useDeviceEvents'
import { renameStoredItems, type StoredItems } from './earlierIds'
import { type CalendarRefreshInput, useCalendarRefresh } from './feeds/useCalendarRefresh'
import { type FileImportInput, useFileImport } from './fileImport/useFileImport'
import { useTaskCalendar } from './taskCalendar/useTaskCalendar'
import { useTodoTicks } from './taskCalendar/useTodoTicks'
import { useCalendarSyncState } from './useCalendarSyncState'
import { type HouseholdInput, useCalendarsByUser } from './useCalendarsByUser'

/** Everything that the planner has of other calendars. */
export function useCalendars(
  input: Omit<FileImportInput, 'syncRetentionDays' | 'completedTaskUids'> &
    Omit<StoredItems, 'noteTick'> &
    Pick<CalendarRefreshInput, 'language' | 'dataLoaded' | 'markOnboardingStep'> &
    DeviceEventsInput &
    HouseholdInput,
) {
  const settings = useCalendarSyncState()
  const ticks = useTodoTicks(settings.setSyncRetentionDays.now)
  const parts = { ...input, ...settings, ...ticks }
  const fileImport = useFileImport(parts)
  const taskCalendar = useTaskCalendar(parts)
  const refresh = useCalendarRefresh({ ...parts, ...taskCalendar })
  const device = useDeviceEvents(input)
  const byUser = useCalendarsByUser(input, settings)
  const commands = useCommands({ settleCalendars: () => renameStoredItems(parts) })
  return {
    ...settings,
    ...ticks,
    ...fileImport,
    ...taskCalendar,
    ...refresh,
    ...device,
    ...byUser,
    ...commands,
    calendarSourceActive: refresh.calSyncConfigured || device.availableCalendars.length > 0,
    slices: [...settings.slices, ...ticks.slices, ...byUser.slices],
  }
}
