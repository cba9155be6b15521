import { sameEntries } from '../../lib/sameEntries'
import { mayWrite } from '../../platform/localStore'
import { underLock } from '../../platform/locks'
import type { TextStore } from '../../platform/textStore'
import { changeNote, type OpenVault } from '../access/changeNote'
import { checkVaultAccess } from '../access/vaultAccess'
import { agreementTurnKey as turnKey } from '../settings/obsidianConfig'
import { forgetUnseen, readUnseen } from '../unseenNotes'
import { readWaiting } from '../waitingList'
import { clearAgreement, readAgreement, writeAgreement } from './agreement'
import { foldNotes } from './foldNotes'
import { plannedTextOf, restMs, textToWrite, withWritten } from './noteTexts'
import { isOtherVault } from './otherVault'
import type { Agreement, FoldResult, ReadNote } from './passTypes'
import { type Reading, readNotes, readOneNote } from './readNotes'
import type { PassPlanner } from './usePassPlanner'

// One round: read what is new, fold it into the planner in one turn, save, and write what the notes lack. It may break off
// anywhere: the next one comes to the same.

interface PassParts {
  store: TextStore
  /** Null while there is no access. */
  vault(): OpenVault | null
}

export interface PassReport extends Pick<FoldResult, 'restored' | 'titleConflicts'> {
  /** By date, why a note could not be read. */
  unread: Reading['failures']
  /** By date, why a note could not be written. */
  unwritten: Map<string, Error>
  /** Notes at which to look again, and in how many milliseconds; null when nothing is left to do by itself. */
  next: { dates: string[]; ms: number } | null
}

/** Somebody types in a note that changed a moment ago, and saves it again soon. */
const quietMs = 3000

/** Another folder of the vault, or other names of its files, begin anew. */
const placeOf = ({ settings }: Pick<OpenVault, 'settings'>) =>
  JSON.stringify([settings.dailyNotesPath, settings.dailyNotePattern])

const nothingDone: PassReport = {
  ...{ restored: [], titleConflicts: [], next: null },
  ...{ unread: new Map(), unwritten: new Map() },
}
const nothingSettled = { seen: [] as unknown[], scan: [] as string[] }
const nothingKnown = { place: '', turn: '' as string | null, marks: new Map() as Reading['marks'] }

function plansOf(planner: PassPlanner): unknown[] {
  const { tasks, unscheduledTasks, recycleBin, dailyNotes } = planner.now()
  return [tasks, unscheduledTasks, recycleBin, dailyNotes]
}

