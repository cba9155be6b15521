/*
 * Plays out how two devices of one account are used and synced, and checks that no typed word gets
 * lost. `Life.do` carries out a deed on one side: it reads the stored texts, changes them and
 * saves them through the window, while `Words` notes what was typed and deleted. `sync` and `lend`
 * let a device meet the service, and `comeToRest` compares both sides and looks for the words.
 * Within the deeds, `choice` and a counted clock stand in for chance and real time.
 */
import { expect } from 'vitest'
import { Device, Service, Window } from '../accounts/accountSync.fixture'
import { isSyncedKey, type SyncedKey, type SyncedPayload } from '../accounts/syncedKeys'
import type { JournalMeta, PeriodNotes } from '../calm/calmRecords'
import { buildJournalEntries } from '../calm/journal/journalEntries'
import { withDeletedEntry, withPatchedEntry, withSavedEntry, withSavedNote } from '../calm/journal/noteChanges'
import { withPeriodNote } from '../calm/plans/planChanges'
import { stampAfter } from '../lib/mergeStamp'
import { type DailyNotes, dailyNoteText } from '../tasks'
import { withDailyNote } from '../tasks/dailyNotes'

// Two devices of one account, on which words are typed. At the end, all that nobody has deleted have to be there.

const taskLists = ['dar-adarave-tasks', 'dar-adarave-unscheduled', 'dar-adarave-recycle-bin'] as const
const repeated = 'dar-adarave-recurring-tasks'
const deletedIds = 'dar-adarave-deleted-task-ids'
const journal = 'hush-journal-meta'
const lookBacks = 'hush-period-notes'
const days = 'dar-adarave-daily-notes'
const day = '2025-03-04'

/**
 * One loose shape for tasks, series and plans, with just the fields that the deeds touch.
 */
interface Item {
  id: string
  title: string
  lastModified?: string
  updatedAt?: string
  deletedAt?: string
  notes?: string
  description?: string
  subtasks?: { id: string; title: string }[]
}
/**
 * `madeOf` keeps the task as it was when it began to repeat, and 'repeat it no more' puts it back
 * from there.
 */
interface Series extends Item {
  madeOf: Pick<Item, 'id' | 'notes' | 'subtasks'>
}

/**
 * Searches the JSON text, so nested fields and keys are covered as well. All digits are taken: w1
 * is not found in w12.
 */
const wordsIn = (value: unknown): string[] => JSON.stringify(value).match(/w\d+/g) ?? []

/** What a user finds again in diary, look backs, tasks and plans. */
function shownWords(payload: SyncedPayload): Set<string> {
  // Day notes and diary are searched as the journal would show them, so a word that is stored but
  // not shown counts as missing. The others are searched as raw text.
  const { [days]: notes = '{}', [journal]: meta = '{}', ...others } = payload
  return new Set(wordsIn([buildJournalEntries(JSON.parse(notes), JSON.parse(meta)), others]))
}

/** What a user sees and can change. `choice` says of which record, and where in its text. */
function openPlanner(device: Device, window: Window, words: Words, now: Date, choice: number) {
  // A key that isn't stored is parsed as 'null', so it gives `empty` just as a stored null does.
  const read = <T>(key: SyncedKey, empty: T): T => JSON.parse(device.texts.get(key) ?? 'null') ?? empty
  const save = (key: SyncedKey, value: unknown) => window.save(key, JSON.stringify(value))
  // With three items, a choice of 7 picks index 1. With none the index is NaN and the result
  // undefined, and the deeds then do nothing.
  const pick = <T>(items: T[]): T | undefined => items[choice % items.length]

  // Only digits, so a title made of it is not taken for a typed word.
  const id = `${now.getTime()}`
  const meta = read<JournalMeta>(journal, {})
  const notes = read<DailyNotes>(days, {})
  const entry = pick(buildJournalEntries({}, meta))
  const saveEntry = (key: string, text: string) =>
    save(journal, withSavedEntry(meta, key, { legacy: false, date: day, text }, now))

  const lists = taskLists.map(key => read<Item[]>(key, []))
  // The recycle bin is among the lists, so a deed can also meet a task that was binned before.
  const task = pick(lists.flat())
  /** From now on the task is like this, in one of the lists. */
  function place(next: Item, list = lists.findIndex(items => items.some(item => item.id === next.id))) {
    // Made from the clock and the last stamp together, since the clock of a device may be wrong.
    const lastModified = stampAfter(now, task?.lastModified)
    // All three lists are written. The task is taken out of each and put at the end of the one at
    // index `list`, so it can't stand in two. With -1 no index fits, and it is gone from all.
    taskLists.forEach((key, at) => {
      const others = (lists[at] ?? []).filter(item => item.id !== next.id)
      save(key, at === list ? [...others, { ...next, lastModified }] : others)
    })
    // A deletion needs this stamp for its own record.
    return lastModified
  }
  const planKey: SyncedKey = choice % 2 ? 'dar-adarave-goals' : 'dar-adarave-projects'
  const plans = read<Item[]>(planKey, [])
  const plan = pick(plans)
  const changePlan = (changed: Item, fields: Partial<Item>) =>
    save(
      planKey,
      plans.map(item => (item === changed ? { ...changed, ...fields, updatedAt: now.toISOString() } : item)),
    )

  return {
    ...{ words, now, id, choice, read, save, saveEntry, place, changePlan },
    ...{ meta, notes, entry, task, planKey, plans, plan },
  }
}
type Planner = ReturnType<typeof openPlanner>

