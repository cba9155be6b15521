import { stampSessions } from '../goals'
import { othersIn } from '../household'
import { sameData } from '../lib/canonicalJson'
import { isMap } from '../lib/isMap'
import { isLaterStamp, justAfter, stampAfter } from '../lib/mergeStamp'
import { stampSeries } from '../lib/ruleAndDays'
import type { Sharing } from '../sync'
import { isFetched } from '../tasks'
import { hasForm, type StoredTexts } from './backupMembers'
import { deletionKeys, madeByUser, userNameOf } from './madeByUser'
import { parseStored as parse, parseMap } from './parseStored'

// A restored record bears an old stamp, and what was deleted since then is known to this device, its windows and its
// syncs. So that it stays, it counts as changed now, unless the device holds it in the same form. Where nobody shares the
// plans, it is only later than what is known here: a device that joins others then takes nothing newer from them.

type Fields = Record<string, unknown>
type Deletions = Record<string, string>

const mapValues = (map: Fields, change: (value: unknown, name: string) => unknown) =>
  Object.fromEntries(Object.entries(map).map(([name, value]) => [name, change(value, name)]))

export interface Moment {
  now: Date
  /** "shared" where nothing is said. */
  sharing?: Sharing
}

const latest = (stamps: unknown[]): string =>
  stamps.reduce<string>((last, stamp) => (isLaterStamp(stamp, last) ? String(stamp) : last), '')

/** `known`: the latest stamp that this device has of what comes back with its `own`. Empty where neither has one. */
function restoredStamp(own: unknown, known: unknown, { now, sharing = 'shared' }: Moment): string {
  const last = latest([own, known])
  // "off": others may have deleted what is unknown here, and have something newer of the rest.
  if (sharing === 'shared' || (sharing === 'off' && !known)) return stampAfter(now, last)
  return known && !isLaterStamp(own, known) ? justAfter(last) : last
}

/** The same for what has its stamp in a map, and may stand here as it comes back. */
function stampPart(stamps: Fields, name: string, known: unknown, isSame: boolean, moment: Moment): void {
  const at = isSame ? latest([stamps[name], known]) : restoredStamp(stamps[name], known, moment)
  if (at) stamps[name] = at
}

export const idOf = (record: unknown) => String((record as Fields)?.id)

/** `twin`: the copy that stands in the same place now. */
type Restamp = (record: unknown, twin: unknown, id: string) => unknown

const restampList = (list: unknown, own: unknown, restamp: Restamp) => {
  const twins = new Map(Array.isArray(own) ? own.map(record => [idOf(record), record]) : [])
  return (list as unknown[]).map(record => restamp(record, twins.get(idOf(record)), idOf(record)))
}

const restampMap = (map: unknown, own: unknown, restamp: Restamp) =>
  mapValues(map as Fields, (record, name) => restamp(record, isMap(own) ? own[name] : undefined, name))

const walks = {
  list: restampList,
  map: restampMap,
  buckets: (buckets: unknown, own: unknown, restamp: Restamp) =>
    restampMap(buckets, own, (list, ownList) => restampList(list, ownList, restamp)),
  record: (record: unknown, own: unknown, restamp: Restamp) => restamp(record, own, ''),
}

/** The ticks of a series have stamps of their own. */
function withTicks(series: Fields, twin: Fields, moment: Moment): Fields {
  const stamps = { ...(series.completedDatesTimestamps as Deletions) }
  const known = { ...(twin.completedDatesTimestamps as Deletions) }
  const [done, ownDone] = [series, twin].map(({ completedDates }) => new Set(completedDates as string[]))
  for (const date of new Set([...Object.keys(known), ...(done ?? []), ...(ownDone ?? [])]))
    stampPart(stamps, date, known[date], done?.has(date) === ownDone?.has(date), moment)
  return { ...series, completedDatesTimestamps: stamps }
}

/** So have its days and its rule, and those of a frame or of a project's sessions. */
function withDays(series: Fields, twin: Fields, { now, sharing = 'shared' }: Moment): Fields {
  const at = sharing === 'shared' ? now : new Date(0)
  const stamped: Fields = stampSessions(stampSeries(series, twin, at), twin, at)
  const [stamps, own] = [stamped, series].map(copy => copy.exceptionStamps as Deletions | undefined)
  const days = Object.keys({ ...stamps, ...own }).map(date => [date, latest([stamps?.[date], own?.[date]])])
  return {
    ...stamped,
    exceptionStamps: days.length > 0 ? Object.fromEntries(days.filter(([, at]) => at)) : undefined,
    ruleChangedAt: latest([stamped.ruleChangedAt, series.ruleChangedAt]) || undefined,
  }
}

