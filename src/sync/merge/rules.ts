import { canonicalJson, sameData } from '../../lib/canonicalJson'
import {
  isDeletedBy,
  laterOrGreater,
  type Merge,
  mergeCopies,
  mergeEntries,
  mergeListById,
  mergeRoutineDefinitions,
} from '../../lib/mergeLists'
import { isAsMade, isLaterStamp, justAfter } from '../../lib/mergeStamp'
import { mergeRuzaRecordLists, type RuzaRecord } from '../../ruza'
import type { DailyNotes, Task } from '../../tasks'
import { passwordsIn } from '../calendarLogins'
import type { RetiredTaskMap } from '../retiredIds'
import { mergeRetiredTaskIds } from '../retiredLists'
import { joins } from './joins'
import { baseOfNote, mergeDailyNotes, type NoteBases } from './notes'
import { mergeHabitLogs, mergeStamps, mergeTimestampedMap } from './stampedMaps'
import { type SyncData, stampKeyOf } from './syncData'
import { type TombstoneMap, tombstoneKeys } from './tombstones'

// How each key of the planner's data is merged when both sides have it.

export interface Merging {
  local: SyncData
  remote: SyncData
  /** The merged maps of deleted ids, by their keys. */
  deletions: Record<string, Merge<TombstoneMap>>
  /** Of `deletedTaskIds`, those that take a living task along. */
  goneTaskIds: TombstoneMap
  boundary: string | null
  noteBases: NoteBases
  isFirst: boolean
}

/** Merges what both sides have under a key. */
type Rule = (own: never, theirs: never, merging: Merging, key: string) => Merge<unknown>

type Entry = Record<string, unknown>
const as = <T>(value: unknown) => value as T

/** The stamps that stand in a map of their own, on both sides. */
const stampsOf = (key: string, local: SyncData, remote: SyncData) =>
  [local[key] ?? {}, remote[key] ?? {}] as [TombstoneMap, TombstoneMap]

const isLaterCopy = laterOrGreater((task: Task) => task.lastModified)

function withLaterNews(own: Task, theirs: Task): Task {
  // Each of two devices has made it, and only the earlier one was changed since.
  if (isAsMade(own) && !isAsMade(theirs)) return { ...theirs, lastModified: justAfter(own.lastModified) }
  // Two passes over a vault may change its tasks at once, and have to come to the same.
  const isTheirs = own.importSource === 'obsidian' && isLaterCopy(theirs, own)
  return isTheirs ? joins.tasks(theirs, own) : joins.tasks(own, theirs)
}

const taskList =
  (join: (kept: Task, other: Task) => Task = withLaterNews): Rule =>
  (own, theirs, { deletions, goneTaskIds, boundary }, key) =>
    mergeListById<Task>(own, theirs, key === 'recycleBin' ? deletions.deletedTaskIds?.merged : goneTaskIds, boundary, {
      timestampField: 'lastModified',
      join,
    })

interface RecordRules {
  tombstones?: string
  idField?: string
  stampOf(record: Entry): unknown
  join?(kept: Entry, other: Entry): Entry
}

const records =
  ({ tombstones = '', idField = 'id', stampOf, join }: RecordRules): Rule =>
  (own, theirs, { deletions }) => {
    const idOf = (record: Entry) => String(record[idField] ?? record.id)
    return mergeCopies<Entry>(own, theirs, {
      idOf,
      isDeleted: record => isDeletedBy(deletions[tombstones]?.merged[idOf(record)], stampOf(record)),
      beats: laterOrGreater(stampOf),
      join,
    })
  }

const lastModified = (record: Entry) => record.lastModified
const updatedAt = (record: Entry) => record.updatedAt

const entries =
  (stampOf: (entry: Entry) => unknown): Rule =>
  (own, theirs) =>
    mergeEntries<Entry>(own, theirs, (mine, other) => (laterOrGreater(stampOf)(other, mine) ? other : mine))

export const unmerged = (merged: unknown): Merge<unknown> => ({ merged, localChanged: false, remoteChanged: false })

const isEmpty = (value: unknown) => value == null || (typeof value === 'object' && Object.keys(value).length === 0)

/** One side's value as a whole. */
const taken = (own: unknown, theirs: unknown, isOwn: boolean): Merge<unknown> => {
  const differ = !(isEmpty(own) && isEmpty(theirs)) && !sameData(own, theirs)
  return { merged: isOwn ? own : theirs, localChanged: differ && !isOwn, remoteChanged: differ && isOwn }
}

const laterStamp: Rule = (own, theirs) => taken(own, theirs, isLaterStamp(own, theirs))

/**
 * Whether this device's value of a setting holds. Without stamps the shared copy's does; of two that were set at the same
 * moment, the greater: a device with two shared copies would change it to and fro.
 */
function isOwnSetting(own: unknown, theirs: unknown, { local, remote }: Merging, key: string): boolean {
  const [ownStamp, theirStamp] = [local[stampKeyOf(key)], remote[stampKeyOf(key)]]
  if (ownStamp && ownStamp === theirStamp) return canonicalJson(own) > canonicalJson(theirs)
  return isLaterStamp(ownStamp, theirStamp)
}

const setting: Rule = (own, theirs, merging, key) => taken(own, theirs, isOwnSetting(own, theirs, merging, key))

/** An address that was never changed knowingly is not cleared by another device that has none. */
const address: Rule = (own, theirs, merging, key) => {
  const isCleared = isLaterStamp(merging.remote[stampKeyOf(key)], merging.local[stampKeyOf(key)])
  return taken(own, theirs, isOwnSetting(own, theirs, merging, key) || (!theirs && !isCleared))
}

const routineDayOf = (data: SyncData) => String(data.routinesDate ?? '')

