import type { TextStore } from '../../platform/textStore'
import { isDailyNote } from '../../vaultText/lines/noteLines'
import { changeNote, type OpenVault } from '../access/changeNote'
import { checkVaultAccess } from '../access/vaultAccess'
import { inFolder } from '../folderThread'
import { readUnseen } from '../unseenNotes'
import { readWaiting } from '../waitingList'
import type { HeldAgreement } from './heldAgreement'
import { restMs, textToWrite, withoutPlugin, withWritten } from './noteTexts'
import { isOtherVault } from './otherVault'
import type { NotesWay, NoteWrite, ReadNews, ReadNote } from './passTypes'
import { type Reading, readOneNote } from './readNotes'

// The way by which the planner reads and writes the notes by itself.

/** Somebody types in a note that changed a moment ago, and saves it again soon. */
const quietMs = 3000

interface FolderParts {
  store: TextStore
  agreement: HeldAgreement
  /** Null while there is no access. */
  vault(): OpenVault | null
}

export function createFolderNotes({ store, agreement, vault }: FolderParts) {
  let marks: Reading['marks'] = new Map()

  /** Single notes: those that are asked for or have just got a line, and days with words but without a file. */
  async function readSingle(open: OpenVault, dates: string[], scan: string[]) {
    const failures: Reading['failures'] = new Map()
    const edited = readUnseen(store)
    const isKnown = (date: string) => scan.includes(date) || agreement.now().notes[date]?.text != null
    const appended = readWaiting(store).flatMap(({ date, writtenAt }) => (writtenAt && date ? date : []))
    const wanted = new Set([...dates, ...appended, ...edited.filter(date => !isKnown(date))])
    const notes: ReadNote[] = []
    for (const date of wanted) {
      try {
        notes.push(...(await readOneNote(open, date, edited.includes(date))))
      } catch (error) {
        failures.set(date, error as Error)
      }
    }
    return { notes, failures }
  }

  async function read(open: OpenVault, dates: string[] | null): Promise<ReadNews | null> {
    await agreement.keep(withoutPlugin(agreement.now()))
    const reading = dates ? null : await inFolder(open.access, 'readNotes', open, marks, new Date())
    const single = await readSingle(open, dates ?? [], reading?.scan ?? [])
    // A folder that went away meanwhile looks as if it lacked its notes.
    if ((await checkVaultAccess(open.access)) === 'lost') throw new Error('the vault is out of reach')
    // The next planner may be somebody else's.
    if (!vault()) return null
    // On a phone, another one can be chosen at any time.
    const isAllNew = open.access === 'native' && reading !== null && reading.notes.length * 2 > reading.scan.length
    if (isAllNew && isOtherVault(agreement.now(), reading.notes)) await agreement.keep({ notes: {} })
    return {
      notes: [...(reading?.notes ?? []), ...single.notes],
      scan: reading?.scan ?? null,
      failures: new Map([...(reading?.failures ?? []), ...single.failures]),
      settle() {
        if (reading) marks = reading.marks
      },
    }
  }

  async function write(open: OpenVault, writes: NoteWrite[]) {
    const unwritten = new Map<string, Error>()
    const waiting: string[] = []
    // The others were told by the vault's plugin. They wait for it.
    for (const note of writes.filter(({ date }) => isDailyNote(date))) {
      const { date } = note
      const changedMs = Date.now() - Date.parse(agreement.now().notes[date]?.lastModified ?? '')
      if (open.access !== 'native' && Math.abs(changedMs) < quietMs) {
        waiting.push(date)
        continue
      }
      let isOutdated = false
      try {
        await changeNote(open, { date }, present => {
          const text = textToWrite(present, note)
          isOutdated = text === undefined
          return text ?? null
        })
        if (isOutdated) waiting.push(date)
        // Whoever has the planner next must not find these texts.
        else if (vault()) await agreement.keep(withWritten(agreement.now(), note, new Date()))
      } catch (error) {
        unwritten.set(date, error as Error)
      }
    }
    return { unwritten, waiting }
  }

  return {
    forgetMarks() {
      marks = new Map()
    },
    way: (open: OpenVault): NotesWay => ({
      read: dates => read(open, dates),
      write: writes => write(open, writes),
      trouble: () => null,
      next(waiting) {
        if (waiting.length > 0) return { dates: waiting, ms: quietMs }
        const written = Object.entries(agreement.now().notes).filter(([, note]) => note.written?.length)
        return written.length > 0 ? { dates: written.map(([date]) => date), ms: restMs } : null
      },
    }),
  }
}
