import { type MergeRules, mergeMaps } from '../core'
import { isMap } from '../lib/isMap'
import { isLaterStamp, justAfter, recordStamp } from '../lib/mergeStamp'
import { commonLines, mergeText } from '../lib/mergeText'
import { listsOf, typedKeys, withAllTypedWords, withSeriesMadeOfTasks } from '../sync'
import type { SyncedKey, SyncedPayload } from './syncedKeys'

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
  return later.deletedAt && isWrittenSince ? { ...earlier, updatedAt: justAfter(recordStamp(later)) } : later
}

/** Tasks move between these lists. */
export const taskLists: readonly SyncedKey[] = [
  'dar-adarave-tasks',
  'dar-adarave-unscheduled',
  'dar-adarave-recycle-bin',
  'dar-adarave-recurring-tasks',
]

const seriesKey = typedKeys.recurringTasks

/** The ids of tasks that go on as series. */
export function idsInSeries(...payloads: SyncedPayload[]): ReadonlySet<string> {
  const known = payloads.flatMap(payload => (payload[seriesKey]?.includes('"madeOf"') ? payload[seriesKey] : []))
  const series: Entries[] = known.flatMap(text => JSON.parse(text))
  return new Set(series.flatMap(({ madeOf }) => (isMap(madeOf) ? String(madeOf.id) : [])))
}

/** What people type into, and which tasks are gone, by the names that all syncs use. */
const homes = { ...typedKeys, deletedTaskIds: 'dar-adarave-deleted-task-ids' } as const

type Homes = Record<string, unknown>

const homesIn = (payload: SyncedPayload): Homes =>
  Object.fromEntries(
    Object.entries(homes).flatMap(([name, key]) => (payload[key] ? [[name, JSON.parse(payload[key])]] : [])),
  )

function withChangedHomes(payload: SyncedPayload, change: (data: Homes) => Homes): SyncedPayload {
  const before = homesIn(payload)
  const whole = change(before)
  const changed = Object.entries(homes).filter(([name]) => whole[name] !== before[name])
  return { ...payload, ...Object.fromEntries(changed.map(([name, key]) => [key, JSON.stringify(whole[name])])) }
}

/** The merged payload with what was typed into either copy of a record. `agreed`: as both sides last had it, if anybody knows. */
export function withWrittenWords(
  merged: SyncedPayload,
  own: SyncedPayload,
  theirs: SyncedPayload,
  agreed: SyncedPayload | null | undefined,
): SyncedPayload {
  const known = homesIn(agreed ?? {})
  const sides = { own: homesIn(own), theirs: homesIn(theirs) }
  return withChangedHomes(merged, data =>
    withAllTypedWords(data, {
      ...sides,
      agreedOf(home, id) {
        const records = listsOf(home).flatMap(list => (known[list] ?? []) as Entries[])
        const agreed = records.find(record => String(record.id) === id)
        // Of two titles or ticks, the user chooses.
        return agreed ? { ...agreed, title: undefined, completed: undefined } : null
      },
    }),
  )
}

/** A task that one side has made a series goes, and the series has what the other side has typed into the task. */
export function withWordsInSeries(joined: SyncedPayload, own: SyncedPayload, theirs: SyncedPayload): SyncedPayload {
  const isSame = taskLists.every(key => own[key] === theirs[key])
  if (isSame || !joined[seriesKey]?.includes('"madeOf"')) return joined
  const sides = { own: homesIn(own), theirs: homesIn(theirs), agreedOf: () => null }
  return withChangedHomes(joined, data => withSeriesMadeOfTasks(data, sides))
}
