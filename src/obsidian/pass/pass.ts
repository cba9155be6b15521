import { sameEntries } from '../../lib/sameEntries'
import { mayWrite } from '../../platform/localStore'
import { underLock } from '../../platform/locks'
import type { TextStore } from '../../platform/textStore'
import { isDailyNote } from '../../vaultText/lines/noteLines'
import type { OpenVault } from '../access/changeNote'
import type { VaultSettings } from '../access/noteFiles'
import type { Bridge } from '../bridge/pluginPass'
import { placeOfNotes } from '../leftFolder'
import { forgetUnseen } from '../unseenNotes'
import { createFolderNotes } from './folderNotes'
import { foldInPieces } from './foldInPieces'
import { foldNotes } from './foldNotes'
import { holdAgreement } from './heldAgreement'
import { linelessTasks } from './linelessTasks'
import { plannedTextOf } from './noteTexts'
import { isOtherFolder } from './otherVault'
import type { PassPlanner } from './passPlanner'
import type { NotesWay, PassReport } from './passTypes'
import { readNotes } from './readNotes'

// One round: read what is new, fold it into the planner in one turn, save, and write what the notes lack. It may break off
// anywhere: the next one comes to the same.

interface PassParts {
  store: TextStore
  /** Null while there is no access. */
  vault(): OpenVault | null
  settings(): VaultSettings
  bridge: Pick<Bridge, 'way' | 'startOver'>
}

/** Whoever types goes first. */
const typingMs = 3000

const nothingDone: PassReport = {
  ...{ isWhole: false, restored: [], titleConflicts: [], next: null },
  ...{ unread: new Map(), unwritten: new Map() },
}
const nothingSettled = { seen: [] as unknown[], scan: [] as string[] }

function plansOf(planner: PassPlanner): unknown[] {
  const { tasks, unscheduledTasks, recycleBin, dailyNotes } = planner.now()
  return [tasks, unscheduledTasks, recycleBin, dailyNotes]
}

export function createPass({ store, vault, settings, bridge }: PassParts) {
  const agreement = holdAgreement(store)
  const folder = createFolderNotes({ store, agreement, vault })
  /** What the last round has left. Out of the very same, the next one would make the same. */
  let settled = nothingSettled

  async function follow(place: VaultSettings): Promise<void> {
    if (!(await agreement.follow(placeOfNotes(place)))) return
    folder.forgetMarks()
    if (Object.keys(agreement.now().notes).length === 0) bridge.startOver()
  }

  /** `dates`: single notes, however old, beside what was edited here; null for a look at all of them. */
  async function round(way: NotesWay, planner: PassPlanner, dates: string[] | null): Promise<PassReport> {
    await follow(settings())
    planner.settlePerson(agreement.now().notes)
    const news = await way.read(dates)
    if (!news) return { ...nothingDone, trouble: way.trouble(), next: way.next([]) }
    const { notes, failures: unread } = news
    const scan = news.scan?.toSorted() ?? settled.scan
    if (
      notes.length === 0 &&
      !agreement.now().missing &&
      sameEntries(settled.seen, [agreement.now(), ...plansOf(planner)]) &&
      sameEntries(settled.scan, scan)
    ) {
      news.settle()
      return { ...nothingDone, isWhole: true, unread, next: way.next([]) }
    }

    const input = () => ({
      ...planner.now(),
      notes,
      scan: news.scan,
      agreement: agreement.now(),
      now: new Date(),
    })
    const [plans, isOpen] = [plansOf(planner), vault() !== null]
    const isSame = () => sameEntries(plans, plansOf(planner))
    const folded = await foldInPieces(input(), isSame)
    // The next planner may be somebody else's.
    if (isOpen && !vault()) return nothingDone
    // Out of the lists as they are in this turn.
    const result = folded && isSame() ? folded : foldNotes(input())
    if (result.newIds.length > 0 && !planner.mayRename()) {
      return { ...nothingDone, next: { dates: notes.map(({ date }) => date), ms: typingMs } }
    }
    const isStored = planner.take(result)
    const taken = plansOf(planner)
    const { restored, titleConflicts } = result
    // What the store has refused stands on the screen alone, and is folded again.
    if (!isStored) return { ...nothingDone, restored, titleConflicts, unread }
    await agreement.keep(result.agreement)
    news.settle()
    forgetUnseen(store, Object.keys(agreement.now().notes))
    const { unwritten, waiting } = await way.write(result.writes)
    settled = unwritten.size + waiting.length > 0 ? nothingSettled : { seen: [agreement.now(), ...taken], scan }
    const next = way.next(waiting)
    return { isWhole: true, restored, titleConflicts, unread, unwritten, trouble: way.trouble(), next }
  }

  const inTurn = <Result>(work: () => Promise<Result>) => underLock('tolvane-vault-pass', work)

  return {
    /** Null while there is no vault to read. Only one window at a time is at work. */
    async run(planner: PassPlanner, dates: string[] | null): Promise<PassReport | null> {
      if (!mayWrite() || planner.isWaiting()) return null
      return inTurn(async () => {
        // Taken before the turn, another folder of the vault would pass for the one that is set by now.
        const open = vault()
        const way = bridge.way(agreement, planner) ?? (open && folder.way(open))
        return way && round(way, planner, dates)
      })
    },
    /** As the vault is to have it; null when there is no such note. */
    textOf(date: string): string | null {
      const agreed = agreement.now().notes[date]
      return agreed && (agreed.text !== null || agreed.planned) ? plannedTextOf(agreed) : null
    },
    /** Whether the folder has a daily note beside these. */
    hasNoteBeside: (made: string[]) =>
      Object.entries(agreement.now().notes).some(
        ([date, { text }]) => isDailyNote(date) && text !== null && !made.includes(date),
      ),
    linelessTasks: (planner: PassPlanner) => linelessTasks(agreement.now(), planner.now()),
    /** After the user has shown a folder, with the settings of the one before. */
    async hasOtherNotes(settings: OpenVault['settings']): Promise<boolean> {
      const open = vault()
      if (!open) return false
      await follow(settings)
      if (Object.keys(agreement.now().notes).length === 0) return false
      const now = new Date()
      return isOtherFolder(agreement.now(), await readNotes(open, new Map(), now), now)
    },
    forget: () =>
      inTurn(async () => {
        await agreement.forget()
        folder.forgetMarks()
      }),
  }
}