/**
 * Each deed works on a planner that was just read from the device. One that finds no record to
 * change leaves everything as it is. `satisfies` checks the functions but keeps their names, of
 * which `Deed` is made.
 */
const does = {
  'write an entry': ({ id, words, saveEntry }) => saveEntry(`entry:${id}`, words.write('', 0)),
  'write more into an entry': ({ entry, words, choice, saveEntry }) =>
    entry && saveEntry(entry.id, words.write(entry.text, choice)),
  'comment on an entry'({ entry, id, now, words, meta, save }) {
    if (!entry) return
    const comments = { ...entry.comments, [id]: { id, text: words.write('', 0), createdAt: now.toISOString() } }
    save(journal, withPatchedEntry(meta, entry.id, { comments, updatedAt: stampAfter(now, entry.updatedAt) }))
  },
  'delete an entry'({ entry, words, meta, now, save }) {
    if (!entry) return
    // The whole entry is searched, so the words of its comments are given up with it.
    words.delete(entry)
    save(journal, withDeletedEntry(meta, entry.id, now))
  },
  'write into the day'({ notes, words, choice, meta, now, save }) {
    const text = words.write(dailyNoteText(notes[day]), choice)
    // The text of a day is kept twice, in the daily notes and in the journal, so this deed and the
    // next write both.
    save(days, withDailyNote(notes, day, text, now))
    save(journal, withSavedNote(meta, day, text, {}, now))
  },
  'delete the day'({ notes, words, meta, now, save }) {
    words.delete(dailyNoteText(notes[day]))
    save(days, withDailyNote(notes, day, '', now))
    save(journal, withDeletedEntry(meta, day, now))
  },
  'look back'({ read, words, choice, now, save }) {
    const periods = read<PeriodNotes>(lookBacks, {})
    const period = choice % 2 ? '2025' : '2025-03'
    save(lookBacks, withPeriodNote(periods, period, words.write(periods[period]?.text ?? '', choice), now))
  },
  plan({ id, choice, now, place, planKey, plans, save }) {
    // Index 0 or 1: a new task is scheduled or not, but never begins in the bin.
    place({ id: `task-${id}`, title: id }, choice % 2)
    save(planKey, [...plans, { id: `plan-${id}`, title: id, updatedAt: now.toISOString() }])
  },
  'write notes': ({ task, words, choice, place }) =>
    task && place({ ...task, notes: words.write(task.notes ?? '', choice, task.id) }),
  'add a step'({ task, id, words, place }) {
    if (!task) return
    // The word is noted under the task's id, so it goes when the task is deleted for good.
    const step = { id, title: words.write('', 0, task.id) }
    place({ ...task, subtasks: [...(task.subtasks ?? []), step] })
  },
  rename: ({ task, id, place }) => task && place({ ...task, title: id }),
  // Clearing `deletedAt` lets the same deed bring a task back from the bin.
  move: ({ task, choice, place }) => task && place({ ...task, deletedAt: undefined }, choice % 2),
  // No word is given up here: the bin is searched like the other lists.
  bin: ({ task, now, place }) => task && place({ ...task, deletedAt: now.toISOString() }, 2),
  'delete for good'({ task, words, read, place, save }) {
    if (!task) return
    // Marks the task and not just its present words, because the other device may have written
    // into it without this one knowing.
    words.deleteRecord(task.id)
    // It may have them from a series.
    words.delete(task)
    // `place` runs while this object is built: it takes the task out of the lists and gives the
    // stamp for the deletion.
    save(deletedIds, { ...read(deletedIds, {}), [task.id]: place(task, -1) })
  },
  'repeat it'({ task, id, read, place, save }) {
    if (!task) return
    const { notes = '', subtasks = [], lastModified } = task
    const series = {
      id: `series-${id}`,
      title: id,
      notes,
      subtasks,
      lastModified,
      madeOf: { id: task.id, notes, subtasks },
    }
    // The task is deleted for the sync but not in `words`: its words now stand in the series and
    // must still be found.
    save(deletedIds, { ...read(deletedIds, {}), [task.id]: place(task, -1) })
    save(repeated, [...read<Item[]>(repeated, []), series])
  },
  'write into a series'({ words, choice, now, read, save }) {
    const all = read<Series[]>(repeated, [])
    const series = all[choice % all.length]
    if (!series) return
    // Noted under the id of the series, not that of the task from which it was made.
    const notes = words.write(series.notes ?? '', choice, series.id)
    const lastModified = stampAfter(now, series.lastModified)
    save(repeated, all.with(choice % all.length, { ...series, notes, lastModified }))
  },
  /** The task returns as it was. What was written into the series since then waits in the recycle bin. */
  'repeat it no more'({ id, words, choice, now, read, save }) {
    const all = read<Series[]>(repeated, [])
    const series = all[choice % all.length]
    if (!series) return
    const { madeOf, notes, subtasks } = series
    // From now on, deleting the task for good also gives up the words that were written into the
    // series.
    words.noteUndone(series.id, madeOf.id)
    const deletions = read<Record<string, string>>(deletedIds, {})
    // `lastModified` comes last, so `madeOf` can't replace it. It builds on the stamp of the
    // task's deletion, so that the return can count as the later change.
    const task = { title: id, ...madeOf, lastModified: stampAfter(now, deletions[madeOf.id]) }
    const at = now.toISOString()
    const copy = { id: `copy-${id}`, title: id, notes, subtasks, lastModified: at, deletedAt: at }
    // The task returns to the scheduled list, wherever it was before.
    const [scheduled, , bin] = taskLists
    save(scheduled, [...read<Item[]>(scheduled, []), task])
    save(bin, [...read<Item[]>(bin, []), copy])
    // The older deletion of the task stays in the record beside that of the series.
    save(deletedIds, { ...deletions, [series.id]: stampAfter(now, series.lastModified) })
    save(
      repeated,
      all.filter(other => other !== series),
    )
  },
  'describe a plan': ({ plan, words, choice, changePlan }) =>
    plan && changePlan(plan, { description: words.write(plan.description ?? '', choice, plan.id) }),
  'rename a plan': ({ plan, id, changePlan }) => plan && changePlan(plan, { title: id }),
  'count a habit': ({ choice, save }) => save('dar-adarave-habit-logs', { [day]: { water: choice } }),
  'change the profile': ({ id, now, save }) => save('hush-profile', { nickname: id, updatedAt: now.toISOString() }),
} satisfies Record<string, (planner: Planner) => unknown>
export type Deed = keyof typeof does
export const deeds = Object.keys(does) as Deed[]

