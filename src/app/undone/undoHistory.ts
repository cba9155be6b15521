import { type MergeRules, mergeLists } from '../../core/mergeChanges'
import { mergeText } from '../../lib/mergeText'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { sharedEnds } from '../../lib/sharedEnds'
import {
  listWithNewIds,
  outOfArchive,
  type RecurringTask,
  type RecycleBinEntry,
  recurringOccurrence,
  restoredRecord,
  shownEventsOf,
  type Task,
  type TaskId,
  type TaskLists,
  taskWithId,
  toBinEntry,
  withCopyInBin,
  withoutShownEvents,
} from '../../tasks'

// Undo takes back one change and leaves alone what has changed since: the records that the change touched return to what
// they were, with new stamps, so that the next merge with another device does not bring the change back.

/** The task lists before and after a change. */
export interface ListChange {
  from: TaskLists
  to: TaskLists
}

export interface StepResult {
  ok: boolean
  message?: string
}
/** A change that lives elsewhere, and how to take it back and make it again. */
export interface UndoAction {
  undo(): StepResult | Promise<StepResult>
  redo(): StepResult | Promise<StepResult>
}

export type UndoEntry = ListChange | { action: UndoAction }

export interface UndoHistory {
  undo: UndoEntry[]
  redo: UndoEntry[]
}

const maxEntries = 50

export function pushEntry(history: UndoHistory, entry: UndoEntry): void {
  history.undo = [...history.undo, entry].slice(-maxEntries)
  history.redo = []
}

const listNames = ['tasks', 'unscheduledTasks', 'recycleBin', 'recurringTasks'] as const

export const hasChanged = ({ from, to }: ListChange) => listNames.some(name => from[name] !== to[name])

/** Tasks that are known by another id by now are so in every step. */
export function followIds({ undo, redo }: UndoHistory): void {
  const follow = oncePerRecord(listWithNewIds<Task>)
  const changes = [...undo, ...redo].flatMap(entry => ('action' in entry ? [] : [entry.from, entry.to]))
  for (const lists of changes) {
    // The steps themselves stay the same objects: others know them by that.
    lists.tasks = follow(lists.tasks)
    lists.unscheduledTasks = follow(lists.unscheduledTasks)
    lists.recycleBin = follow(lists.recycleBin) as RecycleBinEntry[]
  }
}

/** The same object as long as no other step is the newest. */
export function newestStep({ undo }: UndoHistory): object | undefined {
  const entry = undo.at(-1)
  return entry && ('action' in entry ? entry.action : entry.from)
}

const binIndex = listNames.indexOf('recycleBin')
const noDates = { completedDates: [], completedDatesTimestamps: {}, exceptions: {} }

type CompletionFields = 'completedDates' | 'completedDatesTimestamps' | 'returnedCompletions'
type SeriesFields = Pick<RecurringTask, 'recurrence' | CompletionFields>
type AnyRecord = RecycleBinEntry & Partial<SeriesFields>

const idOf = (record: AnyRecord) => String(record.id)
const rowsOf = (lists: TaskLists) => listNames.map(name => withoutShownEvents(lists[name] as AnyRecord[]))
/** So that a series is merged date by date. */
const withDates = (rows: AnyRecord[][]) =>
  rows.map(records => records.map(record => (record.recurrence ? { ...noDates, ...record } : record)))

/** What the change has touched returns to what it was, but for words that were written since. */
const takeBack: MergeRules = {
  prefer: () => undefined,
  conflict(before, present, made, name) {
    if (name === 'title') return present
    const text = (notes: unknown) => String(notes ?? '')
    return name === 'notes' ? mergeText(text(made), text(before), text(present)) : before
  },
}

/** The stamps of a date's completion follow the record's own. One that returns is known by its first stamp. */
function stampCompletions(record: AnyRecord, present: AnyRecord | undefined, stamp: string) {
  const [before, after] = [present?.completedDates ?? [], record.completedDates ?? []]
  const [stamps, returnedCompletions] = [record.completedDatesTimestamps ?? {}, record.returnedCompletions ?? {}]
  const toggled = [...before, ...after].filter(date => before.includes(date) !== after.includes(date))
  const returned = toggled.flatMap(date => {
    const first = returnedCompletions[`${date}:${stamps[date]}`] ?? stamps[date]
    return after.includes(date) && first ? [[`${date}:${stamp}`, first]] : []
  })
  return {
    completedDatesTimestamps: { ...stamps, ...Object.fromEntries(toggled.map(date => [date, stamp])) },
    ...(returned.length > 0 && { returnedCompletions: { ...returnedCompletions, ...Object.fromEntries(returned) } }),
  }
}

interface ChangeMoment {
  now: Date
  tombstoneOf(id: TaskId): string | undefined
}

/** Stamps a record later than everything that is known of it, so that the next merge leaves it where it is. */
function stampReturned(record: AnyRecord, present: AnyRecord | undefined, isInBin: boolean, moment: ChangeMoment) {
  const latest = [record.lastModified, present?.lastModified, present?.deletedAt].reduce((a = '', b = '') =>
    a > b ? a : b,
  )
  const { lastModified } = restoredRecord({ ...record, deletedAt: latest }, moment.now, moment.tombstoneOf(record.id))
  return {
    ...record,
    lastModified,
    ...(isInBin && { deletedAt: lastModified }),
    // Whoever archives a project archives what is done. Nobody would look there for a task that is open again.
    ...(!record.completed && present?.completed && outOfArchive(record)),
    // Where the record says nothing of these, other devices would keep them, and bring them back.
    ...(present?.archived && record.archived === undefined && { archived: false }),
    ...(present?.starredDate && record.starredDate === undefined && { starredDate: null }),
    ...(record.recurrence && stampCompletions(record, present, lastModified)),
  }
}

