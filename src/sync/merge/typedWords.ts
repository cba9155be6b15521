import { canonicalJson } from '../../lib/canonicalJson'
import { hasHeard, withLaterEvents, withMomentOf } from '../../lib/eventFields'
import { isAsMade, isLaterStamp, recordStamp, stampAfter, toInstant } from '../../lib/mergeStamp'
import { commonLines, mergeText } from '../../lib/mergeText'
import { type RecurringTask, type Task, wasRenamed } from '../../tasks'
import { followRetiredChain, type RetiredTaskMap } from '../retiredIds'
import { type Agreed, titleAndTick, type Words } from './bases'
import type { SyncData } from './syncData'
import { taskPlaces } from './taskLists'
import type { TombstoneMap } from './tombstones'

// Of a record that two devices have changed, the later copy counts. But no device can bring back what somebody has typed into
// the other: notes and new subtasks of all copies are joined, whichever lists they stand in. A title or a tick that only one
// side has changed, also of a subtask, stays as well, where it is sure what both agreed on. A merge that guesses would tick again
// what somebody has opened since.

const typedTexts = ['notes', 'description'] as const

const textIn = (record: Words, field: (typeof typedTexts)[number]) => record[field] ?? ''

type Subtasks = NonNullable<Words['subtasks']>

const none: Subtasks = []

const sameSubtasks = (one = none, other = none) =>
  one.length === other.length &&
  one.every(({ id, title, completed }, index) => {
    const twin = other[index]
    return id === twin?.id && title === twin.title && Boolean(completed) === Boolean(twin.completed)
  })

/** Asked of all years: most records have no words, and no list is made of those that have. */
const sameWords = (one: Words, other: Words) =>
  textIn(one, 'notes') === textIn(other, 'notes') &&
  textIn(one, 'description') === textIn(other, 'description') &&
  sameSubtasks(one.subtasks, other.subtasks)

const instantOf = (record: object) => toInstant(recordStamp(record)) || 0

/** `base`: null when both have never met. */
function joinedText(base: string | null, later: string, earlier: string): string {
  const before = base ?? commonLines(later, earlier)
  // What has been joined once, and comes again, adds nothing.
  const isKnown = mergeText(before, earlier, later, true) === later
  return isKnown ? later : mergeText(before, later, earlier, true)
}

/**
 * What only one side has changed stays, by subtask. A deleted one stays deleted, unless the other side has given it a new title.
 * Where nobody is sure of a title or a tick, that of the later copy counts, and so does its deletion.
 */
function joinedSubtasks(base: Subtasks, later: Subtasks, earlier: Subtasks): Subtasks {
  const byId = (list: Subtasks) => new Map(list.map(subtask => [subtask.id, subtask]))
  const [before, present, others] = [byId(base), byId(later), byId(earlier)]
  const kept = later.flatMap(subtask => {
    const { id, title, completed } = subtask
    const [known, other] = [before.get(id), others.get(id)]
    if (!other) return title === known?.title ? [] : subtask
    return {
      ...subtask,
      title: title === known?.title ? other.title : title,
      completed: completed === known?.completed ? other.completed : completed,
    }
  })
  const added = earlier.filter(({ id, title }) => {
    const known = before.get(id)
    return !present.has(id) && (!known || (known.title ?? title) !== title)
  })
  return [...kept, ...added]
}

/** What a change of each takes along. Whoever renames a task in the planner may know an older text of its line. */
const alongWith = {
  title: (copy: object) => ['title', 'name', ...(wasRenamed(copy as Task) ? [] : ['obsidianRawTitle'])],
  completed: () => ['completed', 'completedAt', 'transitionId', 'archived'],
}

/** The copy that counts, with a title and a tick that only others have changed since both last agreed; else the copy itself. */
function withTitleAndTick<Copy extends object>(kept: Copy, others: readonly object[], agreed: Agreed): Copy {
  // An import gives a task no new stamp: nobody can tell it from an edit.
  if ([kept, ...others].some(copy => Reflect.get(copy, 'todoist'))) return kept
  const known = others
    .filter(other => instantOf(other) >= instantOf(agreed))
    // Of copies that were changed at once, and differ in nothing else, each device keeps its own.
    .filter(other => instantOf(other) !== instantOf(kept) || !sameWords(other, kept))
    .sort((one, other) => instantOf(other) - instantOf(one))
    // What an event has set since counts for them as well.
    .map(other => withLaterEvents(other, kept))
  let whole = kept
  for (const field of ['title', 'completed'] as const) {
    const isChanged = (copy: object) => (titleAndTick(copy)[field] ?? agreed[field]) !== agreed[field]
    if (agreed[field] === undefined || isChanged(kept)) continue
    const latest = known.find(other => isChanged(other) && !hasHeard(kept, other, field))
    if (!latest) continue
    const names = alongWith[field](latest).filter(name => name in latest || name in kept)
    const changes = Object.fromEntries(names.map(name => [name, Reflect.get(latest, name)]))
    whole = withMomentOf({ ...whole, ...changes }, latest, field)
  }
  return whole
}

