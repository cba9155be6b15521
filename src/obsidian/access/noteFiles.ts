/*
 * Finds, makes and lists the files of notes in a vault's folder. A note is reached by its date,
 * through the settings' folder and pattern, or by its wiki name, through a path or a search of the
 * folders. The finders answer null for what isn't there; the makers check the name first, then
 * make folders and file. A maker doesn't look for another spelling or a note in another folder, so
 * its finder has to be asked before it.
 */
import i18n from 'i18next'
import { sameEntries } from '../../lib/sameEntries'
import { assertDateString, dailyNoteFileName } from '../../vaultText/grammar/datePatterns'
import {
  byPath,
  entryPortabilityReason,
  faultText,
  folderPathProblem,
  type NameFault,
  noteNameProblem,
  sharedNameReason,
  type UnportablePath,
  unportableNameReason,
} from '../../vaultText/notes/noteNames'
import { listsTasksPlugin } from './phoneNotes'
import { isNotFound, type VaultFile, type VaultFolder } from './vaultFolder'

// Where a note's file lies in the vault's folder. Only a write makes files and folders.

const deepestFolder = 8

/**
 * Empty segments fall away, so '/a//b/' gives 'a' and 'b', and an empty path means the vault
 * itself. `place` serves the message alone.
 */
function segmentsOf(path: string, place: string): string[] {
  const segments = path.split('/').filter(Boolean)
  const unsafe = segments.find(segment => segment === '.' || segment === '..')
  if (unsafe) throw new Error(`Obsidian: unsafe path segment "${unsafe}" in ${place}`)
  return segments
}

/** Null for what isn't there. */
async function orNull<Value>(opened: Promise<Value>): Promise<Value | null> {
  try {
    return await opened
  } catch (error) {
    // Any other error must go on: were a folder that can't be read taken for a missing one, the
    // caller would go on to make a new note.
    if (isNotFound(error)) return null
    throw error
  }
}

/** A name with an umlaut has two spellings; folders copied between systems have either. */
const spellingsOf = (name: string) => [...new Set([name, name.normalize('NFC'), name.normalize('NFD')])]

async function findFile(folder: VaultFolder, name: string): Promise<VaultFile | null> {
  // The spelling asked for comes first. A plain ASCII name has one spelling, and so costs one
  // lookup.
  for (const spelling of spellingsOf(name)) {
    const file = await orNull(folder.getFileHandle(spelling))
    if (file) return file
  }
  return null
}

async function findFolder(root: VaultFolder, segments: string[]): Promise<VaultFolder | null> {
  let folder: VaultFolder | null = root
  for (const segment of segments) {
    let next: VaultFolder | null = null
    // Once a spelling is found, `??=` skips the lookups of the rest. Each segment is tried by
    // itself, as the folders of one path may be spelled differently.
    for (const spelling of spellingsOf(segment)) next ??= await orNull(folder.getDirectoryHandle(spelling))
    if (!next) return null
    folder = next
  }
  return folder
}

/**
 * Takes the segments as they are spelled. Folders that exist are opened, so it can be repeated.
 */
async function makeFolder(root: VaultFolder, segments: string[]): Promise<VaultFolder> {
  let folder = root
  for (const segment of segments) folder = await folder.getDirectoryHandle(segment, { create: true })
  return folder
}

// Daily notes

export interface VaultSettings {
  /** The folder of the daily notes; the vault itself without one. */
  dailyNotesPath?: string
  dailyNotePattern?: string
  /** Where notes are made that are named without a folder. */
  newNotesFolder?: string
}

/**
 * '.' stands for the vault itself here and has to be caught first, as `segmentsOf` would refuse
 * it.
 */
const dailySegments = (dailyNotesPath: string | undefined) =>
  dailyNotesPath === '.' ? [] : segmentsOf(dailyNotesPath ?? '', 'dailyNotesPath')

export const openDailyNotesFolder = (root: VaultFolder, dailyNotesPath: string | undefined) =>
  findFolder(root, dailySegments(dailyNotesPath))

function refusePattern(pattern: string | undefined, reason: NameFault | null): void {
  if (!reason) return
  throw new Error(
    `Obsidian: daily note pattern "${pattern}" renders an unusable filename — ${faultText(i18n.t, reason)}. Fix the pattern in Settings → Obsidian.`,
  )
}

/**
 * The date is checked here and not in `makeDailyNote`, which counts on this having run for the
 * same date.
 */
export async function findDailyNote(root: VaultFolder, settings: VaultSettings, date: string) {
  assertDateString(date)
  const { dailyNotesPath, dailyNotePattern } = settings
  // Comes before the lookup: under a pattern that gives several days one name, the file found
  // could hold another day's text.
  refusePattern(dailyNotePattern, sharedNameReason(dailyNotePattern))
  const folder = await openDailyNotesFolder(root, dailyNotesPath)
  return folder && findFile(folder, dailyNoteFileName(date, dailyNotePattern))
}

export async function makeDailyNote(root: VaultFolder, settings: VaultSettings, date: string): Promise<VaultFile> {
  const { dailyNotesPath, dailyNotePattern } = settings
  const name = dailyNoteFileName(date, dailyNotePattern)
  // The name is checked without its '.md', '2026-03-04.md' as '2026-03-04', and before any folder
  // is made, so that a refusal leaves nothing behind.
  refusePattern(dailyNotePattern, unportableNameReason(name.slice(0, -3)))
  const folder = await makeFolder(root, dailySegments(dailyNotesPath))
  return folder.getFileHandle(name, { create: true })
}

