import { areaKind, goalKind, projectKind } from '../goals'
import { frameKind } from '../lib/busyTime'
import { type Kind, listOf, mapOf, text } from '../lib/recordKinds'
import { focusLogKind, habitKind, habitLogsKind, routineDefinitionsKind } from '../routines'
import { dailyNotesKind, recurringTaskKind, recycleBinEntryKind, taskKind } from '../tasks'
import { type SyncedKey, type SyncedPayload, syncedKeyType } from './syncedKeys'

const stamps = mapOf(text)

const kinds: Partial<Record<SyncedKey, Kind<unknown>>> = {
  'dar-adarave-tasks': listOf(taskKind),
  'dar-adarave-unscheduled': listOf(taskKind),
  'dar-adarave-recycle-bin': listOf(recycleBinEntryKind),
  'dar-adarave-recurring-tasks': listOf(recurringTaskKind),
  'dar-adarave-routine-definitions': routineDefinitionsKind,
  'dar-adarave-habits': listOf(habitKind),
  'dar-adarave-habit-logs': habitLogsKind,
  'dar-adarave-habit-log-timestamps': stamps,
  'dar-adarave-gtd-frames': listOf(frameKind),
  'dar-adarave-goals': listOf(goalKind),
  'dar-adarave-projects': listOf(projectKind),
  'dar-adarave-areas': listOf(areaKind),
  'dar-adarave-daily-notes': dailyNotesKind,
  'dar-adarave-focus-log': focusLogKind,
  'dar-adarave-deleted-task-ids': stamps,
  'dar-adarave-deleted-goal-ids': stamps,
  'dar-adarave-deleted-project-ids': stamps,
  'dar-adarave-deleted-habit-ids': stamps,
  'dar-adarave-deleted-frame-ids': stamps,
}

/**
 * What is to be merged is mended first: an odd copy of a record must not take the place of a sound one. Sound texts stay
 * exactly as they are. Fails when one is nested too deeply to be written again.
 */
export function mendPayload(payload: SyncedPayload): { payload: SyncedPayload; leftOut: unknown[] } {
  const leftOut: unknown[] = []
  const texts = (Object.entries(payload) as [SyncedKey, string][]).map(([key, stored]) => {
    if (syncedKeyType[key] === 'date') return [key, stored]
    const value: unknown = JSON.parse(stored)
    const mended = kinds[key]?.(value, leftOut) ?? value
    const written = JSON.stringify(mended)
    return [key, mended === value ? stored : written]
  })
  return { payload: Object.fromEntries(texts), leftOut }
}
