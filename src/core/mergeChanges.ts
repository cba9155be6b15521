import { isMap } from '../lib/isMap'
import { jsonText } from './jsonText'

// Joins what two sides have made of one base: `mine` and `theirs`. What only one of them changed counts. `undefined`
// stands for what a side lacks.

export interface MergeRules {
  /** Decides before the base is asked; undefined: the base decides. */
  prefer(mine: unknown, theirs: unknown, base: unknown): 'mine' | 'theirs' | undefined
  /** What becomes of a value that both have changed, when it can't be merged part by part. `name`: what it is called. */
  conflict(mine: unknown, theirs: unknown, base: unknown, name: string): unknown
  /** For what stands under these names, others hold. */
  within?: Record<string, MergeRules>
}

type Fields = Record<string, unknown>

export const same = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b)

function mergeValues(base: unknown, mine: unknown, theirs: unknown, rules: MergeRules, name = ''): unknown {
  const preferred = rules.prefer(mine, theirs, base)
  if (preferred) return preferred === 'mine' ? mine : theirs
  if (same(mine, base)) return theirs
  if (same(theirs, base) || same(mine, theirs)) return mine
  const [before = [], my = [], their = []] = [base, mine, theirs]
  if (Array.isArray(my) && Array.isArray(their)) {
    return mergeLists([Array.isArray(before) ? before : []], [my], [their], rules)[0]
  }
  return isMap(mine) && isMap(theirs)
    ? mergeMaps(isMap(base) ? base : {}, mine, theirs, rules.within?.[name] ?? rules)
    : rules.conflict(mine, theirs, base, name)
}

/** Merges two maps or records part by part. */
export function mergeMaps(base: Fields, mine: Fields, theirs: Fields, rules: MergeRules): Fields {
  const merged: Fields = {}
  for (const key of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
    const value = mergeValues(base[key], mine[key], theirs[key], rules, key)
    if (value !== undefined) merged[key] = value
  }
  return merged
}

interface Place {
  /** Which of the lists holds the record. */
  list: number
  record: unknown
}

/** Plain values stand for themselves. */
const idOf = (entry: unknown) => (isMap(entry) && 'id' in entry ? String(entry.id) : JSON.stringify(entry))

function stampOf(record: unknown): string {
  const { updatedAt, lastModified, createdAt } = isMap(record) ? record : {}
  return String(updatedAt ?? lastModified ?? createdAt ?? '')
}

function placesOf(lists: unknown[][]): Map<string, Place> {
  const places = new Map<string, Place>()
  lists.forEach((records, list) => {
    for (const record of records) {
      const other = places.get(idOf(record))
      if (!other || stampOf(record) > stampOf(other.record)) places.set(idOf(record), { list, record })
    }
  })
  return places
}

/** The ids of the leading order, with those that only the other has behind their neighbours there. */
function weave(leading: string[], other: string[]): string[] {
  const order = [...leading]
  const known = new Set(leading)
  other.forEach((id, index) => {
    if (known.has(id)) return
    const neighbour = other[index - 1]
    order.splice(neighbour === undefined ? 0 : order.indexOf(neighbour) + 1, 0, id)
  })
  return order
}

function isReordered(records: unknown[], base: unknown[]): boolean {
  const [ids, baseIds] = [records.map(idOf), base.map(idOf)]
  const [known, baseKnown] = [new Set(ids), new Set(baseIds)]
  return !same(
    ids.filter(id => baseKnown.has(id)),
    baseIds.filter(id => known.has(id)),
  )
}