/**
 * The copy that counts, with what was typed into the others. It is the same whichever side joins. `agreed`: the record, or
 * only its words, as both sides last had it; null when nobody knows.
 */
export function withTypedWords<Copy extends object>(
  kept: Copy,
  others: readonly object[],
  agreed: Agreed | null,
  stampField = 'lastModified',
): Copy {
  const changed = others.filter(other => !isAsMade(other))
  const rivals = changed.filter(other => !sameWords(other, kept))
  const titled = agreed ? withTitleAndTick(kept, changed, agreed) : kept
  if (rivals.length === 0 && titled === kept) return kept
  const instant = instantOf(kept)
  // A later one that doesn't count, as in the recycle bin, comes behind it.
  const rankOf = (copy: object) => (instantOf(copy) > instant ? instant - 0.5 : instantOf(copy))
  const textOf = ({ notes, description, subtasks }: Words) => canonicalJson([notes, description, subtasks])
  // Of copies that were changed at once, each device may keep its own.
  const [latest = kept, ...earlier]: Words[] = [kept, ...rivals].sort(
    (one, other) => rankOf(other) - rankOf(one) || (textOf(one) < textOf(other) ? 1 : -1),
  )
  const hasTwin = rivals.some(rival => instantOf(rival) === instant)
  // An older one was written by a device that had not seen the agreed one.
  const baseOf = (other: Words) => (agreed && instantOf(other) >= instantOf(agreed) ? agreed : null)
  const texts = typedTexts.flatMap(field => {
    const whole = earlier.reduce(
      (text, other) => {
        const base = baseOf(other)
        return joinedText(base && textIn(base, field), text, textIn(other, field))
      },
      textIn(latest, field),
    )
    return whole === textIn(kept, field) ? [] : [[field, whole]]
  })
  const subtasks = earlier.reduce<Subtasks>(
    (joined, other) => joinedSubtasks(baseOf(other)?.subtasks ?? [], joined, other.subtasks ?? []),
    latest.subtasks ?? [],
  )
  const { subtasks: own = none }: Words = kept
  const whole = { ...titled, ...Object.fromEntries(texts), ...(subtasks.length + own.length > 0 && { subtasks }) }
  if (sameWords(whole, kept) && !hasTwin && titled === kept) return kept
  const last = Math.max(instant, ...(titled === kept ? rivals : changed).map(instantOf))
  return { ...whole, [stampField]: stampAfter(new Date(1), new Date(last).toISOString()) }
}

/** The lists among which a record moves, by the first of them, with the field that says when it was last changed. */
const homes = {
  tasks: { lists: taskPlaces, stampField: 'lastModified' },
  recurringTasks: { lists: ['recurringTasks'], stampField: 'lastModified' },
  goals: { lists: ['goals'], stampField: 'updatedAt' },
  projects: { lists: ['projects'], stampField: 'updatedAt' },
  areas: { lists: ['areas'], stampField: 'updatedAt' },
} as const
export type Home = keyof typeof homes
export const listsOf = (home: Home): readonly string[] => homes[home].lists
/** Undefined for a list whose records have no such words. */
export const homeOf = (list: string) => (Object.keys(homes) as Home[]).find(home => listsOf(home).includes(list))

interface Item extends Agreed {
  id: string | number
  name?: string
  importSource?: string
}
type Copies = Map<Item['id'], Item[]>

const listOf = <T = Item>(data: SyncData, list: string): readonly T[] => (Array.isArray(data[list]) ? data[list] : [])

function copiesIn(data: SyncData, home: Home, ids: ReadonlySet<Item['id']>): Copies {
  const copies: Copies = new Map()
  for (const list of listsOf(home)) {
    for (const record of listOf(data, list))
      if (ids.has(record.id)) copies.set(record.id, [...(copies.get(record.id) ?? []), record])
  }
  return copies
}