const binKey = 'dar-adarave-recycle-bin'

interface Restoring extends Moment {
  texts: StoredTexts
  /** What the device holds. */
  stored: StoredTexts
}

/** All records of the lists that share their deleted ids: one that comes back may stand in another list now. */
export function copiesById(stored: StoredTexts, deletedIds: string | undefined): Map<string, Fields[]> {
  const keys = Object.keys(madeByUser).filter(key => deletedIds && madeByUser[key]?.deletedIds === deletedIds)
  const records = keys
    .flatMap(key => parse(stored[key]))
    .flatMap(value => (isMap(value) && !value.id ? Object.values(value).flat() : [value]))
  const copies = new Map<string, Fields[]>()
  for (const record of records.filter(isMap)) copies.set(idOf(record), [...(copies.get(idOf(record)) ?? []), record])
  return copies
}

const vaultDeletions = ['dar-adarave-deleted-obsidian-keys', 'dar-adarave-retired-task-ids']
/** Where else it is noted that a record has gone, by the key under which it stood. */
const otherDeletions: Record<string, string[]> = {
  'dar-adarave-tasks': vaultDeletions,
  'dar-adarave-unscheduled': vaultDeletions,
  'dar-adarave-today-routines': ['dar-adarave-removed-today-routine-ids'],
}

/** Answers for an id when this device has heard of its deletion. */
function deletionsIn(stored: StoredTexts, key: string) {
  const keys = [madeByUser[key]?.deletedIds ?? '', ...(otherDeletions[key] ?? [])]
  const maps = keys.map(deletedIds => parseMap(stored[deletedIds]))
  return (id: string) => maps.map(({ [id]: entry }) => (isMap(entry) ? entry.retiredAt : entry))
}

function restampedText(key: string, restoring: Restoring): string {
  const { texts, stored } = restoring
  const text = texts[key] as string
  const { form, stamp, deletedIds } = madeByUser[key] as (typeof madeByUser)[string]
  if (form === 'plain') return text
  const value = parse(text)
  if (!hasForm(value, form === 'list' ? 'list' : 'map')) return text
  const copies = copiesById(stored, deletedIds)
  const deletionsOf = deletionsIn(stored, key)
  const isOthers = othersIn(stored)
  const changedAt = (copy: Fields) => latest([copy[stamp] || copy.createdAt, copy.deletedAt])

  const restamp: Restamp = (entry, twin, id) => {
    // Older versions stored notes as bare texts.
    const record = isMap(entry) ? entry : { text: entry }
    const own = isMap(twin) ? twin : undefined
    if (own && sameData({ ...record, [stamp]: null }, { ...own, [stamp]: null })) return own
    // Only their user knows whether there is a later one.
    if (isOthers?.(record, userNameOf(key, id))) return record
    const others = copies.get(id) ?? []
    const known = latest([...[own ?? {}, ...others].map(changedAt), ...deletionsOf(id)])
    const at = restoredStamp(changedAt(record), known, restoring)
    const restored: Fields = { ...record, ...(at !== changedAt(record) && { [stamp]: at }) }
    // By this, it counts as later than a copy that stands in another list elsewhere.
    if (key === binKey && isLaterStamp(known, record.deletedAt))
      restored.deletedAt = latest([record.deletedAt, own ? own.deletedAt : at])
    if (!own) return restored
    return withDays(record.recurrence ? withTicks(restored, own, restoring) : restored, own, restoring)
  }
  return JSON.stringify(walks[form](value, parse(stored[key]), restamp))
}

/** Counts and marks whose stamps stand under a key of their own, each named by its place. */
const markKeys = [
  ['dar-adarave-habit-logs', 'dar-adarave-habit-log-timestamps'],
  ['dar-adarave-routine-completions', 'dar-adarave-routine-completion-timestamps'],
  ['dar-adarave-task-completed-uids', 'dar-adarave-task-completed-uid-timestamps'],
] as const

function marksOf(text: string | undefined): Fields {
  const marks = parse(text)
  if (Array.isArray(marks)) return Object.fromEntries(marks.map(name => [name, true]))
  return Object.fromEntries(
    Object.entries(parseMap(text)).flatMap(([name, value]) =>
      isMap(value) ? Object.entries(value).map(([id, count]) => [`${name}:${id}`, count]) : [[name, value]],
    ),
  )
}

