import { mergeText } from '../lib/mergeText'
import type { TextStore } from '../platform/textStore'
import { applyNoteOperation, type NoteOperation } from '../vaultText/notes/applyNoteOperation'
import { type NotePlace, placeKey, placeOf } from '../vaultText/notes/notePlace'
import { readNoteDescription } from '../vaultText/notes/sections'
import { changeNote, type OpenVault } from './access/changeNote'
import { UnportableNameError } from './access/noteFiles'
import { isAt, isWholeText, readWaiting, type WaitingRecord, type WholeText, writeWaiting } from './waitingList'

// How the edits that wait come into the vault. Each leaves the list once the note has held it for a while: an editor that
// hasn't seen the change may save its older text over it.

const restMs = 10_000
/** After that the note lacks an edit because somebody took it out. */
const settledMs = 2 * 60_000

/** What the record does to the note; null when it can't be done at all. */
function appliedTo(text: string | null, record: NoteOperation): string | null {
  // It waits until the note is back.
  if (text === null && record.type === 'project_note_description') throw new Error('the note was not found')
  const result = applyNoteOperation(text, record)
  if ('error' in result) throw new UnportableNameError('cannot create the note', result.reason)
  return 'text' in result ? result.text : text
}

const isSameText = (record: WholeText, before: NoteOperation): before is WholeText =>
  isWholeText(before) && before.type === record.type

/**
 * A text that was typed on while the one before it was being written: over that one where the note holds it, over what the
 * typing began with where it doesn't.
 */
function overWritten(record: WholeText, before: WaitingRecord | undefined, text: string | null): NoteOperation {
  if (!before || !isSameText(record, before) || before.origin == null || record.origin == null) return record
  const present = text !== null && record.type === 'project_note_description' ? readNoteDescription(text) : text
  const isHeld = present !== null && mergeText(before.origin, before.content ?? '', present) === present
  return isHeld ? record : { ...record, origin: before.origin }
}

/** The note as it will be: whoever reads it in the planner misses nothing. */
export function withWaiting(records: WaitingRecord[], place: NotePlace, text: string | null): string | null {
  let before: WaitingRecord | undefined
  return records.filter(isAt(place)).reduce((note, record) => {
    try {
      const next = appliedTo(note, isWholeText(record) ? overWritten(record, before, note) : record)
      before = record
      return next
    } catch {
      return note
    }
  }, text)
}

export interface Delivery {
  store: TextStore
  vault: OpenVault
  now(): number
  /** The edit as it is when its turn comes; null when nobody needs it any more, undefined while that isn't known. */
  present(record: WaitingRecord): NoteOperation | null | undefined
  onFailure(record: WaitingRecord, error: unknown): void
}

/**
 * Tries all that waits, in order; a note that fails holds up no other. Answers in how many milliseconds there is something
 * to look at again; null when nothing is left to do by itself. Only one window at a time may run it.
 */
export async function deliverWaiting({ store, vault, now, present, onFailure }: Delivery): Promise<number | null> {
  const failed = new Set<string>()
  const change = (id: string, next: (record: WaitingRecord) => WaitingRecord | null) =>
    writeWaiting(
      store,
      readWaiting(store).flatMap(record => (record.intentId === id ? (next(record) ?? []) : record)),
    )

  for (const { intentId, writtenAt = Number.NEGATIVE_INFINITY } of readWaiting(store)) {
    if (now() - writtenAt < restMs) continue
    const records = readWaiting(store)
    const record = records.find(other => other.intentId === intentId)
    if (!record) continue
    const place = placeOf(record)
    const key = placeKey(place)
    if (failed.has(key)) continue

    const before = records.slice(0, records.indexOf(record)).findLast(isAt(place))
    const isSettledLongAgo = record.writtenAt && now() - record.writtenAt > settledMs
    const operation = isSettledLongAgo ? null : present(record)
    if (operation === undefined) continue
    if (!operation) {
      change(intentId, () => null)
      continue
    }
    change(intentId, taken => ({ ...taken, writtenAt: 0 }))
    try {
      const hasWritten = await changeNote(vault, place, text =>
        appliedTo(text, isWholeText(operation) ? overWritten(operation, before, text) : operation),
      )
      // The note has held it since last time, or held it before.
      const isSettled = !hasWritten && record.writtenAt !== undefined
      change(intentId, taken => (isSettled ? null : { ...taken, writtenAt: now() }))
      // It holds what the text before it said, or was made of the addition before it.
      if (isWholeText(record) && before?.type === record.type) {
        change(before.intentId, () => null)
        // An editor that has seen neither may still save its text: both rest on what the first one began with.
        if (isSameText(record, before) && before.origin != null && record.origin != null)
          change(intentId, taken => ({ ...taken, origin: before.origin }) as WaitingRecord)
      }
    } catch (error) {
      failed.add(key)
      // Nothing was written: a later text may take its place.
      change(
        intentId,
        ({ writtenAt: _, ...taken }) =>
          ({ ...taken, ...(record.writtenAt && { writtenAt: record.writtenAt }) }) as WaitingRecord,
      )
      onFailure(record, error)
    }
  }
  const waits = readWaiting(store).flatMap(({ writtenAt }) => (writtenAt ? writtenAt + restMs - now() : []))
  return waits.length > 0 ? Math.max(0, ...waits) : null
}