/** Each word that was typed is another one. */
class Words {
  /** By word, the task or plan into which it was written. */
  private recordOf = new Map<string, string>()
  /**
   * Holds words and ids of records side by side; `isDeleted` looks for either.
   */
  private deleted = new Set<string>()
  /** By series that was undone, the task with which its words go from then on. */
  private undone = new Map<string, string>()

  /** Into a text: behind one of its lines, in a line of its own, or in place of one. */
  write(text: string, choice: number, record = ''): string {
    // The size serves as the next number. Nothing is ever taken out of `recordOf`, so no word
    // comes twice.
    const word = `w${this.recordOf.size}`
    this.recordOf.set(word, record)
    const lines = text.split('\n')
    const at = choice % lines.length
    if (choice % 7 === 6) {
      this.delete(lines[at])
      return lines.with(at, word).join('\n')
    }
    // On the lines a and b, choice 3 writes behind b, and choice 2 puts a new line between them.
    // An empty text is one empty line; `trim` removes the break or blank that is left before the
    // word.
    return (choice % 2 ? lines.with(at, `${lines[at]} ${word}`) : lines.toSpliced(at + 1, 0, word)).join('\n').trim()
  }

  delete(text: unknown): void {
    for (const word of wordsIn(text)) this.deleted.add(word)
  }

  deleteRecord(id: string): void {
    this.deleted.add(id)
  }

  noteUndone(series: string, task: string): void {
    this.undone.set(series, task)
  }

  isDeleted(word: string): boolean {
    // A word is given up if it was deleted itself, if its record was, or if its series was undone
    // and the task that returned was deleted.
    const record = this.recordOf.get(word) ?? ''
    return [word, record, this.undone.get(record) ?? ''].some(name => this.deleted.has(name))
  }

