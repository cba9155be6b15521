import type { Kind } from '../lib/recordKinds'
import { focusLogKind } from '../routines'
import { dataKinds } from '../sync'
import { type SyncedKey, type SyncedPayload, syncedKeyType } from './syncedKeys'

const kinds: Partial<Record<SyncedKey, Kind<unknown>>> = {
  'dar-adarave-tasks': dataKinds.tasks,
  'dar-adarave-unscheduled': dataKinds.unscheduledTasks,
  'dar-adarave-recycle-bin': dataKinds.recycleBin,
  'dar-adarave-recurring-tasks': dataKinds.recurringTasks,
  'dar-adarave-routine-definitions': dataKinds.routineDefinitions,
  'dar-adarave-routine-completions': dataKinds.routineCompletions,
  'dar-adarave-routine-completion-timestamps': dataKinds.routineCompletionTimestamps,
  'dar-adarave-habits': dataKinds.habits,
  'dar-adarave-habit-logs': dataKinds.habitLogs,
  'dar-adarave-habit-log-timestamps': dataKinds.habitLogTimestamps,
  'dar-adarave-gtd-frames': dataKinds.gtdFrames,
  'dar-adarave-goals': dataKinds.goals,
  'dar-adarave-projects': dataKinds.projects,
  'dar-adarave-areas': dataKinds.areas,
  'dar-adarave-daily-notes': dataKinds.dailyNotes,
  'dar-adarave-focus-log': focusLogKind,
  'dar-adarave-deleted-task-ids': dataKinds.deletedTaskIds,
  'dar-adarave-deleted-goal-ids': dataKinds.deletedGoalIds,
  'dar-adarave-deleted-project-ids': dataKinds.deletedProjectIds,
  'dar-adarave-deleted-habit-ids': dataKinds.deletedHabitIds,
  'dar-adarave-deleted-frame-ids': dataKinds.deletedFrameIds,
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
