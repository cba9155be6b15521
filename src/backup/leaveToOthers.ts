import { othersIn } from '../household'
import { isMap } from '../lib/isMap'
import type { StoredTexts } from './backupMembers'
import { keyedByUser, madeByUser, userNameOf } from './madeByUser'
import { parseMap, parseStored } from './parseStored'
import { copiesById, idOf } from './restoredStamps'

// Where several users share the planner, a backup comes back over what its user sees. What others have stays as it stands,
// wherever that is by now.

type Fields = Record<string, unknown>
type IsOthers = (record: unknown, name?: string) => boolean

const logsKey = 'dar-adarave-habit-logs'

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** A list of a backup, with what others have in the present one in its place. */
function joinedList(list: unknown[], own: unknown[], ids: ReadonlySet<string>): unknown[] {
  const left = new Map(own.map(record => [idOf(record), record] as const).filter(([id]) => ids.has(id)))
  const joined = list.flatMap(record => {
    const id = idOf(record)
    if (!ids.has(id)) return [record]
    const present = left.get(id)
    left.delete(id)
    return present === undefined ? [] : [present]
  })
  return [...joined, ...left.values()]
}

function joinedBuckets(value: unknown, own: unknown, ids: ReadonlySet<string>): Fields {
  const [buckets, ownBuckets] = [value, own].map(map => (isMap(map) ? map : {})) as [Fields, Fields]
  const names = Object.keys({ ...buckets, ...ownBuckets })
  return Object.fromEntries(names.map(name => [name, joinedList(listOf(buckets[name]), listOf(ownBuckets[name]), ids)]))
}

function joinedMap(text: string, ownText: string | undefined, isOthers: IsOthers): string {
  const theirs = Object.entries(parseMap(ownText)).filter(([name, entry]) => isOthers(entry, name))
  return JSON.stringify({ ...parseMap(text), ...Object.fromEntries(theirs) })
}

/** By day and habit. */
function joinedCounts(text: string, ownText: string | undefined, ids: ReadonlySet<string>): string {
  const [logs, own] = [parseMap(text), parseMap(ownText)]
  const pick = (day: unknown, areTheirs: boolean) =>
    Object.entries((day ?? {}) as Fields).filter(([habit]) => ids.has(habit) === areTheirs)
  const days = Object.keys({ ...own, ...logs }).flatMap(date => {
    const counts = [...pick(logs[date], false), ...pick(own[date], true)]
    return date in logs || counts.length > 0 ? [[date, Object.fromEntries(counts)]] : []
  })
  return JSON.stringify(Object.fromEntries(days))
}

/** The Dos of a backup, with those of others as they are. */
export function dosLeftToOthers<Do extends { id: string }>(
  records: Do[],
  own: readonly Do[],
  texts: StoredTexts,
): Do[] {
  const isOthers = othersIn(texts)
  if (!isOthers) return records
  const present = new Set(own.map(idOf))
  const theirs = [...own, ...records.filter(record => present.has(idOf(record)))].filter(record => isOthers(record))
  return joinedList(records, [...own], new Set(theirs.map(idOf))) as Do[]
}

/** The ids of the records that stay as they are, in whichever of the lists that share their deleted ids. */
function idsOfOthers(texts: StoredTexts, stored: StoredTexts, deletedIds: string, isOthers: IsOthers): Set<string> {
  const [present, restored] = [copiesById(stored, deletedIds), copiesById(texts, deletedIds)]
  const deletions = parseMap(stored[deletedIds])
  const areTheirs = ([, copies]: [string, unknown[]]) => copies.some(copy => isOthers(copy))
  // One that this device has lost comes back.
  const known = [...restored].filter(([id]) => present.has(id) || id in deletions)
  return new Set([...present, ...known].filter(areTheirs).map(([id]) => id))
}

export function leaveToOthers(texts: StoredTexts, stored: StoredTexts): StoredTexts {
  const isOthers = othersIn(stored)
  if (!isOthers) return texts
  const kinds = new Set(Object.values(madeByUser).flatMap(({ deletedIds }) => deletedIds ?? []))
  const theirs = new Map([...kinds].map(deletedIds => [deletedIds, idsOfOthers(texts, stored, deletedIds, isOthers)]))
  const joined = Object.entries(texts).map(([key, text]) => {
    const { form, deletedIds } = madeByUser[key] ?? {}
    if (keyedByUser.includes(key)) {
      const isTheirs: IsOthers = (entry, id = '') => isOthers(entry, userNameOf(key, id))
      return [key, joinedMap(text, stored[key], isTheirs)]
    }
    if (key === logsKey)
      return [key, joinedCounts(text, stored[key], theirs.get('dar-adarave-deleted-habit-ids') ?? new Set())]
    const ids = theirs.get(deletedIds ?? '')
    if (!ids?.size) return [key, text]
    const [value, own] = [parseStored(text), parseStored(stored[key])]
    const joinedLists =
      form === 'buckets' ? joinedBuckets(value, own, ids) : joinedList(listOf(value), listOf(own), ids)
    return [key, JSON.stringify(joinedLists)]
  })
  return Object.fromEntries(joined)
}
