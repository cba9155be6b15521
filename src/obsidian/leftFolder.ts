import { readChoice, storeChoice } from '../core'
import type { VaultSettings } from './access/noteFiles'
import { leftFolderKey } from './settings/obsidianConfig'

// Tasks of daily notes stay when the user sets another folder, until that has shown a note: one without any is a typing error,
// or yet to be filled.

interface LeftFolder {
  place: string
  /** Days whose notes the planner itself has made in the new folder. */
  made: string[]
}

/** Another folder of the vault, or other names of its files, begin anew. */
export const placeOfNotes = ({ dailyNotesPath, dailyNotePattern }: VaultSettings) =>
  JSON.stringify([dailyNotesPath, dailyNotePattern])

export const readLeftFolder = (): LeftFolder | null => JSON.parse(readChoice(leftFolderKey) ?? 'null')
export const forgetLeftFolder = () => storeChoice(leftFolderKey, null)

export function noteLeftFolder(place: string, next: string): void {
  const left = readLeftFolder()
  // The user is back where the tasks are.
  if (left?.place === next) forgetLeftFolder()
  else storeChoice(leftFolderKey, JSON.stringify({ place: left?.place ?? place, made: [] }))
}

export function noteMadeNote(date: string): void {
  const left = readLeftFolder()
  if (left) storeChoice(leftFolderKey, JSON.stringify({ ...left, made: [...left.made, date] }))
}