/**
 * Notes that were still being typed when their record went wait in the bin, with a copy of it. They are in the record
 * again when that returns.
 */
function withNotesFromBin(rows: AnyRecord[][], isReturning: (record: AnyRecord) => boolean): AnyRecord[][] {
  const copies = new Map((rows[binIndex] ?? []).flatMap(entry => (entry._notesOf ? [[entry._notesOf, entry]] : [])))
  if (copies.size === 0) return rows
  const used = new Set<AnyRecord>()
  const completed = rows.map(records =>
    records.map(record => {
      const copy = isReturning(record) ? copies.get(idOf(record)) : undefined
      if (!copy) return record
      used.add(copy)
      return { ...record, notes: copy.notes }
    }),
  )
  return completed.map(records => records.filter(record => !used.has(record)))
}

/** What somebody has written in a record. */
const textOf = ({ title, notes, subtasks }: AnyRecord) =>
  [title, notes, ...(subtasks ?? []).map(subtask => subtask.title)].filter(Boolean).join('\n')

/** The bin holds no series: what was written in one stays with a copy of its first day. */
function withFirstDay(recycleBin: RecycleBinEntry[], series: RecurringTask, now: Date): RecycleBinEntry[] {
  const { id, notes = '', recurrence, assignedUserSyncIds } = series
  // The notes are those of the series, whoever had that day.
  const firstDay = { ...recurringOccurrence(series, recurrence.startDate), assignedUserSyncIds }
  return withCopyInBin({ recycleBin }, firstDay, notes, { now, newId: `${id}-${now.getTime()}` }).recycleBin
}

/**
 * The present lists without the change, and the records that are in none of them any more. A task that the change has
 * made, and in which something was written since, goes into the bin.
 */
export function revertChange({ from, to }: ListChange, present: TaskLists, moment: ChangeMoment) {
  // Only what lies between the records that all three moments share is merged: the rest can't have been touched.
  const [wholeFrom, wholeTo, wholePresent] = [rowsOf(from), rowsOf(to), rowsOf(present)]
  const ends = wholePresent.map((records, list) => sharedEnds(records, wholeFrom[list] ?? [], wholeTo[list] ?? []))
  const middlesOf = (rows: AnyRecord[][]) => ends.map(({ middleOf }, list) => middleOf(rows[list] ?? []))

  const presentRows = middlesOf(wholePresent)
  const presentRecords = presentRows.flat()
  const presentById = new Map(presentRecords.map(record => [idOf(record), record]))
  const untouched = new Set(presentRecords)

  // What was deleted elsewhere meanwhile stays so; what the change itself had deleted returns.
  const [madeRows, earlierRows] = [withDates(middlesOf(wholeTo)), withDates(middlesOf(wholeFrom))]
  const livedOn = new Set(
    madeRows
      .filter((_, list) => list !== binIndex)
      .flat()
      .map(idOf),
  )
  const returning = earlierRows.map(records =>
    records.filter(record => presentById.has(idOf(record)) || !livedOn.has(idOf(record))),
  )

  const merged = mergeLists(madeRows, returning, presentRows, takeBack) as AnyRecord[][]
  const rows = withNotesFromBin(merged, record => !presentById.has(idOf(record)))
  const stampedRows = rows.map((records, list) =>
    records.map(record =>
      untouched.has(record) ? record : stampReturned(record, presentById.get(idOf(record)), list === binIndex, moment),
    ),
  )
  const wholeRows = ends.map(({ around }, list) => around(stampedRows[list] ?? []))
  const [tasks = [], unscheduledTasks = [], recycleBin = [], recurringTasks = []] = wholeRows
  const staying = new Set(rows.flat().map(idOf))
  // A sync may have left a second copy in another list.
  const hasCopy = ({ id }: AnyRecord) => wholeRows.some(records => taskWithId(id, records))
  const gone = presentRecords.filter(record => !staying.has(idOf(record)) && !hasCopy(record))
  const madeTexts = new Map(madeRows.flat().map(record => [idOf(record), textOf(record)]))
  const isGrown = (record: AnyRecord) => (madeTexts.get(idOf(record)) ?? textOf(record)) !== textOf(record)
  const [grownSeries = [], grown = []] = [true, false].map(isSeries =>
    gone.filter(record => Boolean(record.recurrence) === isSeries && isGrown(record)),
  )
  const kept = grown.map(record => toBinEntry(record, record.date ? 'calendar' : 'inbox', moment.now))
  const withCopies = (grownSeries as RecurringTask[]).reduce(
    (bin, series) => withFirstDay(bin, series, moment.now),
    recycleBin.concat(kept),
  )
  const shownEvents = shownEventsOf(present.tasks)
  return {
    lists: {
      tasks: tasks.concat(shownEvents),
      unscheduledTasks,
      recycleBin: withCopies,
      recurringTasks,
    } as TaskLists,
    deleted: gone.filter(record => !grown.includes(record)),
  }
}
