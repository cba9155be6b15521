import { addDays, isValidCivilDate, toDateKey } from '../../lib/civilDate'
import { compileDatePattern, dailyNoteFileName, parseDatePatternName } from '../../vaultText/grammar/datePatterns'
import { type OpenVault, readFile, readNote } from '../access/changeNote'
import { openDailyNotesFolder } from '../access/noteFiles'
import { readPhoneNotes } from '../access/phoneScan'
import type { VaultFile } from '../access/vaultFolder'
import { vaultScanDays } from './openChangedNotes'
import type { ReadNote } from './passTypes'

// What the notes of the last 90 days say. Nothing of the planner is looked at here.

export interface Reading {
  /** Those that have changed since the last reading. */
  notes: ReadNote[]
  /** The dates of all notes in the folder, also of those that can't be read. */
  scan: string[]
  /** By date, why a note can't be read. */
  failures: Map<string, Error>
  /** By date, what tells that a note has not changed. */
  marks: ReadonlyMap<string, string>
}

/** The local date so many days before today. */
export const scanCutoffDate = (days: number, now = new Date()) => addDays(toDateKey(now), -days)

/** The files by their dates. A day has only the one file that the planner would write. */
async function listFiles({ access, settings }: OpenVault, since: string): Promise<Map<string, VaultFile>> {
  const files = new Map<string, VaultFile>()
  if (access === 'native') return files
  const pattern = settings.dailyNotePattern
  const compiled = pattern ? compileDatePattern(pattern) : undefined
  const folder = await openDailyNotesFolder(access, settings.dailyNotesPath)
  for await (const entry of folder?.values() ?? []) {
    if (entry.kind !== 'file' || !entry.name.endsWith('.md')) continue
    const name = entry.name.normalize('NFC')
    const date = compiled ? parseDatePatternName(name, compiled) : name.slice(0, -3)
    if (isValidCivilDate(date) && date >= since && dailyNoteFileName(date, pattern) === name) files.set(date, entry)
  }
  return files
}

type Found = { mark: string; read(): Promise<ReadNote> }

async function foundFile(date: string, file: VaultFile): Promise<Found> {
  const opened = await file.getFile()
  const lastModified = new Date(opened.lastModified).toISOString()
  return {
    mark: `${opened.lastModified} ${opened.size}`,
    read: async () => ({ date, text: (await readFile(opened)).text, lastModified }),
  }
}

async function findNotes(vault: OpenVault, since: string, now: Date): Promise<[string, () => Promise<Found>][]> {
  if (vault.access !== 'native') {
    const files = await listFiles(vault, since)
    return [...files].map(([date, file]) => [date, () => foundFile(date, file)])
  }
  const notes = await readPhoneNotes(vault.settings.dailyNotesPath ?? '', since)
  return notes.map(({ date, text, lastModified = now.toISOString() }) => [
    date,
    async () => {
      if (text === undefined) throw new Error(`Could not read daily note ${date} from the vault`)
      return { mark: text, read: async () => ({ date, text, lastModified }) }
    },
  ])
}

/** `marks`: of the last reading. A note that can't be read holds up no other. */
export async function readNotes(vault: OpenVault, marks: Reading['marks'], now: Date): Promise<Reading> {
  const found = await findNotes(vault, scanCutoffDate(vaultScanDays, now), now)
  const reading = { notes: [] as ReadNote[], failures: new Map<string, Error>(), marks: new Map<string, string>() }
  await Promise.all(
    found.map(async ([date, find]) => {
      try {
        const { mark, read } = await find()
        if (marks.get(date) !== mark) reading.notes.push(await read())
        reading.marks.set(date, mark)
      } catch (error) {
        reading.failures.set(date, error as Error)
      }
    }),
  )
  return { ...reading, scan: found.map(([date]) => date) }
}

/** A single note, however old. Where there is none, `isWritten` tells that it is to be made. */
export async function readOneNote(vault: OpenVault, date: string, isWritten: boolean): Promise<ReadNote[]> {
  const note = await readNote(vault, { date })
  if (note) return [{ date, ...note }]
  return isWritten ? [{ date, text: null, lastModified: new Date().toISOString() }] : []
}
