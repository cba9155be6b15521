import type { TextStore } from '../platform/textStore'
import type { Task } from '../tasks'
import type { NoteOperation } from '../vaultText/notes/applyNoteOperation'
import { type NotePlace, placeKey, placeOf } from '../vaultText/notes/notePlace'
import type { ProjectNoteOperation } from '../vaultText/rows/bridgeRows'
import { knownPairing } from './bridge/pairingMeta'

// What is not in the vault yet. Each edit of a note is stored here before it is tried, also while the vault's code is still
// on its way.

export const waitingKey = 'tolvane-bridge-outbox'

export type WholeTextType = 'wiki_note_write' | 'project_note_description'
export type WholeText = Extract<NoteOperation, { type: WholeTextType }>

export type WaitingRecord = NoteOperation & {
  v: 1
  intentId: string
  /** An instant. */
  createdAt: string
  /** When the vault last took it, in milliseconds; 0 while it is being tried. */
  writtenAt?: number
  /** The server and account by which the vault was paired then. Under another one, it is held back. */
  owner?: string
  /** It stands on the sync server, for the vault's plugin. That server may be given an older copy of its data. */
  isSent?: true
}

/** What is to be joined with the note's own text is an addition. */
export const isWholeText = (record: NoteOperation): record is WholeText =>
  (record.type === 'wiki_note_write' && record.mode !== 'create_or_append') ||
  (record.type === 'project_note_description' && record.mode !== 'merge')

export const isAt = (place: NotePlace) => (record: NoteOperation) => placeKey(placeOf(record)) === placeKey(place)

function readRecords(store: Pick<TextStore, 'read'>): WaitingRecord[] {
  try {
    const records: unknown = JSON.parse(store.read(waitingKey) ?? '[]')
    return Array.isArray(records) ? records.filter(record => typeof record?.intentId === 'string') : []
  } catch {
    return []
  }
}

export const readWaiting = (store: Pick<TextStore, 'read'>) => readRecords(store).filter(({ isSent }) => !isSent)
export const readSent = (store: Pick<TextStore, 'read'>) => readRecords(store).filter(({ isSent }) => isSent)

const mostSentCharacters = 200_000

function writeRecords(store: TextStore, records: WaitingRecord[]): void {
  let room = mostSentCharacters
  // An older copy of the server's data lacks the latest of those that were sent: as many of them as there is room for.
  const kept = records.toReversed().filter(record => {
    if (record.isSent) room -= JSON.stringify(record).length
    return !record.isSent || room >= 0
  })
  if (kept.length > 0) store.write(waitingKey, JSON.stringify(kept.reverse()))
  else store.remove(waitingKey)
}

export const writeWaiting = (store: TextStore, records: WaitingRecord[]) =>
  writeRecords(store, [...readSent(store), ...records])

/** Sent edits that the vault has taken go; those that the server has lost wait again. */
export function settleSent(store: TextStore, fates: ReadonlyMap<string, 'taken' | 'lost'>): void {
  const records = readRecords(store)
  const isSettled = ({ isSent, intentId }: WaitingRecord) => isSent && fates.has(intentId)
  if (!records.some(isSettled)) return
  writeRecords(
    store,
    records.flatMap(record => {
      if (!isSettled(record)) return record
      const { isSent: _, ...waiting } = record
      return fates.get(record.intentId) === 'taken' ? [] : (waiting as WaitingRecord)
    }),
  )
}

/** Earlier versions kept the texts of days here, too. Answers which: the planner has the texts themselves. */
export function takeOutDays(store: TextStore): string[] {
  const records = readWaiting(store)
  const others = records.filter(({ type }) => type !== 'daily_note_write')
  if (others.length === records.length) return []
  writeWaiting(store, others)
  return records.flatMap(({ type, date }) => (type === 'daily_note_write' && date ? date : []))
}

/** Tasks whose line is yet to come into a note. */
export const newTaskIds = (store: Pick<TextStore, 'read'>): ReadonlySet<unknown> =>
  new Set(
    readRecords(store).flatMap(record => (record.type === 'task_append' ? (record.task as Partial<Task>).id : [])),
  )

/** What this vault has taken is not for the next one. */
export const forgetWritten = (store: TextStore) =>
  writeWaiting(
    store,
    readWaiting(store).filter(({ writtenAt }) => !writtenAt),
  )

/**
 * The record with another text; what it began with stays. It is another edit: the vault may have taken the one before, and
 * the sync server may have forgotten that.
 */
const withText = (waiting: WaitingRecord, { content }: WholeText): WaitingRecord =>
  ({ ...waiting, intentId: crypto.randomUUID(), content }) as WaitingRecord

/** Edits that were on their way and come back; those that are still here stay as they are. */
export function addRecords(store: TextStore, returned: WaitingRecord[]): void {
  const records = readWaiting(store)
  const news = returned.filter(({ intentId }) => !records.some(record => record.intentId === intentId))
  if (news.length > 0) writeWaiting(store, [...news, ...records])
}

/** Throws when the store has no room: then the edit stands nowhere but on the screen. */
export function addWaiting(store: TextStore, wanted: NoteOperation | ProjectNoteOperation, now: Date): void {
  // What only the vault's plugin can do waits here like any other edit.
  const operation = wanted as NoteOperation
  const records = readWaiting(store)
  const isReplaced = (record: WaitingRecord) =>
    isWholeText(operation) &&
    record.type === operation.type &&
    record.writtenAt === undefined &&
    isAt(placeOf(operation))(record)
  const replaced = records.find(isReplaced)
  const { meta, owner } = knownPairing(store)
  const added: WaitingRecord = {
    ...{ v: 1, kind: 'intent', intentId: crypto.randomUUID(), createdAt: now.toISOString() },
    ...(meta && owner && { owner }),
    ...operation,
  }
  writeWaiting(
    store,
    replaced
      ? records.map(record => (record === replaced ? withText(record, operation as WholeText) : record))
      : [...records, added],
  )
}

export function lastTyped(records: WaitingRecord[], place: NotePlace, type: WholeTextType): string | null {
  const record = records.filter(isAt(place)).findLast(other => isWholeText(other) && other.type === type)
  return (record as WholeText | undefined)?.content ?? null
}
