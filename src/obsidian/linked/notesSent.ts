import { isMap } from '../../lib/isMap'
import { toInstant } from '../../lib/mergeStamp'
import type { TextStore } from '../../platform/textStore'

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
  try {
    let known: unknown = null
    try {
      known = JSON.parse(store.read(notesSentKey) ?? '{}')
    } catch {}
    const entries = Object.entries((isMap(known) ? known : {}) as Record<string, SentNote>)
    const recent = entries.filter(([, entry]) => now.getTime() - toInstant(entry?.at) <= keptMs)
    store.write(
      notesSentKey,
      JSON.stringify({ ...Object.fromEntries(recent), [id]: { target, body, at: now.toISOString() } }),
    )
  } catch (error) {
    console.error('Error saving data:', notesSentKey, (error as Error).name)
  }
}
