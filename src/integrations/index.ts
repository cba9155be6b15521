export { overrideDeviceTimes, updateDeviceEvent } from './deviceEvents'
export { type EventNotes, overlayEventNotes, withEventNote } from './eventNotes'
export { getTaskCalendarStyle } from './taskCalendarStyle'
export { type TaskCalendarAuth, useCalendarSyncState } from './useCalendarSyncState'
