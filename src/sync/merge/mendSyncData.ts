/*
 * Splits incoming sync data into what can be merged and what had to be left out. Each key is
 * looked up in a table of kinds; the kind gets the value and a list, returns the sound part or
 * undefined, and puts what it rejects into the list. A key without a kind goes through `anything`,
 * so data of a newer version survives the round.
 */
import { areaKind, goalKind, projectKind } from '../../goals'
import { userKind } from '../../household'
import { frameKind } from '../../lib/busyTime'
import { anything, flag, type Kind, listOf, mapOf, record, text } from '../../lib/recordKinds'
import { habitKind, habitLogsKind, routineDefinitionsKind, todayRoutineKind } from '../../routines'
import { dailyNotesKind, recurringTaskKind, recycleBinEntryKind, taskKind } from '../../tasks'
import type { SyncData } from './syncData'
import { tombstoneKeys } from './tombstones'

const stamps = mapOf(text)

/** What may stand under the keys of the planner's data, wherever they come from. */
export const dataKinds = {
  tasks: listOf(taskKind),
  unscheduledTasks: listOf(taskKind),
  recycleBin: listOf(recycleBinEntryKind),
  recurringTasks: listOf(recurringTaskKind),
  unscheduledOrderTimestamp: text,
  completedTaskUids: listOf(text),
  completedTaskUidTimestamps: stamps,
  retiredTaskIds: mapOf(record({ retiredAt: text, successor: text }, ['retiredAt', 'successor'])),
  dailyNotes: dailyNotesKind,
  routineDefinitions: routineDefinitionsKind,
  todayRoutines: listOf(todayRoutineKind),
  routinesDate: text,
  routineCompletions: stamps,
  routineCompletionTimestamps: stamps,
  habits: listOf(habitKind),
  habitLogs: habitLogsKind,
  habitLogTimestamps: stamps,
  gtdFrames: listOf(frameKind),
  goals: listOf(goalKind),
  projects: listOf(projectKind),
  areas: listOf(areaKind),
  ruzaRecords: listOf(record({ id: text }, ['id'])),
  users: listOf(userKind),
  dayWindows: mapOf(record({ start: text, stop: text, lastModified: text })),
  calendarConfigByUser: mapOf(record({ updatedAt: text })),
  bucketConfig: record({ updatedAt: text }),
  icsCalendars: listOf(record({ id: text }, ['id'])),
  multiUserEnabled: flag,
  habitsEnabled: flag,
  routinesEnabled: flag,
  goalsProjectsEnabled: flag,
  syncUrl: text,
  taskCalendarUrl: text,
  tombstonePrunedBefore: text,
  ...(Object.fromEntries(tombstoneKeys.map(key => [key, stamps])) as Record<
    (typeof tombstoneKeys)[number],
    typeof stamps
  >),
}

/**
 * The keys come from outside, so only own keys of the table count: "constructor" would otherwise
 * find a function inherited from Object.prototype and call it as a kind.
 */
const kindOf = (key: string): Kind<unknown> | undefined =>
  Object.hasOwn(dataKinds, key) ? dataKinds[key as keyof typeof dataKinds] : undefined

/**
 * What comes from outside is mended before it is merged: an odd copy of a record must not take the place of a sound one.
 * By key, `leftOut` has what can't be shown.
 */
export function mendSyncData(data: SyncData): { data: SyncData; leftOut: Record<string, unknown[]> } {
  const mended: SyncData = {}
  const leftOut: Record<string, unknown[]> = {}
  for (const [key, value] of Object.entries(data)) {
    const odd: unknown[] = []
    // Null is kept without a check, as it stands for a setting without a value, such as `syncUrl:
    // null`.
    const sound = value === null ? null : (kindOf(key) ?? anything)(value, odd)
    // The value as a whole is unusable, as with `habits: 'none'`: it goes to `leftOut` as
    // `['none']`, and the key stays out of the data.
    if (sound === undefined) odd.push(value)
    else mended[key] = sound
    if (odd.length > 0) leftOut[key] = odd
  }
  return { data: mended, leftOut }
}
