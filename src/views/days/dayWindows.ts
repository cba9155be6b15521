import type { DayWindow } from '../../lib/dayWindow'
import { stampAfter } from '../../lib/mergeStamp'
import { type NotesReader, ownKey, partsOfKey } from '../../tasks'

// A window set for one day also becomes that of all days without one of their own.

type StampedWindow = DayWindow & { lastModified: string }

/** By date, and "defaults"; what a user has alone, under these and their id. A date whose window has neither end has none, whatever the defaults say. */
export type DayWindowMap = Partial<Record<string, StampedWindow>>

const longAgo = '1970-01-01T00:00:00.000Z'

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null
const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null)

/** Any stored or received value as a map. Older ones keep the dates apart, and have no stamps. */
export function normalizeDayWindows(value: unknown): DayWindowMap {
  if (!isRecord(value)) return {}
  const isOlder = 'byDate' in value
  const windows = isOlder ? { defaults: value.defaults, ...(isRecord(value.byDate) && value.byDate) } : value
  const entries = Object.entries(windows).flatMap(([key, window]) => {
    if (!isRecord(window)) return []
    const stamp = isOlder ? null : textOrNull(window.lastModified)
    return [[key, { start: textOrNull(window.start), stop: textOrNull(window.stop), lastModified: stamp ?? longAgo }]]
  })
  return Object.fromEntries(entries)
}

export function dayWindowOf(windows: DayWindowMap, date: string): DayWindow | null {
  const { start = null, stop = null } = windows[date] ?? windows.defaults ?? {}
  return start || stop ? { start, stop } : null
}

/** Changes some entries alike, each later than it was. */
function withWindow(windows: DayWindowMap, keys: string[], window: DayWindow, now: Date): DayWindowMap {
  const entries = keys.map(key => [key, { ...window, lastModified: stampAfter(now, windows[key]?.lastModified) }])
  return { ...windows, ...Object.fromEntries(entries) }
}

export const withDayWindow = (windows: DayWindowMap, date: string, window: DayWindow, now: Date) =>
  withWindow(windows, [date, 'defaults'], window, now)

export const withoutDayWindow = (windows: DayWindowMap, date: string, now: Date) =>
  withWindow(windows, [date], { start: null, stop: null }, now)

const ofUser = (windows: DayWindowMap, user: string | null): DayWindowMap =>
  Object.fromEntries(
    Object.entries(windows).flatMap(([key, window]) => {
      const { name, user: owner } = partsOfKey(key)
      return owner === user ? [[name, window]] : []
    }),
  )

/** Under which id the reader has windows; null for everybody's. */
const shownUser = (windows: DayWindowMap, { users }: NotesReader): string | null =>
  users.find(user => Object.keys(windows).some(key => partsOfKey(key).user === user)) ?? null

/** Where several people share the planner: whoever has windows of their own sees these alone. */
export const seenWindows = (windows: DayWindowMap, reader: NotesReader): DayWindowMap =>
  reader.users.length > 0 ? ofUser(windows, shownUser(windows, reader)) : windows

/** The first change makes all that the reader sees their own: the other days stay as they are. */
export function withSeenWindows(
  windows: DayWindowMap,
  reader: NotesReader,
  change: (seen: DayWindowMap) => DayWindowMap,
): DayWindowMap {
  const [shown, before] = [shownUser(windows, reader), seenWindows(windows, reader)]
  const user = (reader.isShared && reader.users[0]) || shown
  const changed = Object.entries(change(before)).filter(([name, window]) => user !== shown || window !== before[name])
  return {
    ...windows,
    ...Object.fromEntries(changed.map(([name, window]) => [user ? ownKey(name, user) : name, window])),
  }
}

const timeOf = (window: StampedWindow | undefined) => Date.parse(window?.lastModified ?? '') || 0

/** Takes over what is newer elsewhere. When nothing is, the same map comes back. */
export function mergeDayWindows(windows: DayWindowMap, remote: unknown): DayWindowMap {
  const newer = Object.entries(normalizeDayWindows(remote)).filter(
    ([key, window]) => !windows[key] || timeOf(window) > timeOf(windows[key]),
  )
  return newer.length > 0 ? { ...windows, ...Object.fromEntries(newer) } : windows
}