export function createPass({ store, vault }: PassParts) {
  let known: typeof nothingKnown = nothingKnown
  let agreement: Agreement = { notes: {} }
  /** What the last round has left. Out of the very same, the next one would make the same. */
  let settled = nothingSettled

  async function readKnown(place: string): Promise<void> {
    const turn = store.read(turnKey)
    if (known.place === place && known.turn === turn) return
    agreement = await readAgreement(place)
    known = { place, turn, marks: new Map() }
  }

  async function keep(next: Agreement): Promise<void> {
    if (next === agreement) return
    const before = agreement
    agreement = next
    const turn = crypto.randomUUID()
    try {
      await writeAgreement(known.place, before, next)
      store.write(turnKey, turn)
      known = { ...known, turn }
    } catch (error) {
      console.error('Obsidian: failed to keep the agreement', (error as Error).name)
    }
  }

  /** Single notes: those that are asked for or have just got a line, and days with words but without a file. */
  async function readSingle(open: OpenVault, dates: string[], scan: string[]) {
    const failures: Reading['failures'] = new Map()
    const edited = readUnseen(store)
    const isKnown = (date: string) => scan.includes(date) || agreement.notes[date]?.text != null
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

  async function write(open: OpenVault, { writes }: FoldResult) {
    const unwritten: PassReport['unwritten'] = new Map()
    const waiting: string[] = []
    for (const note of writes) {
      const { date } = note
      const changedMs = Date.now() - Date.parse(agreement.notes[date]?.lastModified ?? '')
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
        else if (vault()) await keep(withWritten(agreement, note, new Date()))
      } catch (error) {
        unwritten.set(date, error as Error)
      }
    }
    return { unwritten, waiting }
  }

  function nextLook(waiting: string[]): PassReport['next'] {
    if (waiting.length > 0) return { dates: waiting, ms: quietMs }
    const written = Object.entries(agreement.notes).filter(([, note]) => note.written?.length)
    return written.length > 0 ? { dates: written.map(([date]) => date), ms: restMs } : null
  }

  /** `dates`: single notes, however old, beside what was edited here; null for a look through the whole folder. */
  async function round(open: OpenVault, planner: PassPlanner, dates: string[] | null): Promise<PassReport> {
    await readKnown(placeOf(open))
    const reading = dates ? null : await readNotes(open, known.marks, new Date())
    const single = await readSingle(open, dates ?? [], reading?.scan ?? [])
    // A folder that went away meanwhile looks as if it lacked its notes.
    if ((await checkVaultAccess(open.access)) === 'lost') throw new Error('the vault is out of reach')
    // The next planner may be somebody else's.
    if (!vault()) return nothingDone
    // On a phone, another one can be chosen at any time.
    const isAllNew = open.access === 'native' && reading !== null && reading.notes.length * 2 > reading.scan.length
    if (isAllNew && isOtherVault(agreement, reading.notes)) await keep({ notes: {} })

    const unread = new Map([...(reading?.failures ?? []), ...single.failures])
    const notes = [...(reading?.notes ?? []), ...single.notes]
    const scan = reading?.scan.toSorted() ?? settled.scan
    if (
      notes.length === 0 &&
      !agreement.missing &&
      sameEntries(settled.seen, [agreement, ...plansOf(planner)]) &&
      sameEntries(settled.scan, scan)
    )
      return { ...nothingDone, unread, next: nextLook([]) }

    const result = foldNotes({
      ...planner.now(),
      notes,
      scan: reading?.scan ?? null,
      agreement,
      now: new Date(),
    })
    if (result.retirements.length > 0 && !planner.mayRename()) {
      return { ...nothingDone, next: { dates: notes.map(({ date }) => date), ms: quietMs } }
    }
    const isStored = planner.take(result)
    const plans = plansOf(planner)
    const { restored, titleConflicts } = result
    // What the store has refused stands on the screen alone, and is folded again.
    if (!isStored) return { restored, titleConflicts, unread, unwritten: new Map(), next: null }
    await keep(result.agreement)
    if (reading) known = { ...known, marks: reading.marks }
    forgetUnseen(store, Object.keys(agreement.notes))
    const { unwritten, waiting } = await write(open, result)
    settled = unwritten.size + waiting.length > 0 ? nothingSettled : { seen: [agreement, ...plans], scan }
    return { restored, titleConflicts, unread, unwritten, next: nextLook(waiting) }
  }

  const inTurn = <Result>(work: () => Promise<Result>) => underLock('tolvane-vault-pass', work)

  return {
    /** Null while there is no vault to read. Only one window at a time is at work. */
    async run(planner: PassPlanner, dates: string[] | null): Promise<PassReport | null> {
      const open = vault()
      return open && mayWrite() ? inTurn(() => round(open, planner, dates)) : null
    },
    /** As the vault is to have it; null when there is no such note. */
    textOf(date: string): string | null {
      const agreed = agreement.notes[date]
      return agreed && (agreed.text !== null || agreed.planned) ? plannedTextOf(agreed) : null
    },
    /** After the user has shown a folder, with the settings of the one before. */
    async hasOtherNotes(settings: OpenVault['settings']): Promise<boolean> {
      const open = vault()
      if (!open) return false
      await readKnown(placeOf({ settings }))
      if (Object.keys(agreement.notes).length === 0) return false
      const { notes } = await readNotes(open, new Map(), new Date())
      return isOtherVault(agreement, notes) ?? !notes.some(({ date }) => agreement.notes[date])
    },
    forget: () =>
      inTurn(async () => {
        await clearAgreement()
        store.remove(turnKey)
        known = nothingKnown
        agreement = { notes: {} }
      }),
  }
}
