import { isMap } from '../lib/isMap'
import { partsOfKey } from '../tasks'
import type { SyncData } from './merge/syncData'

// Notes that are a user's own stand among the others here, and apart on their way: earlier versions know days alone.

export const ownNotesKey = 'dailyNotesByUser'

const isOwn = (key: string) => partsOfKey(key).user !== null

export function withNotesApart(data: SyncData): SyncData {
  const { dailyNotes } = data
  if (!isMap(dailyNotes) || !Object.keys(dailyNotes).some(isOwn)) return data
  const notes = Object.entries(dailyNotes)
  const [everybodys, own] = [false, true].map(areOwn => notes.filter(([key]) => isOwn(key) === areOwn))
  return { ...data, dailyNotes: Object.fromEntries(everybodys ?? []), [ownNotesKey]: Object.fromEntries(own ?? []) }
}

export function withNotesTogether({ [ownNotesKey]: own, ...data }: SyncData): SyncData {
  if (!isMap(own)) return data
  return { ...data, dailyNotes: { ...(isMap(data.dailyNotes) && data.dailyNotes), ...own } }
}
