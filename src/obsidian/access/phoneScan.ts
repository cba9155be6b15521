/*
 * Fetches the daily notes from a date on through the phone's bridge, in the best way it offers:
 * one call answered later, one answered at once, or a list of paths and a call for each day.
 * Whichever way is taken, the result passes the same check of shape and dates at the end. Trouble
 * with the whole scan is thrown; a single note that can't be read comes without text.
 */
import { isValidCivilDate } from '../../lib/civilDate'
import { phoneVault } from '../../platform/bridges'
import { runAfter } from '../../platform/pageTime'
import { ask } from './phoneNotes'

// All daily notes since a date, as a phone's shell tells them. It finds folder and file names by itself.

const answerMs = 30_000

/** Without a text, the note could not be read. */
export interface PhoneNote {
  date: string
  text?: string
  lastModified?: string
}

async function answerLater(start: (callbackId: string) => void): Promise<unknown> {
  globalThis.__obsidianCbs ??= {}
  const callbacks = globalThis.__obsidianCbs
  // Set up once for the page and shared by all scans, which the id tells apart. The entry is
  // removed before it is called, so a second answer with the same id does nothing.
  globalThis.__obsidianDispatch ??= (id, result, error) => {
    const callback = callbacks[id]
    delete callbacks[id]
    callback?.(result, error)
  }
  // In the form that a shell may ask for.
  const id = crypto.randomUUID().replaceAll('-', '').slice(0, 16)
  let stopWaiting = () => {}
  try {
    return await new Promise((resolve, reject) => {
      const message = `Daily-note scan timed out after ${answerMs / 1000}s: the native vault bridge never answered`
      stopWaiting = runAfter(() => reject(new Error(message)), answerMs)
      // Must stand before `start`, as the shell may answer while that call is still running.
      callbacks[id] = (result, error) => (error ? reject(new Error(String(error))) : resolve(result))
      start(id)
    })
  } finally {
    stopWaiting()
    // After a timeout the entry is gone, and a late answer finds nobody.
    delete callbacks[id]
  }
}

/** Fails with the trouble and what lies behind it. */
function orFail<Value>(trouble: string, work: () => Value): Value {
  try {
    return work()
  } catch (error) {
    throw new Error(`${trouble}: ${(error as Error).message}`)
  }
}

function readOneByOne(folder: string, since: string): PhoneNote[] {
  const paths: unknown = orFail('Failed to list vault notes', () => JSON.parse(String(ask('listNotes', folder))))
  // 'Daily/2026-03-04.md' gives '2026-03-04'; a path without the ending gives an empty string for
  // the date check to sort out. The set then asks for a day once, even if two folders have it.
  const dates = (Array.isArray(paths) ? paths : []).map(path => /([^/]+)\.md$/.exec(String(path))?.[1] ?? '')
  return [...new Set(dates)]
    .filter(date => isValidCivilDate(date) && date >= since)
    .map(date => ({ date, text: ask('getDailyNote', date) ?? undefined }))
}

async function readAll(folder: string, since: string): Promise<unknown> {
  const bridge = phoneVault()
  if (!bridge) throw new Error('Obsidian bridge unavailable')
  // The operation is looked for on the bridge first, as `ask` answers undefined for a missing one,
  // and here that would end as a parse error.
  if (bridge.getAllDailyNotesAsync) {
    const answer = await answerLater(id => ask('getAllDailyNotesAsync', folder, since, id))
    return orFail('Failed to parse daily notes from vault', () => JSON.parse(String(answer)))
  }
  if (bridge.getAllDailyNotes) {
    return orFail('Failed to read daily notes from vault', () =>
      JSON.parse(String(ask('getAllDailyNotes', folder, since))),
    )
  }
  if (bridge.listNotes && bridge.getDailyNote) return readOneByOne(folder, since)
  throw new Error('Obsidian bridge is missing required methods (getAllDailyNotes or listNotes)')
}

export async function readPhoneNotes(folder: string, since: string): Promise<PhoneNote[]> {
  const notes = await readAll(folder, since)
  // Instead of a list, the shell may send an object with its `error`, which becomes the message.
  if (!Array.isArray(notes)) throw new Error((notes as { error?: string } | null)?.error ?? 'Vault read failed')
  return notes.filter(note => isValidCivilDate(note?.date) && note.date >= since)
}
