export { overrideDeviceTimes, updateDeviceEvent } from './deviceEvents'
export { getTaskCalendarStyle } from './taskCalendarStyle'
export { type TaskCalendarAuth, useCalendarSyncState } from './useCalendarSyncState'
