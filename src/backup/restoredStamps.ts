import { stampSessions } from '../goals'
import { othersIn } from '../household'
import { sameData } from '../lib/canonicalJson'
import { isMap } from '../lib/isMap'
import { isLaterStamp, stampAfter } from '../lib/mergeStamp'
import { stampSeries } from '../lib/ruleAndDays'
import { isFetched } from '../tasks'
import { hasForm, type StoredTexts } from './backupMembers'
import { deletionKeys, madeByUser, userNameOf } from './madeByUser'
import { parseStored as parse, parseMap } from './parseStored'

// A restored record bears an old stamp, and what was deleted since then is known to this device, its windows and its
// syncs. So that it stays, it counts as changed now, unless the device holds it in the same form.

type Fields = Record<string, unknown>
type Deletions = Record<string, string>

const mapValues = (map: Fields, change: (value: unknown, name: string) => unknown) =>
  Object.fromEntries(Object.entries(map).map(([name, value]) => [name, change(value, name)]))

const latest = (stamps: unknown[]): string =>
  stamps.reduce<string>((last, stamp) => (isLaterStamp(stamp, last) ? String(stamp) : last), '')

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
function withTicks(series: Fields, twin: Fields, now: Date): Fields {
  const stamps = { ...(series.completedDatesTimestamps as Deletions) }
  const [done, ownDone] = [series, twin].map(({ completedDates }) => new Set(completedDates as string[]))
  for (const date of new Set([...(done ?? []), ...(ownDone ?? [])])) {
    if (done?.has(date) === ownDone?.has(date)) continue
    stamps[date] = stampAfter(now, latest([stamps[date], (twin.completedDatesTimestamps as Deletions)?.[date]]))
  }
  return { ...series, completedDatesTimestamps: stamps }
}

const binKey = 'dar-adarave-recycle-bin'

interface Restoring {
  texts: StoredTexts
  /** What the device holds. */
  stored: StoredTexts
  now: Date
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

function restampedText(key: string, { texts, stored, now }: Restoring): string {
  const text = texts[key] as string
  const { form, stamp, deletedIds } = madeByUser[key] as (typeof madeByUser)[string]
  if (form === 'plain') return text
  const value = parse(text)
  if (!hasForm(value, form === 'list' ? 'list' : 'map')) return text
  const copies = copiesById(stored, deletedIds)
  const deletions = parseMap(stored[deletedIds ?? ''])
  const isOthers = othersIn(stored)

  const restamp: Restamp = (entry, twin, id) => {
    // Older versions stored notes as bare texts.
    const record = isMap(entry) ? entry : { text: entry }
    const own = isMap(twin) ? twin : undefined
    if (own && sameData({ ...record, [stamp]: null }, { ...own, [stamp]: null })) return own
    // Only their user knows whether there is a later one.
    if (isOthers?.(record, userNameOf(key, id))) return record
    const others = copies.get(id) ?? []
    const earlier = [record, own, ...others].flatMap(copy => [copy?.[stamp], copy?.deletedAt])
    const changedAt = stampAfter(now, latest([...earlier, deletions[id]]))
    const restored: Fields = { ...record, [stamp]: changedAt }
    if (key === binKey && others.length > 0 && !own) restored.deletedAt = changedAt
    if (!own) return restored
    const ticked = record.recurrence ? withTicks(restored, own, now) : restored
    return stampSessions(stampSeries(ticked, own, now), own, now)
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

function markStamps(key: string, stampKey: string, { texts, stored, now }: Restoring): string {
  const [marks, own] = [marksOf(texts[key]), marksOf(stored[key])]
  const [stamps, ownStamps] = [parseMap(texts[stampKey]), parseMap(stored[stampKey])]
  for (const name of Object.keys(marks)) {
    const last = latest([stamps[name], ownStamps[name]])
    if (marks[name] !== own[name]) stamps[name] = stampAfter(now, last)
    else if (last) stamps[name] = last
  }
  return JSON.stringify(stamps)
}

/** Settings that other devices take over, each with a stamp under a key of its own, and what else that stands for. */
const stampedSettings: Record<string, string[]> = {
  'dar-adarave-habits-enabled': [],
  'dar-adarave-routines-enabled': [],
  'dar-adarave-goals-projects-enabled': [],
  'dar-adarave-sync-url': [],
  'dar-adarave-task-calendar-url': [],
  'dar-adarave-ics-calendars': ['dar-adarave-primary-cal-meta', 'dar-adarave-sync-url'],
  'dar-adarave-obsidian-config': [],
  'dar-adarave-obsidian-completion-dates': [],
}

function settingStamps({ texts, stored, now }: Restoring): StoredTexts {
  const isChanged = (key: string) => key in texts && texts[key] !== (stored[key] ?? '')
  const stamps = Object.entries(stampedSettings).flatMap(([key, others]) => {
    const stampKey = `${key}-updated-at`
    const last = latest([texts[stampKey], stored[stampKey]])
    if ([key, ...others].some(isChanged)) return [[stampKey, stampAfter(now, last)]]
    return last ? [[stampKey, last]] : []
  })
  return Object.fromEntries(stamps)
}

/** The texts to store on a device that holds data. */
export function withRestoredStamps(restoring: Restoring): StoredTexts {
  const { texts, stored, now } = restoring
  const restamped = Object.keys(texts).map(key => [key, key in madeByUser ? restampedText(key, restoring) : texts[key]])
  const marks = markKeys
    .filter(([key]) => key in texts)
    .map(([key, stamps]) => [stamps, markStamps(key, stamps, restoring)])
  const inbox = 'dar-adarave-unscheduled'
  const isReordered = inbox in texts && texts[inbox] !== stored[inbox]
  return {
    ...Object.fromEntries([...restamped, ...marks]),
    ...settingStamps(restoring),
    ...(isReordered && { 'dar-adarave-unscheduled-order-ts': now.toISOString() }),
  }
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
  now: Date,
): Do[] {
  const restamp: Restamp = (record, twin) => {
    const [restored, held] = [record as Do, twin as Do | undefined]
    if (held && sameData({ ...restored, updatedAt: '' }, { ...held, updatedAt: '' })) return held
    return { ...restored, updatedAt: stampAfter(now, latest([restored.updatedAt, held?.updatedAt])) }
  }
  return restampList(records, own, restamp) as Do[]
}
