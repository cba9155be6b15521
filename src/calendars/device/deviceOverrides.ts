import { isValidCivilDate } from '../../lib/civilDate'
import { type DeviceTimes, presentDeviceTimes } from '../../lib/deviceEventTimes'
import { civilDate, flag, mapOf, number, record, text, type ValueOf } from '../../lib/recordKinds'
import { askPhone } from '../../platform/bridges'
import { readText, writeText } from '../../platform/localStore'
import { setAside } from '../../platform/setAside'
import type { Task } from '../../tasks'

// Events of the device's own calendars are changed where they live. What the device does not take is kept here, and laid
// over the event whenever it is shown: its title, notes and colour under the event's id, for all days of a series; when it
// takes place under the id of its item, for that day alone.

/** Writes an event back. False when the device has not taken the change, or has no way to. */
export function updateDeviceEvent({ nativeEventId, title, notes, location }: Task, times: DeviceTimes): boolean {
  const event = { id: nativeEventId, title, ...times, notes: notes ?? '', location: location ?? '' }
  const answer = askPhone('updateEvent', JSON.stringify(event)) as { success?: boolean } | null
  return answer?.success === true
}

const overridesKey = 'dar-adarave-native-time-overrides'

const overridesKind = mapOf(
  record({
    title: text,
    notes: text,
    color: text,
    date: civilDate,
    startTime: text,
    duration: number,
    isAllDay: flag,
  }),
)
export type DeviceOverrides = ValueOf<typeof overridesKind>
export type DeviceOverride = DeviceOverrides[string]

function parseOverrides(): DeviceOverrides | undefined {
  try {
    return overridesKind(JSON.parse(readText(overridesKey) ?? '{}'))
  } catch {
    return undefined
  }
}

export const readDeviceOverrides = (): DeviceOverrides => parseOverrides() ?? {}

/** By id of an event or of an item: the fields that change. Undefined ones go, as does an override without any. */
export function overrideDeviceEvents(changes: Record<string, DeviceOverride>): void {
  const present = parseOverrides()
  if (!present && !setAside(overridesKey)) return
  const overrides = { ...present }
  for (const [id, change] of Object.entries(changes)) overrides[id] = { ...overrides[id], ...change }
  // Undefined fields have no text.
  const lasting = Object.entries(overrides).filter(([, override]) => JSON.stringify(override) !== '{}')
  const changed = JSON.stringify(Object.fromEntries(lasting))
  try {
    if (changed !== (readText(overridesKey) ?? '{}')) writeText(overridesKey, changed)
  } catch (error) {
    console.error('Error saving data:', overridesKey, error)
  }
}

export const noTimes = { date: undefined, startTime: undefined, duration: undefined, isAllDay: undefined }

/** Writes the event's notes into its calendar, or keeps them here when that refuses. */
export function saveDeviceNotes(event: Task, notes: string): void {
  const isTaken = updateDeviceEvent({ ...event, notes }, presentDeviceTimes(event))
  overrideDeviceEvents({ [String(event.nativeEventId)]: { notes: isTaken ? undefined : notes } })
}

/** The item as the user has left it. */
export function withOverride(item: Task, overrides: DeviceOverrides): Task {
  const { title, notes, color } = overrides[String(item.nativeEventId)] ?? {}
  const { date, startTime, duration, isAllDay } = overrides[String(item.id)] ?? {}
  return {
    ...item,
    title: title ?? item.title,
    notes: notes ?? item.notes,
    color: color ?? item.color,
    date: date ?? item.date,
    startTime: isAllDay ? null : (startTime ?? item.startTime),
    duration: duration ?? item.duration,
    isAllDay: isAllDay ?? (startTime ? false : item.isAllDay),
  }
}

/** The other dates from which the user has moved events onto these: there the device still has them. */
export function datesMovedFrom(dates: string[], overrides: DeviceOverrides): string[] {
  const shown = new Set(dates)
  const origins = Object.entries(overrides).flatMap(([id, { date }]) => (date && shown.has(date) ? id.slice(-10) : []))
  return [...new Set(origins)].filter(date => isValidCivilDate(date) && !shown.has(date))
}