// Notes by the name that a wiki link gives them

const noteSegments = (name: string) => segmentsOf(name, 'wiki note name')

/** The file in the fewest folders; one whose name differs only in case when there is no other. */
export async function findFileByName(root: VaultFolder, fileName: string): Promise<VaultFile | null> {
  // Goes through the folders level by level, so the first exact match lies in the fewest folders.
  // Both sides are compared composed, whichever way the disk spells them.
  const name = fileName.normalize('NFC')
  let similar: VaultFile | null = null
  let folders = [root]
  // The root is depth 0, so files below up to eight folders are found, the same reach as in
  // `listVaultNotes`.
  for (let depth = 0; depth <= deepestFolder && folders.length > 0; depth++) {
    const deeper: VaultFolder[] = []
    for (const folder of folders) {
      for await (const entry of folder.values()) {
        const spelling = entry.name.normalize('NFC')
        if (entry.kind === 'directory') {
          if (!entry.name.startsWith('.')) deeper.push(entry)
        } else if (spelling === name) return entry
        else if (spelling.toLowerCase() === name.toLowerCase()) similar ??= entry
      }
    }
    folders = deeper
  }
  return similar
}

export async function findNote(root: VaultFolder, noteName: string): Promise<VaultFile | null> {
  const segments = noteSegments(noteName)
  const fileName = `${segments.pop() ?? ''}.md`
  // A direct lookup in the root spares the walk through the vault. A name with a folder is looked
  // for in that folder alone.
  if (segments.length === 0) return (await findFile(root, fileName)) ?? findFileByName(root, fileName)
  const folder = await findFolder(root, segments)
  return folder && findFile(folder, fileName)
}

/** Bears the reason for the user. */
export class UnportableNameError extends Error {
  readonly code = 'unportable_name'
  readonly reason: string
  constructor(what: string, fault: NameFault) {
    const reason = faultText(i18n.t, fault)
    super(`Obsidian: ${what} — ${reason}.`)
    this.reason = reason
  }
}

/**
 * 'Ideas/Plan' is made in 'Ideas' below the vault's root, whatever the setting; 'Plan' goes to
 * `newNotesFolder`, or to the root when that is empty.
 */
export async function makeNote(root: VaultFolder, noteName: string, newNotesFolder = ''): Promise<VaultFile> {
  const segments = noteSegments(noteName)
  const nameReason = noteNameProblem(noteName)
  if (nameReason) throw new UnportableNameError(`cannot create note "${noteName}"`, nameReason)
  const fileName = `${segments.pop()}.md`
  if (segments.length > 0) return (await makeFolder(root, segments)).getFileHandle(fileName, { create: true })

  // Checked just where the setting is used, so an unusable folder doesn't hinder notes that name
  // their own.
  const folderReason = folderPathProblem(newNotesFolder)
  if (folderReason) {
    throw new UnportableNameError(`new-notes folder "${newNotesFolder}" is unusable`, folderReason)
  }
  const folder = await makeFolder(root, segmentsOf(newNotesFolder, 'newNotesFolder'))
  return folder.getFileHandle(fileName, { create: true })
}

// The whole vault

export interface VaultNotes {
  /** Without folder and ending. */
  names: string[]
  /** Files and folders that don't reach every device. */
  unportable: UnportablePath[]
}

/**
 * Holds the last list alone. The sorted array is handed out itself, so callers must not alter it,
 * nor the `names` they passed in.
 */
let lastSorted = { names: [] as string[], language: '', sorted: [] as string[] }

/** Each pass lists the notes, and mostly finds the same ones: sorting thousands by a language's rules takes long. */
export function sortedNames(names: string[]): string[] {
  const language = i18n.resolvedLanguage ?? ''
  // The language counts too, as its rules may order the same names differently.
  if (language !== lastSorted.language || !sameEntries(names, lastSorted.names))
    lastSorted = { names, language, sorted: names.toSorted(new Intl.Collator(i18n.resolvedLanguage).compare) }
  return lastSorted.sorted
}

export async function listVaultNotes(root: VaultFolder): Promise<VaultNotes> {
  const names: string[] = []
  const unportable: UnportablePath[] = []
  // `prefix` is empty or ends in '/', so a path is put together by appending; folders are reported
  // with the slash at their end.
  async function walk(folder: VaultFolder, prefix: string, depth: number) {
    for await (const entry of folder.values()) {
      const isFolder = entry.kind === 'directory'
      if (isFolder && entry.name.startsWith('.')) continue
      const path = prefix + entry.name + (isFolder ? '/' : '')
      const reason = entryPortabilityReason(entry.name, entry.kind)
      if (reason) unportable.push({ path, reason })
      // A folder at the limit is still checked for its own name, but not entered.
      if (isFolder && depth < deepestFolder) await walk(entry, path, depth + 1)
      // Other files count for portability alone. Notes of the same name in two folders give it
      // twice.
      if (!isFolder && entry.name.endsWith('.md')) names.push(entry.name.slice(0, -3))
    }
  }
  await walk(root, '', 0)
  return { names, unportable: unportable.sort(byPath) }
}

/**
 * Any failure answers false, be it a missing folder, a missing list or one that can't be read.
 */
export async function hasTasksPlugin(root: VaultFolder): Promise<boolean> {
  try {
    const folder = await root.getDirectoryHandle('.obsidian')
    const file = await folder.getFileHandle('community-plugins.json')
    return listsTasksPlugin(await (await file.getFile()).text())
  } catch {
    return false
  }
}
