import type { DeviceTimes } from '../lib/deviceEventTimes'
import { askPhone } from '../platform/bridges'
import { readText, writeText } from '../platform/localStore'
import { setAside } from '../platform/setAside'
import type { Task } from '../tasks'

// Events of the device's own calendars are changed where they live. What the device does not take is kept here, and laid
// over the event whenever it is shown.

/** Writes an event back. False when the device has not taken the change, or has no way to. */
export function updateDeviceEvent({ nativeEventId, title, notes, location }: Task, times: DeviceTimes): boolean {
  const event = { id: nativeEventId, title, ...times, notes: notes ?? '', location: location ?? '' }
  const answer = askPhone('updateEvent', JSON.stringify(event)) as { success?: boolean } | null
  return answer?.success === true
}

const overridesKey = 'dar-adarave-native-time-overrides'

interface ShownTimes {
  date: string
  startTime: string
  duration: number
}

type Override = Partial<ShownTimes> & Record<string, unknown>

function readOverrides(): Record<string, Override> | null {
  try {
    const stored: unknown = JSON.parse(readText(overridesKey) ?? '{}')
    return typeof stored === 'object' && !Array.isArray(stored) ? (stored as Record<string, Override> | null) : null
  } catch {
    return null
  }
}

/** Shows an event at other times than its own, or with null at its own again. Its other overrides stay. */
export function overrideDeviceTimes(eventId: string, times: ShownTimes | null): void {
  const overrides = readOverrides()
  if (!overrides && !setAside(overridesKey)) return
  const { [eventId]: present, ...others } = overrides ?? {}
  const { date, startTime, duration, ...kept } = present ?? {}
  const override = { ...kept, ...times }
  const changed = Object.keys(override).length > 0 ? { ...others, [eventId]: override } : others
  try {
    if (present || times) writeText(overridesKey, JSON.stringify(changed))
  } catch (error) {
    console.error('Error saving data:', overridesKey, error)
  }
}
