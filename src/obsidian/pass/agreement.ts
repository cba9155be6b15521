import { kvStoreName, openKvDatabase } from '../../platform/kvDatabase'
import type { AgreedNote, Agreement } from './passTypes'

// The texts on which notes and planner last agreed, one entry a note. They are those of one place: a vault with its folder
// and the names of its files. Another place begins anew.

export const agreementDatabase = 'tolvane-obsidian-agreement'

const placeKey = 'place'
const missingKey = 'missing'

const emptyAgreement: Agreement = { notes: {} }

/** Empty when the texts are those of another place, and where the browser keeps no databases. */
export async function readAgreement(place: string): Promise<Agreement> {
  const database = await openKvDatabase(agreementDatabase)
  if (!database) return emptyAgreement
  const { store } = database.transaction(kvStoreName)
  const [keys, values] = await Promise.all([store.getAllKeys(), store.getAll()])
  const entries = new Map(keys.map((key, index) => [String(key), values[index]]))
  if (entries.get(placeKey) !== place) return emptyAgreement
  const missing = entries.get(missingKey) as Agreement['missing']
  for (const key of [placeKey, missingKey]) entries.delete(key)
  return { notes: Object.fromEntries(entries) as Record<string, AgreedNote>, ...(missing && { missing }) }
}

/** Writes what differs from `before`, which this place is known to hold. */
export async function writeAgreement(place: string, before: Agreement, after: Agreement): Promise<void> {
  if (before === after) return
  const database = await openKvDatabase(agreementDatabase)
  if (!database) return
  const { store, done } = database.transaction(kvStoreName, 'readwrite')
  const isKnown = (await store.get(placeKey)) === place
  if (!isKnown) {
    store.clear()
    store.put(place, placeKey)
  }
  const held = isKnown ? before.notes : {}
  for (const date of Object.keys(held)) if (!after.notes[date]) store.delete(date)
  for (const [date, note] of Object.entries(after.notes)) if (note !== held[date]) store.put(note, date)
  if (after.missing) store.put(after.missing, missingKey)
  else store.delete(missingKey)
  await done
}

/** For a vault that is disconnected. */
export async function clearAgreement(): Promise<void> {
  const database = await openKvDatabase(agreementDatabase)
  await database?.clear(kvStoreName)
}
