import { type MergeRules, mergeMaps } from '../core'
import { isMap } from '../lib/isMap'
import { isAsMade, isLaterStamp, recordStamp, stampAfter } from '../lib/mergeStamp'
import { commonLines, mergeText } from '../lib/mergeText'
import { sameEntries } from '../lib/sameEntries'
import { withSeriesMadeOfTasks } from '../sync'
import { isRecordList, type SyncedKey, type SyncedPayload, syncedStorageKeys } from './syncedKeys'

// Where two copies of a record meet, the later one counts. But no device can bring back what was typed into the other copy:
// diaries, look backs, notes and steps are joined.

type Entries = Record<string, unknown>

/** Fields of tasks, goals and projects into which their user writes at length. */
export const writtenFields = ['notes', 'description']

const isText = (value: unknown): value is string => typeof value === 'string'

/** What both have in common stands for a text on which they have never agreed. */
const joinText = (agreed: unknown, mine: string, theirs: string) =>
  mergeText(isText(agreed) ? agreed : commonLines(mine, theirs), mine, theirs)

const inTime = (one: Entries, other: Entries): [Entries, Entries] =>
  isLaterStamp(recordStamp(other), recordStamp(one)) ? [one, other] : [other, one]

const ofDiary: MergeRules = {
  prefer: () => undefined,
  conflict: (later, earlier, agreed, name) =>
    name === 'text' && isText(later) && isText(earlier) ? joinText(agreed, later, earlier) : later,
}

const wordsOf = ({ text, comments }: Entries) => JSON.stringify([text, comments])

/** One entry of a diary or look back out of two. `agreed`: all entries as both sides last agreed, if they ever did. */
export function joinEntry(own: unknown, theirs: unknown, name: string, agreed: Entries | null | undefined): unknown {
  if (!isMap(own) || !isMap(theirs)) return isMap(own) ? own : theirs
  const [earlier, later] = inTime(own, theirs)
  const known = agreed?.[name]
  const base = isMap(known) ? known : {}
  if (Boolean(earlier.deletedAt) === Boolean(later.deletedAt)) return mergeMaps(base, later, earlier, ofDiary)
  // Whoever has deleted it knew nothing of these words.
  const isWrittenSince = agreed && name.startsWith('entry:') && wordsOf(earlier) !== wordsOf(base)
  return later.deletedAt && isWrittenSince
    ? { ...earlier, updatedAt: stampAfter(new Date(0), recordStamp(later)) }
    : later
}

/** Tasks move between these lists. */
export const taskLists: readonly SyncedKey[] = [
  'dar-adarave-tasks',
  'dar-adarave-unscheduled',
  'dar-adarave-recycle-bin',
  'dar-adarave-recurring-tasks',
]
const otherLists = syncedStorageKeys.filter(key => isRecordList(key) && !taskLists.includes(key))

/** By id, whatever list a record stands in. */
const copiesIn = (payload: SyncedPayload, keys: readonly SyncedKey[]) =>
  new Map(keys.flatMap(key => recordsOf(payload, key)).map(record => [String(record.id), record]))

const recordsOf = (payload: SyncedPayload, key: SyncedKey): Entries[] => JSON.parse(payload[key] ?? '[]')
const stepsOf = ({ subtasks }: Entries) => (Array.isArray(subtasks) ? subtasks.filter(isMap) : [])

function withWordsOf(record: Entries, own: Entries, theirs: Entries, agreed: Entries): Entries {
  // What a device has only just made by itself has no words of its user.
  if (isAsMade(own) || isAsMade(theirs)) return record
  const [earlier, later] = inTime(own, theirs)
  const texts = writtenFields.flatMap(name => {
    const [mine = '', other = ''] = [later[name], earlier[name]]
    const text = isText(mine) && isText(other) && joinText(agreed[name], mine, other)
    return text === false || text === (record[name] ?? '') ? [] : [[name, text]]
  })
  const known = new Set([...stepsOf(record), ...stepsOf(agreed)].map(({ id }) => id))
  const steps = [...stepsOf(own), ...stepsOf(theirs)].filter(({ id }) => !known.has(id))
  if (texts.length === 0 && steps.length === 0) return record
  const subtasks = steps.length > 0 && { subtasks: [...stepsOf(record), ...steps] }
  return { ...record, ...Object.fromEntries(texts), ...subtasks }
}

/** The merged payload with what was typed into either copy of a record. */
export function withWrittenWords(
  merged: SyncedPayload,
  own: SyncedPayload,
  theirs: SyncedPayload,
  agreed: SyncedPayload | null = {},
): SyncedPayload {
  const whole = { ...merged }
  for (const keys of [taskLists, ...otherLists.map(key => [key])]) {
    if (keys.every(key => own[key] === theirs[key])) continue
    const [mine, other, before] = [own, theirs, agreed ?? {}].map(payload => copiesIn(payload, keys))
    for (const key of keys) {
      const records = recordsOf(merged, key)
      const joined = records.map(record => {
        const id = String(record.id)
        const [one, two] = [mine?.get(id), other?.get(id)]
        return one && two ? withWordsOf(record, one, two, before?.get(id) ?? {}) : record
      })
      if (!sameEntries(joined, records)) whole[key] = JSON.stringify(joined)
    }
  }
  return whole
}

const homeKeys = {
  tasks: 'dar-adarave-tasks',
  unscheduledTasks: 'dar-adarave-unscheduled',
  recycleBin: 'dar-adarave-recycle-bin',
  recurringTasks: 'dar-adarave-recurring-tasks',
  deletedTaskIds: 'dar-adarave-deleted-task-ids',
} as const

/** The ids of tasks that go on as series. */
export function idsInSeries(...payloads: SyncedPayload[]): ReadonlySet<string> {
  const known = payloads.filter(payload => payload[homeKeys.recurringTasks]?.includes('"madeOf"'))
  const series = known.flatMap(payload => recordsOf(payload, homeKeys.recurringTasks))
  return new Set(series.flatMap(({ madeOf }) => (isMap(madeOf) ? String(madeOf.id) : [])))
}

const homesIn = (payload: SyncedPayload) =>
  Object.fromEntries(
    Object.entries(homeKeys).flatMap(([name, key]) => (payload[key] ? [[name, JSON.parse(payload[key])]] : [])),
  )

/** A task that one side has made a series goes, and the series has what the other side has typed into the task. */
export function withWordsInSeries(joined: SyncedPayload, own: SyncedPayload, theirs: SyncedPayload): SyncedPayload {
  const isSame = taskLists.every(key => own[key] === theirs[key])
  if (isSame || !joined[homeKeys.recurringTasks]?.includes('"madeOf"')) return joined
  const before = homesIn(joined)
  const whole = withSeriesMadeOfTasks(before, { own: homesIn(own), theirs: homesIn(theirs) })
  const changed = Object.entries(homeKeys).filter(([name]) => whole[name] !== before[name])
  return { ...joined, ...Object.fromEntries(changed.map(([name, key]) => [key, JSON.stringify(whole[name])])) }
}
