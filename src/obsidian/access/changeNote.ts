import { underLock } from '../../platform/locks'
import type { NotePlace } from '../../vaultText/notes/notePlace'
import { noteMadeNote } from '../leftFolder'
import { findDailyNote, findNote, makeDailyNote, makeNote, type VaultSettings } from './noteFiles'
import { type NoteText, readDailyNoteNative, readNativeNote, writeDailyNoteNative, writeNativeNote } from './phoneNotes'
import { isNotFound, type OpenedFile, type VaultFile, type VaultFolder } from './vaultFolder'

// The one door through which notes change, whoever changes them.

/** How the planner reaches the vault: by its folder, or by the phone's shell. */
export type VaultAccess = VaultFolder | 'native'

export interface OpenVault {
  access: VaultAccess
  settings: VaultSettings
}

/** An editor may save in between; one that goes on doing so is waited for. */
const attempts = 5

const byteOrderMark = '\uFEFF'

/** Refuses what is no text: written back, it would be damaged. */
export async function readFile(file: OpenedFile): Promise<{ mark: string; text: string }> {
  const whole = file.arrayBuffer
    ? new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(await file.arrayBuffer())
    : await file.text()
  if (whole.includes('\uFFFD') && !file.arrayBuffer) throw new TypeError('The note is no valid UTF-8')
  const mark = whole.startsWith(byteOrderMark) ? byteOrderMark : ''
  return { mark, text: whole.slice(mark.length) }
}

const findFile = ({ access, settings }: OpenVault, place: NotePlace) =>
  'date' in place
    ? findDailyNote(access as VaultFolder, settings, place.date)
    : findNote(access as VaultFolder, place.name)

const makeFile = ({ access, settings }: OpenVault, place: NotePlace) =>
  'date' in place
    ? makeDailyNote(access as VaultFolder, settings, place.date)
    : makeNote(access as VaultFolder, place.name, settings.newNotesFolder)

/** Null when there is no such note; throws when it can't be read. */
export async function readNote(vault: OpenVault, place: NotePlace): Promise<NoteText | null> {
  if (vault.access === 'native') return 'date' in place ? readDailyNoteNative(place.date) : readNativeNote(place.name)
  const file = await findFile(vault, place)
  const opened = await file?.getFile()
  if (!opened) return null
  return { text: (await readFile(opened)).text, lastModified: new Date(opened.lastModified).toISOString() }
}

type Change = (text: string | null) => string | null

/** Both calls of the shell happen in one turn, so that nobody comes between them. */
function changeNative(place: NotePlace, change: Change): boolean {
  const note = 'date' in place ? readDailyNoteNative(place.date) : readNativeNote(place.name)
  const text = change(note?.text ?? null)
  if (text === null || text === note?.text) return false
  const isWritten = 'date' in place ? writeDailyNoteNative(place.date, text) : writeNativeNote(place.name, text)
  if (!isWritten) throw new Error('the vault write failed')
  return true
}

const isSame = (one: OpenedFile, other: OpenedFile) =>
  one.lastModified === other.lastModified && one.size === other.size

/** Null when the file has changed since it was read. */
async function tryToChange(vault: OpenVault, place: NotePlace, change: Change): Promise<boolean | null> {
  const found = await findFile(vault, place)
  const opened = await found?.getFile()
  const { mark, text: before } = opened ? await readFile(opened) : { mark: '', text: null }
  const text = change(before)
  if (text === null || text === before) return false
  const file: VaultFile = found ?? (await makeFile(vault, place))
  const writer = await file.createWritable()
  try {
    await writer.write(mark + text)
    const present = await file.getFile().catch(error => {
      if (isNotFound(error)) return null
      throw error
    })
    // A file that was only now made is empty.
    const isUntouched = opened ? present && isSame(opened, present) : !present?.size
    if (isUntouched) {
      await writer.close()
      return true
    }
  } catch (error) {
    await writer.abort?.().catch(() => {})
    throw error
  }
  await writer.abort?.()
  return null
}

/**
 * Makes another text of a note, which is null where there is none; an answer of null changes nothing. Waits for its turn,
 * in all windows. Answers whether it has written.
 */
export function changeNote(vault: OpenVault, place: NotePlace, change: Change): Promise<boolean> {
  const name = 'date' in place ? place.date : place.name.normalize('NFC').toLowerCase()
  let isNew = false
  const changeFound: Change = text => {
    isNew = text === null
    return change(text)
  }
  async function write(): Promise<boolean> {
    if (vault.access === 'native') return changeNative(place, changeFound)
    for (let attempt = 0; attempt < attempts; attempt++) {
      const isWritten = await tryToChange(vault, place, changeFound)
      if (isWritten !== null) return isWritten
    }
    throw new Error('the note is being changed by another program')
  }
  return underLock(`tolvane-vault-note:${name}`, async () => {
    const isWritten = await write()
    if (isWritten && isNew && 'date' in place) noteMadeNote(place.date)
    return isWritten
  })
}