const saysTheSame = (one: Item, other: Item) =>
  one === other ||
  (one.title === other.title &&
    one.name === other.name &&
    Boolean(one.completed) === Boolean(other.completed) &&
    sameWords(one, other))

/** The ids of records whose copies say one thing here and another there. */
function differingIds(home: Home, own: SyncData, theirs: SyncData): Set<Item['id']> {
  const ids = new Set<Item['id']>()
  for (const list of listsOf(home)) {
    const [present, news] = [listOf(own, list), listOf(theirs, list)]
    // Nearly all years.
    let start = 0
    for (; start < news.length; start++) {
      const [one, other] = [present[start], news[start]]
      if (!one || !other || one.id !== other.id || !saysTheSame(one, other)) break
    }
    const others = new Map(news.slice(start).map(record => [record.id, record]))
    if (others.size === 0) continue
    // Two devices may have written the same task into two lists of the other side.
    for (const side of [own, theirs]) {
      for (const place of listsOf(home)) {
        for (const record of listOf(side, place)) {
          const other = others.get(record.id)
          if (other && !saysTheSame(other, record)) ids.add(record.id)
        }
      }
    }
  }
  return ids
}

export interface BothSides {
  /** The planner before the merge. */
  own: SyncData
  /** What it was merged with: all that the other side has, or only records that are news. */
  theirs: SyncData
  /** The record, or its words, as both sides last had them; null when nobody knows. */
  agreedOf(home: Home, id: string, own: readonly object[], theirs: readonly object[]): Agreed | null
}

/** Merged lists, in which each task stands in one place, with the typed words of all copies. */
export function withAllTypedWords(merged: SyncData, { own, theirs, agreedOf }: BothSides): SyncData {
  const changes: SyncData = {}
  for (const home of Object.keys(homes) as Home[]) {
    const ids = differingIds(home, own, theirs)
    if (ids.size === 0) continue
    const [mine, others] = [copiesIn(own, home, ids), copiesIn(theirs, home, ids)]
    for (const list of listsOf(home)) {
      const records = listOf(merged, list)
      if (!records.some(({ id }) => ids.has(id))) continue
      const whole = records.map(record => {
        if (!ids.has(record.id)) return record
        const [here = [], there = []] = [mine.get(record.id), others.get(record.id)]
        const agreed = agreedOf(home, String(record.id), here, there)
        return withTypedWords(record, [...here, ...there], agreed, homes[home].stampField)
      })
      if (whole.some((record, index) => record !== records[index])) changes[list] = whole
    }
  }
  const joined = Object.keys(changes).length > 0 ? { ...merged, ...changes } : merged
  return withSeriesMadeOfTasks(withWordsOfUndone(joined, { own, theirs, agreedOf }), { own, theirs, agreedOf })
}

/**
 * Where an undo has made a series its task again, the task has what others have typed into the series meanwhile. So has the
 * next series that was made of it.
 */
function withWordsOfUndone(merged: SyncData, { own, theirs, agreedOf }: BothSides): SyncData {
  const present = new Set(listOf(merged, 'recurringTasks').map(({ id }) => id))
  const goneIn = (side: SyncData) =>
    listOf<RecurringTask>(side, 'recurringTasks').filter(({ id, madeOf }) => madeOf && !present.has(id))
  const deletedIds = merged.deletedTaskIds as TombstoneMap | undefined
  const copies = [own, theirs].flatMap(side =>
    goneIn(side).map(series => {
      const [copy, deletion] = [[series], [{ lastModified: deletedIds?.[series.id] }]]
      const [here, there] = side === own ? [copy, deletion] : [deletion, copy]
      const { notes, subtasks }: Words =
        agreedOf('recurringTasks', String(series.id), here, there) ?? series.madeOf ?? {}
      const agreed = { notes, subtasks }
      return { id: series.madeOf?.id, agreed, typed: beyond(series, agreed) }
    }),
  )
  if (copies.length === 0) return merged
  const withTyped = (record: Item & Pick<RecurringTask, 'madeOf'>) => {
    const task = record.madeOf?.id ?? String(record.id)
    return copies.reduce(
      (whole, { id, agreed, typed }) => (id === task ? withTypedWords(whole, [typed], agreed) : whole),
      record,
    )
  }
  const lists = [...taskPlaces, 'recurringTasks'].flatMap(place => {
    const records = listOf(merged, place)
    const whole = records.map(withTyped)
    return whole.some((record, index) => record !== records[index]) ? [[place, whole]] : []
  })
  return lists.length > 0 ? { ...merged, ...Object.fromEntries(lists) } : merged
}

