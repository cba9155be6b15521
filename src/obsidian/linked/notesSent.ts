import { toInstant } from '../../lib/mergeStamp'
import type { TextStore } from '../../platform/textStore'
import { readStoredJson, writeStoredJson } from '../bridge/pairingMeta'

// What has left the planner for a note of the vault. Should that note be lost, the words are here for a month.

export const notesSentKey = 'dar-adarave-obsidian-notes-sent'

const keptMs = 30 * 24 * 60 * 60_000

interface SentNote {
  /** The note's path, or the title of one that is yet to be made. */
  target: string
  body: string
  /** An instant. */
  at: string
}

/** `id`: of a task; of a goal or project, with its kind before it. */
export function recordNoteSent(
  store: TextStore,
  { id, target, body }: Omit<SentNote, 'at'> & { id: string },
  now: Date,
): void {
  const known = Object.entries(readStoredJson(store, notesSentKey) as Record<string, SentNote>)
  const recent = known.filter(([, entry]) => now.getTime() - toInstant(entry?.at) <= keptMs)
  writeStoredJson(store, notesSentKey, {
    ...Object.fromEntries(recent),
    [id]: { target, body, at: now.toISOString() },
  })
}