function markStamps(key: string, stampKey: string, restoring: Restoring): string {
  const { texts, stored } = restoring
  const [marks, own] = [marksOf(texts[key]), marksOf(stored[key])]
  const [stamps, ownStamps] = [parseMap(texts[stampKey]), parseMap(stored[stampKey])]
  // What was marked since the backup comes again from other devices; what was taken back must not.
  const takenBack = Object.keys(ownStamps).filter(name => !(name in own))
  for (const name of new Set([...Object.keys(marks), ...takenBack]))
    stampPart(stamps, name, ownStamps[name], marks[name] === own[name], restoring)
  return JSON.stringify(stamps)
}

const inboxKey = 'dar-adarave-unscheduled'
/** Where the stamp of a setting stands, or that of the inbox's order. */
export const stampKeyOf = (key: string) => (key === inboxKey ? `${key}-order-ts` : `${key}-updated-at`)

/** What other devices take over by a stamp under a key of its own, and what else that stands for. */
export const stampedSettings: Record<string, string[]> = {
  [inboxKey]: [],
  'dar-adarave-habits-enabled': [],
  'dar-adarave-routines-enabled': [],
  'dar-adarave-goals-projects-enabled': [],
  'dar-adarave-sync-url': [],
  'dar-adarave-task-calendar-url': [],
  'dar-adarave-ics-calendars': ['dar-adarave-primary-cal-meta', 'dar-adarave-sync-url'],
  'dar-adarave-obsidian-config': [],
  'dar-adarave-obsidian-completion-dates': [],
}

/** The texts to store on a device that holds data. */
export function withRestoredStamps(restoring: Restoring): StoredTexts {
  const { texts, stored } = restoring
  const restamped = Object.keys(texts).map(key => [key, key in madeByUser ? restampedText(key, restoring) : texts[key]])
  const marks = markKeys
    .filter(([key]) => key in texts)
    .map(([key, stamps]) => [stamps, markStamps(key, stamps, restoring)])
  const restored = Object.fromEntries([...restamped, ...marks])
  const isSame = (key: string) => !(key in texts) || texts[key] === (stored[key] ?? '')
  for (const [key, others] of Object.entries(stampedSettings)) {
    const stampKey = stampKeyOf(key)
    stampPart(restored, stampKey, stored[stampKey], [key, ...others].every(isSame), restoring)
  }
  return restored
}

/** With a deletion of each record that stands here and not in what comes back. Feeds bring theirs by themselves. */
export function deletionsOfRest({ texts, stored, now }: Restoring): StoredTexts {
  const kinds = new Set(Object.values(madeByUser).flatMap(({ deletedIds }) => deletedIds ?? []))
  const maps = [...kinds].map(deletedIds => {
    const staying = copiesById(texts, deletedIds)
    const rest = [...copiesById(stored, deletedIds)].filter(
      ([id, copies]) => !staying.has(id) && !copies.some(isFetched),
    )
    const entries = rest.map(([id, copies]) => {
      const stamps = copies.flatMap(copy => [copy.updatedAt, copy.lastModified, copy.deletedAt])
      return [id, stampAfter(now, latest(stamps))]
    })
    return [deletedIds, JSON.stringify({ ...parseMap(stored[deletedIds]), ...Object.fromEntries(entries) })]
  })
  return Object.fromEntries(maps)
}

/** The deletions that either side knows, without those whose records have come back. */
export function joinedDeletions({ texts, stored }: Omit<Restoring, 'now'>): StoredTexts {
  const joined = deletionKeys.flatMap(deletedIds => {
    const [theirs, own] = [parseMap(texts[deletedIds]), parseMap(stored[deletedIds])]
    const ids = Object.keys({ ...theirs, ...own })
    if (ids.length === 0) return []
    const restored = copiesById(texts, deletedIds)
    const entries = ids
      .filter(id => !restored.has(id))
      .map(id => [id, isLaterStamp(theirs[id], own[id]) ? theirs[id] : (own[id] ?? theirs[id])])
    return [[deletedIds, JSON.stringify(Object.fromEntries(entries))]]
  })
  return Object.fromEntries(joined)
}

/** The Dos of a backup, for a device whose ledger holds others. */
export function withRestoredDoStamps<Do extends { id: string; updatedAt: string }>(
  records: Do[],
  own: readonly Do[],
  moment: Moment,
): Do[] {
  const restamp: Restamp = (record, twin) => {
    const [restored, held] = [record as Do, twin as Do | undefined]
    if (held && sameData({ ...restored, updatedAt: '' }, { ...held, updatedAt: '' })) return held
    return { ...restored, updatedAt: restoredStamp(restored.updatedAt, held?.updatedAt, moment) }
  }
  return restampList(records, own, restamp) as Do[]
}