/** Merges lists between which records move: an id stands in one of them afterwards. */
export function mergeLists(base: unknown[][], mine: unknown[][], theirs: unknown[][], rules: MergeRules): unknown[][] {
  const [basePlaces, myPlaces, theirPlaces] = [placesOf(base), placesOf(mine), placesOf(theirs)]
  const merged = new Map<string, Place>()
  for (const id of new Set([...myPlaces.keys(), ...theirPlaces.keys()])) {
    const [before, my, their] = [basePlaces.get(id), myPlaces.get(id), theirPlaces.get(id)]
    const record = mergeValues(before?.record, my?.record, their?.record, rules)
    const origin = [my, their].find(place => place?.record === record) ?? (my?.list === before?.list ? their : my)
    if (record !== undefined) merged.set(id, { list: origin?.list ?? 0, record })
  }
  return mine.map((myRecords, list) => {
    const theirRecords = theirs[list] ?? []
    const idsHere = (records: unknown[]) => [...new Set(records.map(idOf))].filter(id => merged.get(id)?.list === list)
    const [myIds, theirIds] = [idsHere(myRecords), idsHere(theirRecords)]
    const order = isReordered(myRecords, base[list] ?? []) ? weave(myIds, theirIds) : weave(theirIds, myIds)
    return order.map(id => merged.get(id)?.record)
  })
}

/** Two windows that write at the same moment overwrite each other: what one has just stored is missing, not deleted. */
const crossingMs = 10_000
/** For so long, a window may not see what another one has stored. */
const unseenMs = 200

/** Between windows the later change of a record counts. An edit beats a removal, unless the record was deleted later. */
function betweenWindows(deletedIds: Record<string, string>, now: Date, replacedAt: () => Date): MergeRules {
  const mayHaveCrossed = (stamp: string) =>
    Date.parse(stamp) > now.getTime() - crossingMs && Date.parse(stamp) > replacedAt().getTime() - unseenMs
  return {
    prefer(mine, theirs, base) {
      const [myStamp, theirStamp] = [stampOf(mine), stampOf(theirs)]
      if (mine !== undefined && theirs !== undefined) {
        if (myStamp === theirStamp) return undefined
        if (myStamp < theirStamp) return 'theirs'
        // An older copy in place of one that has long been stored was brought back on purpose.
        return mayHaveCrossed(myStamp) || !same(mine, base) ? 'mine' : undefined
      }
      const [holder, other] = mine === undefined ? (['theirs', 'mine'] as const) : (['mine', 'theirs'] as const)
      const stamp = myStamp || theirStamp
      if ((deletedIds[idOf(mine ?? theirs)] ?? '') > stamp) return other
      return mayHaveCrossed(stamp) ? holder : undefined
    },
    conflict: (mine, theirs) => mine ?? theirs,
  }
}

type Text = string | null

const emptyLike = (text: Text) => (text?.startsWith('[') ? [] : text?.startsWith('{') ? {} : null)

/** Of texts without parts that could be merged: where both have changed one, mine stays. */
export const mergeWholes = ([base, mine, theirs]: [Text[], Text[], Text[]]): Text[] =>
  mine.map((text, index) => (text === base[index] ? (theirs[index] ?? null) : text))

/**
 * Merges the stored texts of one key, or of lists that are written together. `replacedAt`: when somebody last put another
 * planner in the place of all that was stored. What is older than that was replaced on purpose.
 */
export function mergeTexts(
  [base, mine, theirs]: [Text[], Text[], Text[]],
  deletedIds: Record<string, string>,
  now: Date,
  replacedAt: () => Date,
): Text[] {
  if (mine.some(text => emptyLike(text) === null)) return mergeWholes([base, mine, theirs])
  // Equal texts give the same objects, which then need no comparing.
  const parsed = new Map<Text, unknown>()
  const parse = (text: Text, index: number) => {
    if (text === null) return emptyLike(mine[index] ?? null)
    if (!parsed.has(text)) parsed.set(text, JSON.parse(text))
    return parsed.get(text)
  }
  const [before, my, their] = [base.map(parse), mine.map(parse), theirs.map(parse)]
  const rules = betweenWindows(deletedIds, now, replacedAt)
  const merged = my.every(Array.isArray)
    ? mergeLists(before as unknown[][], my, their as unknown[][], rules)
    : my.map((value, index) => mergeValues(before[index], value, their[index], rules))
  return merged.map(jsonText)
}