/**
 * Where a task was made a series on one device, the other may still write into the task: the series takes what its copies have
 * beyond the words that it began with, and a new title unless it has one itself, and the task goes.
 */
export function withSeriesMadeOfTasks(merged: SyncData, { own, theirs, agreedOf }: BothSides): SyncData {
  const retired = (merged.retiredTaskIds ?? {}) as RetiredTaskMap
  /** The vault may have given the task another id since. */
  const idsOf = ({ madeOf }: RecurringTask) =>
    madeOf ? [madeOf.id, followRetiredChain(retired, madeOf.id) ?? []].flat() : []
  const made = listOf<RecurringTask>(merged, 'recurringTasks').flatMap(idsOf)
  if (made.length === 0) return merged
  const ids = new Set([...made, ...made.map(Number)])
  const [mine, others] = [copiesIn(own, 'tasks', ids), copiesIn(theirs, 'tasks', ids)]
  const living = copiesIn(merged, 'tasks', ids)
  const copiesOf = (side: Copies, id: string) => side.get(id) ?? side.get(Number(id)) ?? []
  const copies = new Map<string, Item[]>()
  for (const side of [mine, others, living])
    for (const [id, some] of side) copies.set(String(id), [...(copies.get(String(id)) ?? []), ...some])
  if (copies.size === 0) return merged

  const recurringTasks = listOf<RecurringTask>(merged, 'recurringTasks').map(series => {
    const { madeOf } = series
    const names = idsOf(series)
    const singles = names.flatMap(id => copies.get(id) ?? [])
    if (!madeOf || singles.length === 0) return series
    // After a restore, the task may bring back words that have gone from the series.
    const isNews = singles.some(single => isLaterStamp(recordStamp(single), series.lastModified))
    const words = singles.map(single =>
      isNews ? { notes: single.notes, subtasks: single.subtasks } : beyond(single, madeOf),
    )
    const { id } = madeOf
    // Not as it was when it was made a series: a device that was long out of reach knows an older title.
    const agreed = { ...agreedOf('tasks', id, copiesOf(mine, id), copiesOf(others, id)), completed: undefined }
    const { title } = withTitleAndTick(series, copies.get(id) ?? [], agreed)
    const whole = withTypedWords(series, words, isNews ? null : madeOf)
    const [single] = names.flatMap(id => copiesOf(living, id))
    // An undo may have arrived by half: the series is not to go as well.
    const isOlder = single && !isLaterStamp(whole.lastModified, recordStamp(single))
    const lasting = isOlder ? { ...whole, lastModified: stampAfter(new Date(1), recordStamp(single)) } : whole
    // A device that knows of no new title comes to the same without it: of copies with one instant, each would keep its own.
    return title === series.title
      ? lasting
      : { ...lasting, title, lastModified: stampAfter(new Date(1), lasting.lastModified) }
  })
  const deletedTaskIds = { ...(merged.deletedTaskIds as TombstoneMap | undefined) }
  for (const [id, some] of copies) {
    const [last] = some.map(recordStamp).sort((one, other) => toInstant(other) - toInstant(one))
    // Else a device that knows nothing of this would bring it back for ever.
    if (!(toInstant(deletedTaskIds[id]) > toInstant(last))) deletedTaskIds[id] = stampAfter(new Date(1), last)
  }
  const knownKeys = merged.deletedObsidianKeys as TombstoneMap | undefined
  // So would its line in the vault, once the series has gone.
  const lines = [...copies].flatMap(([id, some]) =>
    some.some(({ importSource }) => importSource === 'obsidian') && !knownKeys?.[id] ? [[id, deletedTaskIds[id]]] : [],
  )
  const keys = lines.length > 0 && { deletedObsidianKeys: { ...knownKeys, ...Object.fromEntries(lines) } }
  const rest = taskPlaces.flatMap(place => {
    const list = listOf(merged, place)
    return list.some(({ id }) => living.has(id)) ? [[place, list.filter(({ id }) => !living.has(id))]] : []
  })
  return { ...merged, ...Object.fromEntries(rest), recurringTasks, deletedTaskIds, ...keys }
}

/** The words with what a copy has beyond them. Whatever it lacks takes nothing away. */
function beyond({ notes, subtasks = [] }: Words, words: Words): Words {
  const [text, before] = [notes ?? '', textIn(words, 'notes')]
  return {
    notes: mergeText(commonLines(before, text), before, text, true),
    subtasks: joinedSubtasks([], words.subtasks ?? [], subtasks),
  }
}