  missingIn(payload: SyncedPayload): string[] {
    const present = shownWords(payload)
    return [...this.recordOf.keys()].filter(word => !present.has(word) && !this.isDeleted(word))
  }
}

/**
 * Holds nothing that looks like a typed word, so it can't hide a loss.
 */
const plansOfBob: SyncedPayload = { 'dar-adarave-unscheduled': '[{"id":"bob","title":"Fish"}]' }

export type Answer = 'merge' | 'cloud'
type Side = 0 | 1

export class Life {
  private service = new Service()
  private devices = [new Device(), new Device()] as const
  /**
   * Both windows are connected to the one service. Fields are set up in order, so this one has to
   * stand below `service` and `devices`.
   */
  private windows = this.devices.map(
    device =>
      new Window(
        device,
        this.service.connect(() => 'answered'),
      ),
  )
  private words = new Words()
  private minute = 0

  /** `clocks`: by how many milliseconds each is wrong. */
  constructor(private clocks: [number, number]) {
    this.service.put('bob', plansOfBob)
    // Both devices begin without an account, so deeds done before the first `sync` can meet other
    // plans there.
    for (const window of this.windows) window.sync.openAsGuest()
  }

  private windowOf = (side: Side) => this.windows[side] as Window
  private plansOf = (side: Side): SyncedPayload =>
    Object.fromEntries([...this.devices[side].texts].filter(([key]) => isSyncedKey(key)))

  do(side: Side, deed: Deed, choice: number): void {
    // Each deed comes a minute after the last one, on whichever side. The first is at 09:01 UTC;
    // with a clock that is 120000 ms slow, the second is stamped 09:00 and so seems the older one.
    const now = new Date(Date.UTC(2025, 2, 4, 9) + ++this.minute * 60_000 + this.clocks[side])
    does[deed](openPlanner(this.devices[side], this.windowOf(side), this.words, now, choice))
  }

  /** The device meets its account, at first or after a time without a network. */
  async sync(side: Side, answer: Answer): Promise<void> {
    const { view, sync } = this.windowOf(side)
    // Opening comes once, until the window is hydrated; after that a pull is enough.
    await (view.hydrated ? sync.pull() : sync.open('ann'))
    if (view.conflict) await this.answer(side, answer)
    await sync.push()
  }

  private async answer(side: Side, answer: Answer): Promise<void> {
    const resolve = () => this.windowOf(side).sync.resolveConflict(answer)
    // A merge has no excuse for a loss: a word that it drops is found missing in `comeToRest`.
    // With 'cloud' the device gives up its own state, and that is checked at once.
    if (answer === 'merge') await resolve()
    else await this.giveUp(side, resolve)
  }

  /** What is only on this device goes from it: it has to be in a file. */
  private async giveUp(side: Side, step: () => Promise<unknown>): Promise<void> {
    const device = this.devices[side]
    const before = shownWords(this.plansOf(side))
    // Emptied first, so that only files written during this step count.
    device.files = []
    await step()
    const present = shownWords(this.service.payload('ann'))
    // Lost is what was shown on the device, isn't in the account afterwards and wasn't deleted by
    // a deed.
    const lost = [...before].filter(word => !present.has(word) && !this.words.isDeleted(word))
    const saved = new Set(wordsIn(device.files.map(file => file.content)))
    expect(lost.filter(word => !saved.has(word))).toEqual([])
    // The file has them now, so `comeToRest` must not expect them in the planner.
    this.words.delete(lost)
  }

  /** Somebody else uses the device for a while. */
  async lend(side: Side): Promise<void> {
    const { sync, view } = this.windowOf(side)
    const signOut = () =>
      sync.signOut(
        async () => true,
        async () => {},
      )
    // A device that has not met its account yet has nobody to sign out, and its plans are given up
    // in the next step.
    if (view.hydrated) await this.giveUp(side, signOut)
    await this.giveUp(side, async () => {
      await sync.open('bob')
      await sync.resolveConflict('cloud')
    })
    // Compares all synced keys, so nothing of the first account may be left for the second.
    expect(this.plansOf(side)).toEqual(plansOfBob)
    await signOut()
    await this.sync(side, 'merge')
  }

  async comeToRest() {
    // Several rounds are needed: what side 1 pushes last reaches side 0 only in the next one,
    // where the merge may leave something new to push.
    for (let round = 0; round < 3; round++) for (const side of [0, 1] as const) await this.sync(side, 'merge')
    const [one, other] = [this.plansOf(0), this.plansOf(1)]
    // Once both are equal, looking for the words on one side is enough.
    expect(one).toEqual(other)
    expect(this.words.missingIn(one)).toEqual([])
  }
}
