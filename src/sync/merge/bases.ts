import { sameData } from '../../lib/canonicalJson'
import { commonLines } from '../../lib/mergeText'
import { sharedEnds } from '../../lib/sharedEnds'
import { dailyNoteText } from '../../tasks'
import type { NoteBases } from './notes'
import { notesOf, type SyncData } from './syncData'

// What tells the words typed here from those of other devices: the notes and records that were changed here, as the shared copy
// held them. Each file has its own.

/** What people type into a record. */
export interface Words {
  notes?: string
  description?: string
  subtasks?: { id: string; title?: string; completed?: boolean }[]
}

/** As two copies of a record last had them in common. What nobody is sure of is missing. */
export interface Agreed extends Words {
  /** Or its name. */
  title?: string
  completed?: boolean
}

/** What the shared copy held when both last met, or may hold since then, of all that was changed here. */
export interface Bases {
  noteBases: NoteBases
  /** By the id of a record, in whatever list it stands. A new one began with none. */
  wordBases: Record<string, Agreed[]>
}

export const noBases: Bases = { noteBases: {}, wordBases: {} }

/** Whether a copy of a record has all these words. */
export function holdsWords(copy: Words, words: Words): boolean {
  const isIn = (text = '', whole = '') => !text || commonLines(text, whole) === text
  const ids = new Set(copy.subtasks?.map(({ id }) => id))
  return (
    isIn(words.notes, copy.notes) &&
    isIn(words.description, copy.description) &&
    !words.subtasks?.some(({ id }) => !ids.has(id))
  )
}

type TypedRecord = Agreed & { id: string | number; name?: string }

/** Where a planner stores what people type into. */
export const typedKeys = {
  dailyNotes: 'dar-adarave-daily-notes',
  tasks: 'dar-adarave-tasks',
  unscheduledTasks: 'dar-adarave-unscheduled',
  recycleBin: 'dar-adarave-recycle-bin',
  recurringTasks: 'dar-adarave-recurring-tasks',
  goals: 'dar-adarave-goals',
  projects: 'dar-adarave-projects',
  areas: 'dar-adarave-areas',
} as const
const lists = Object.keys(typedKeys).filter(key => key !== 'dailyNotes')
const recordsIn = (data: SyncData, list: string) => (data[list] ?? []) as TypedRecord[]

/** A task without a tick is open. A record that is new had neither title nor tick. */
export const titleAndTick = ({ name, title = name, completed = false }: Partial<TypedRecord>): Agreed =>
  title === undefined ? {} : { title, completed }

export const wordsOf = (record: Partial<TypedRecord>): Agreed => ({
  notes: record.notes ?? '',
  description: record.description,
  subtasks: record.subtasks?.map(subtask => ({ id: subtask.id, ...titleAndTick(subtask) })),
  ...titleAndTick(record),
})

function sharedBy(ones: readonly (Agreed | undefined)[]): Agreed {
  const [first = {}, ...others] = ones.map((one = {}) => titleAndTick(one))
  const { title, completed } = first
  return {
    title: others.every(other => other.title === title) ? title : undefined,
    completed: others.every(other => other.completed === completed) ? completed : undefined,
  }
}

/** The words with those titles and ticks, also of subtasks, that all copies have alike. Without a copy, nobody is sure of any. */
export function withSureTitles<Some extends Words>(words: Some, copies: readonly Agreed[]): Some & Agreed {
  const subtasks = words.subtasks?.map(({ id }) => ({
    id,
    ...sharedBy(copies.map(copy => copy.subtasks?.find(subtask => subtask.id === id))),
  }))
  return { ...words, ...sharedBy(copies), subtasks }
}

/** By id, the records of `data` that the other data lack, or have as another object. A list that one of both lacks says nothing. */
function recordsBeside(other: SyncData, data: SyncData): Map<string, TypedRecord> {
  const records = lists.flatMap(list => {
    if (!data[list] || !other[list] || data[list] === other[list]) return []
    const [own, theirs] = [recordsIn(data, list), recordsIn(other, list)]
    const { middleOf } = sharedEnds(own, theirs)
    const shared = new Set(middleOf(theirs))
    return middleOf(own).filter(record => !shared.has(record))
  })
  return new Map(records.map(record => [String(record.id), record]))
}

/** Of both sides, only the records of which one has something else than the other, in whatever lists. */
export function whereTheyDiffer(own: SyncData, theirs: SyncData): [SyncData, SyncData] {
  const ids = new Set([...recordsBeside(theirs, own).keys(), ...recordsBeside(own, theirs).keys()])
  const isWanted = ({ id }: TypedRecord) => ids.has(String(id))
  const partOf = (side: SyncData) =>
    ids.size > 0 ? Object.fromEntries(lists.map(list => [list, recordsIn(side, list).filter(isWanted)])) : {}
  return [partOf(own), partOf(theirs)]
}

/**
 * For all that was changed, what stood there before; where there is a base already, that stays one. `before` may be the shared
 * copy, and `after` the planner. Answers `known` for no change. `isUnsure`: others may know later titles and ticks than `before`.
 */
export function basesOf(before: SyncData, after: SyncData, known: Bases = noBases, isUnsure = false): Bases {
  const { noteBases, wordBases } = known
  const [notes, present] = [notesOf(before), notesOf(after)]
  const isNews = (date: string) => !noteBases[date] && !sameData(notes[date], present[date])
  const dates = notes === present ? [] : Object.keys(present).filter(isNews)
  const [former, changed] = [recordsBeside(after, before), recordsBeside(before, after)]
  const ids = [...new Set([...former.keys(), ...changed.keys()])]
  const records = ids.filter(id => !wordBases[id] && !sameData(former.get(id), changed.get(id)))
  if (dates.length + records.length === 0) return known
  function baseOf(id: string): Agreed {
    const words = wordsOf(former.get(id) ?? {})
    return isUnsure ? withSureTitles(words, []) : words
  }
  return {
    noteBases: { ...noteBases, ...Object.fromEntries(dates.map(date => [date, [dailyNoteText(notes[date])]])) },
    wordBases: { ...wordBases, ...Object.fromEntries(records.map(id => [id, [baseOf(id)]])) },
  }
}

/** Before a shared copy is written: nobody may ever hear whether that was stored. */
export function withSent({ noteBases, wordBases }: Bases, sent: SyncData): Bases {
  const isNoted = ({ id }: TypedRecord) => Object.hasOwn(wordBases, id)
  const records = Object.keys(wordBases).length > 0 ? lists.flatMap(list => recordsIn(sent, list).filter(isNoted)) : []
  const words = records.map(record => [record.id, [...(wordBases[record.id] ?? []), wordsOf(record)]])
  return {
    noteBases: Object.fromEntries(
      Object.entries(noteBases).map(([date, texts]) => [date, [...texts, dailyNoteText(notesOf(sent)[date])]]),
    ),
    wordBases: { ...wordBases, ...Object.fromEntries(words) },
  }
}
