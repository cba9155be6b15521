/*
 * Random deeds, syncs and vault passes are played on three devices, and what each then shows is
 * searched for words that somebody else typed. A planner's state holds the notes of everybody; a
 * device narrows them by its reader where it shows, types or folds, and puts the result back among
 * the rest. The household books a typed word to its person only once that device shares. Devices
 * therefore have to share before the deeds that are to be judged, and to settle before the checks.
 */
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
// biome-ignore lint/style/noRestrictedImports: the data of a planner, as its sync has them.
import type { SyncData } from '../../sync/merge/syncData'
import { everybodysReader, type NotesReader, seenNotes, type Task, textBeside, withSeenNotes } from '../../tasks'
// biome-ignore lint/style/noRestrictedImports: what is typed here is stored as the planner does it.
import { withTypedNote } from '../../tasks/ownNotes'
import { claimNotes } from '../pass/claimNotes'
import type { FoldResult } from '../pass/passTypes'
import { vaultReaderFor } from '../vaultPerson'
import { days, type Lists, textDeeds, textOfDay } from './deeds.fixture'
import { clocks, Device, type Done, fileOf, histories, step, World } from './world.fixture'

// Ann and Bo have a laptop with a vault each, and the kitchen has a tablet. Nobody carries notes from vault to vault.

const people = ['ann', 'bo']

class PersonsDevice extends Device {
  readonly person: string | undefined
  private reader: NotesReader = everybodysReader

  constructor(...[name, ...parts]: ConstructorParameters<typeof Device>) {
    super(name, ...parts)
    // The name is the device's index as text: '0' is Ann, '1' is Bo, and '2' finds nobody, so the
    // kitchen's person is undefined.
    this.person = people[Number(name)]
    // This and withTyped replace fields that the base class has set, so they must follow super.
    // They look up the reader at each call, so that share() also takes effect in the middle of a
    // history.
    this.textOf = day =>
      textOfDay({ ...this.lists(), dailyNotes: seenNotes(this.lists().dailyNotes, this.reader) }, day)
    this.withTyped = (notes, day, text, now, base) =>
      withTypedNote(notes, day, text, { reader: this.reader, now, base })
  }

  /**
   * A task without a list of assignees is everybody's. The kitchen looks for 'undefined', which is
   * neither person, so its deeds pick from unassigned tasks.
   */
  protected override isSeen = (choice: unknown): boolean => {
    const people = (choice as Partial<Task>)?.assignedUserSyncIds
    return !people || people.includes(String(this.person))
  }

  private lists = () => this.state as SyncData & Lists
  private vault = () => vaultReaderFor(this.reader.users[0] ?? null)

  /** Until then, it knows everybody's notes alone, as earlier versions do. */
  share(): void {
    // Without a person, the kitchen keeps the reader it began with.
    if (this.person) this.reader = { users: [this.person], isShared: true }
  }

  protected override planner() {
    const planner = super.planner()
    const [user] = this.reader.users
    const notes = user
      ? claimNotes(planner.dailyNotes, this.agreement.notes, user, new Date(this.now()))
      : planner.dailyNotes
    // Claimed notes go into the state before the fold, since takeFolded later starts from what the
    // state holds. The same object back means that there is nothing to store.
    if (notes !== planner.dailyNotes) this.change({ dailyNotes: notes })
    const others = new Set(people.filter(person => person !== user))
    const settings = user ? { ...planner.settings, viewer: user, others } : planner.settings
    return { ...planner, settings, dailyNotes: seenNotes(notes, this.vault()) }
  }

  /**
   * The fold was given only the notes that this vault sees. Its result would replace all notes in
   * the state, and the other person's would be gone, so it is first put back into the whole.
   */
  protected override takeFolded(result: FoldResult) {
    const notes = this.lists().dailyNotes
    const dailyNotes = withSeenNotes(notes, seenNotes(notes, this.vault()), result.dailyNotes, this.vault())
    super.takeFolded({ ...result, dailyNotes })
  }

  /** What this device shows of the days, and its vault. */
  seen = () => [
    ...days.flatMap(day => [this.textOf(day), textBeside(this.lists().dailyNotes, day, this.reader)]),
    ...this.files(),
  ]
}

class Household extends World {
  private typedBy = new Map<string, string | undefined>()
  private sharing = new Set<number>()
  private ofAll = new Set<string>()

  constructor(errors: readonly number[]) {
    super(errors, (...parts) => new PersonsDevice(...parts))
  }