/** Today's routines belong to a day. A device takes none of another day, and leaves those of a later one as they are. */
const ofRoutineDay =
  (merge: Rule): Rule =>
  (own, theirs, merging, key) => {
    const isOver = routineDayOf(merging.local) < routineDayOf(merging.remote)
    const merged = merge(own, theirs, merging, key)
    return isOver ? { ...merged, localChanged: false } : merged
  }

const todayRoutines: Rule = (own, theirs, { local, remote, deletions, boundary }) => {
  const [day, otherDay] = [routineDayOf(local), routineDayOf(remote)]
  if (day !== otherDay) return taken(own, theirs, day > otherDay)
  const { merged } = mergeStamps(
    deletions.deletedRoutineChipIds?.merged ?? {},
    deletions.removedTodayRoutineIds?.merged ?? {},
  )
  return mergeListById(own, theirs, merged, boundary, { timestampField: 'lastModified' })
}

const deletions: Rule = (_own, _theirs, merging, key) => merging.deletions[key] ?? unmerged({})

const rules: Record<string, Rule> = {
  tasks: taskList(),
  unscheduledTasks: taskList(),
  recycleBin: taskList(),
  recurringTasks: taskList(as(joins.recurringTasks)),
  unscheduledOrderTimestamp: laterStamp,
  completedTaskUids: (own: string[], theirs: string[], { local, remote }) => {
    const ticked = (uids: string[]) => Object.fromEntries(uids.map(uid => [uid, uid]))
    const stamps = stampsOf('completedTaskUidTimestamps', local, remote)
    const { merged, ...changes } = mergeTimestampedMap(ticked(own), ticked(theirs), ...stamps)
    return { merged: Object.keys(merged), ...changes }
  },
  completedTaskUidTimestamps: (own, theirs) => mergeStamps(own, theirs),
  retiredTaskIds: (own: RetiredTaskMap, theirs: RetiredTaskMap) => {
    const merged = mergeRetiredTaskIds(own, theirs)
    return { merged, localChanged: !sameData(own, merged), remoteChanged: !sameData(theirs, merged) }
  },
  dailyNotes: (own: DailyNotes, theirs: DailyNotes, { noteBases, isFirst }) =>
    mergeDailyNotes(
      own,
      theirs,
      (date, _texts, theirText) => baseOfNote(noteBases[date], theirText) ?? (isFirst ? null : undefined),
    ),

  routineDefinitions: (own, theirs, { deletions }) =>
    mergeRoutineDefinitions(own, theirs, deletions.deletedRoutineChipIds?.merged),
  todayRoutines: ofRoutineDay(todayRoutines),
  routinesDate: ofRoutineDay((own, theirs) => taken(own, theirs, own > theirs)),
  routineCompletions: ofRoutineDay((own, theirs, { local, remote }) =>
    mergeTimestampedMap(own, theirs, ...stampsOf('routineCompletionTimestamps', local, remote)),
  ),
  routineCompletionTimestamps: ofRoutineDay((own, theirs) => mergeStamps(own, theirs)),

  habits: records({
    tombstones: 'deletedHabitIds',
    stampOf: habit => habit.lastModified ?? habit.createdAt,
    join: joins.habits,
  }),
  habitLogs: (own, theirs, { local, remote }) =>
    mergeHabitLogs(own, theirs, ...stampsOf('habitLogTimestamps', local, remote)),
  habitLogTimestamps: (own, theirs) => mergeStamps(own, theirs),
  gtdFrames: records({ tombstones: 'deletedFrameIds', stampOf: lastModified, join: joins.gtdFrames }),
  goals: records({ tombstones: 'deletedGoalIds', stampOf: updatedAt, join: joins.goals }),
  projects: records({ tombstones: 'deletedProjectIds', stampOf: updatedAt, join: joins.projects }),
  areas: records({ tombstones: 'deletedAreaIds', stampOf: updatedAt }),
  ruzaRecords: (own: RuzaRecord[], theirs: RuzaRecord[]) => mergeRuzaRecordLists(own, theirs),
  users: records({ idField: 'syncId', stampOf: updatedAt }),

  dayWindows: entries(lastModified),
  // What came by way of a plain file lacks the passwords.
  calendarConfigByUser: (own, theirs) =>
    mergeEntries<Entry>(own, theirs, (mine, other) => {
      if (isLaterStamp(other.updatedAt, mine.updatedAt)) return other
      const isOwn =
        isLaterStamp(mine.updatedAt, other.updatedAt) || passwordsIn(mine).length > passwordsIn(other).length
      return isOwn ? mine : other
    }),
  bucketConfig: (own: Entry, theirs: Entry) => taken(own, theirs, isLaterStamp(own.updatedAt, theirs.updatedAt)),
  multiUserEnabled: setting,
  habitsEnabled: setting,
  routinesEnabled: setting,
  goalsProjectsEnabled: setting,
  obsidianCompletionDates: setting,
  icsCalendars: setting,
  syncUrl: address,
  taskCalendarUrl: address,
  tombstonePrunedBefore: (own, theirs) => unmerged(isLaterStamp(own, theirs) ? own : theirs),
  ...Object.fromEntries(tombstoneKeys.map(key => [key, deletions])),
}

const ruleOf = (key: string) => rules[key] ?? (key.endsWith(stampKeyOf('')) ? laterStamp : undefined)

/** What this version knows nothing of stays as the other side has it. */
export function mergeKey(key: string, merging: Merging): Merge<unknown> {
  const [own, theirs] = [merging.local[key], merging.remote[key]]
  const rule = ruleOf(key)
  if (own == null || theirs == null) return taken(own, theirs, theirs == null)
  return rule?.(own as never, theirs as never, merging, key) ?? unmerged(theirs)
}