  /**
   * The base class would take the file to the other vault, where its words would count as read by
   * a stranger. Here a carry only makes all editors save.
   */
  protected override carry(): void {
    for (const device of this.devices) device.saveTyped()
  }

  protected override do(done: Done): void {
    super.do(done)
    // The base class has already counted up, so this is the word of the deed just done, w1 for the
    // first. A deed that left no new word is not in `typed`.
    const word = `w${this.words}`
    if (this.sharing.has(done.device) && this.typed.has(word)) this.typedBy.set(word, people[done.device])
    // The kitchen is the last device. While Bo has yet to share, the set has 2 of 3 and its words
    // do not count; after share(1) they do.
    const isForAll = done.device === this.devices.length - 1 && this.sharing.size === this.devices.length
    if (isForAll && this.typed.has(word)) this.ofAll.add(word)
  }

  share(...indexes: number[]): void {
    for (const index of indexes) {
      this.sharing.add(index)
      ;(this.devices[index] as PersonsDevice).share()
    }
  }

  /** What the kitchen says once nobody has an earlier version stays there. */
  hidden(): string[] {
    const kitchen = this.devices.at(-1) as PersonsDevice
    // Whole words are compared, so that w1 is not found in w12.
    const words = new Set(kitchen.seen().join('\n').split(/\W+/))
    return [...this.ofAll].filter(word => !this.cleared.has(word) && !words.has(word))
  }

  /** Whose words somebody else can read, and what nobody can find any more. */
  strangers(): string[] {
    return (this.devices as PersonsDevice[]).flatMap(device => {
      const words = device.seen().flatMap(text => text.match(/\bw\d+\b/g) ?? [])
      return words.flatMap(word => {
        // Words from before sharing, and those of the kitchen, have no owner and are passed over.
        // If Ann typed w7 and Bo's device shows it, that is a fault.
        const owner = this.typedBy.get(word)
        return owner && owner !== device.person ? `${owner}’s ${word} is read by ${device.person ?? 'all'}` : []
      })
    })
  }
}

const runs = randomRuns(300)
/** A task that came from a line before then is everybody's, whoever changes it. */
const isOfText = ({ deed }: Done) => deed in textDeeds && deed !== 'addTask'
/**
 * A pass can have a deed in its `meanwhile`, which is judged like any other. Steps without a deed
 * stay.
 */
const ofTexts = step.filter(taken => {
  const done = 'deed' in taken ? taken : 'meanwhile' in taken ? taken.meanwhile : null
  return !done || isOfText(done)
})

it(
  'keeps the notes of each to them, whoever else has a vault',
  async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const histories = (maxLength: number) => fc.array(ofTexts, { maxLength, size: 'max' })
    const property = fc.asyncProperty(
      clocks,
      histories(15),
      histories(15),
      histories(30),
      async (errors, before, meanwhile, after) => {
        const household = new Household(errors)
        await household.live(before)
        // Bo's laptop gets the new version later.
        household.share(0, 2)
        await household.live(meanwhile)
        household.share(1)
        await household.live(after)
        expect(await household.settle()).toBeLessThan(12)
        expect([household.strangers(), household.hidden()]).toEqual([[], []])
        // Other faults do not count here: faults() also compares the files of both laptops, which
        // may well differ when nothing carries them.
        expect(household.faults().filter(fault => fault.startsWith('lost'))).toEqual([])
      },
    )
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 300,
)

it(
  'keeps the tasks of each to them, also those of a line that both have',
  async () => {
    const property = fc.asyncProperty(clocks, histories(), async (errors, history) => {
      const household = new Household(errors)
      household.share(0, 1, 2)
      // Deeds begin with w1, so w0 has no owner and both may read it.
      for (const { folder, now } of household.devices.slice(0, 2))
        for (const day of days) folder.set(fileOf(day), { text: '- [ ] w0\n- [ ] Gym', at: now() })
      // Two who change it before their planners have met share one task.
      for (const device of household.devices) {
        // The first meeting fetches what earlier devices have stored, the pass folds the lines
        // beside it, and the second hands on the outcome. Bo's pass thus comes after Ann's has
        // been shared.
        await device.meet('stored')
        await device.pass()
        await device.meet('stored')
      }
      await household.live(history)
      expect(await household.settle()).toBeLessThan(12)
      expect(household.strangers()).toEqual([])
      expect(household.faults().filter(fault => fault.startsWith('lost'))).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 300,
)
