import fc from 'fast-check'
import { sameData } from '../../lib/canonicalJson'
// biome-ignore lint/style/noRestrictedImports: as below.
import type { SyncData } from '../../sync/merge/syncData'
// biome-ignore lint/style/noRestrictedImports: as below.
import { followRetiredChain, type RetiredTaskMap, recordRetirements } from '../../sync/retiredIds'
// biome-ignore lint/style/noRestrictedImports: as below.
import { redirectRetiredTaskLists } from '../../sync/retiredLists'
// biome-ignore lint/style/noRestrictedImports: as below.
import { emptyPlanner } from '../../sync/simulation/deeds.fixture'
// biome-ignore lint/style/noRestrictedImports: as below.
import type { Connection, Fate, Transport } from '../../sync/simulation/history.fixture'
// biome-ignore lint/style/noRestrictedImports: the planners meet as those of the sync's own simulation do.
import { sharedFile } from '../../sync/simulation/sharedFile.fixture'
import type { DailyNotes, Task, TombstoneMap } from '../../tasks'
// biome-ignore lint/style/noRestrictedImports: what is typed here is stored as the planner does it.
import { withDailyNote } from '../../tasks/dailyNotes'
import { foldNotes } from '../pass/foldNotes'
import { textToWrite, withWritten } from '../pass/noteTexts'
import type { Agreement, FoldResult, FoldSettings, ReadNote } from '../pass/passTypes'
import {
  days,
  type Lists,
  listDeeds,
  type Moment,
  type PlannerLists,
  projectDeeds,
  seriesDeeds,
  taskHeading,
  textDeeds,
  textOfDay,
} from './deeds.fixture'
import { type Folder, VaultProgram } from './vaultProgram.fixture'

// Two laptops with planner and vault, and a phone that has the planner alone. Planners meet by a sync, vaults by a program
// of their own. `vaultPlugin/simulation` puts the vault's plugin in between.

export const minute = 60_000
const start = Date.UTC(2026, 2, 10, 9)

export interface Done {
  device: number
  deed: string
  choice: number
  day: string
  /** In an editor, which saves later; else in the planner. */
  isInEditor: boolean
}

export type Step =
  | Done
  | { device: number; stopAfter: number; isRefused: boolean; meanwhile: Done | null }
  | { device: number; fate: Fate }
  | { device: number; carry: string }
  | { wait: number }

const device = fc.nat(2)
const day = fc.constantFrom(...days)
const choice = fc.nat(9)
const deed = (names: string[], isInEditor: boolean) =>
  fc.record({ device, deed: fc.constantFrom(...names), choice, day, isInEditor: fc.constant(isInEditor) })
const done = fc.oneof(
  deed(Object.keys(textDeeds), true),
  deed(Object.keys(textDeeds), false),
  deed(Object.keys(listDeeds), false),
)
export const never = 99
export const step: fc.Arbitrary<Step> = fc.oneof(
  { weight: 8, arbitrary: done },
  {
    weight: 6,
    arbitrary: fc.record({
      device,
      stopAfter: fc.constantFrom(never, never, never, 0, 1, 2, 3, 4),
      isRefused: fc.constantFrom(false, false, false, true),
      meanwhile: fc.option(done),
    }),
  },
  { weight: 4, arbitrary: fc.record({ device, fate: fc.constantFrom<Fate>('stored', 'stored', 'answer lost') }) },
  { weight: 4, arbitrary: fc.record({ device, carry: day }) },
  { weight: 3, arbitrary: fc.record({ wait: fc.constantFrom(3000, minute, 70 * minute) }) },
)
export const histories = (maxLength = 40) => fc.array(step, { maxLength, size: 'max' })
/** Among all else, tasks are made series. */
export const historiesWithSeries = fc.array(
  fc.oneof({ weight: 12, arbitrary: step }, { weight: 1, arbitrary: deed(Object.keys(seriesDeeds), false) }),
  { maxLength: 40, size: 'max' },
)
/** Odd, so that no two planners change a task at the same instant: each would keep its own copy. */
export const clocks = fc.tuple(
  ...Array.from({ length: 3 }, () => fc.constantFrom(0, 0, 0, 4001, -6001, 20 * 24 * 60 * minute + 3)),
)

const planDeeds: Record<string, (lists: PlannerLists, moment: Moment) => Partial<PlannerLists>> = {
  ...{ ...listDeeds, ...projectDeeds, ...seriesDeeds },
}

const wordsOf = (text: string) => text.match(/\bw\d+\b/g) ?? []

const settings: Omit<FoldSettings, 'device'> = {
  taskHeading,
  completionFormat: 'dataview',
  viewer: null,
  projectReference: () => null,
  projectOf: () => null,
}

class PageClosed extends Error {}

/** The name of a day's note. */
export const fileOf = (day: string) => `${day}.md`

export class Device {
  folder: Folder = new Map()
  met: Folder = new Map()
  protected typing = new Map<string, { text: string; at: number }>()
  protected agreement: Agreement = { notes: {} }
  protected edited = new Set<string>()
  /** By day, what tells an open page that a file has not changed. */
  private marks = new Map<string, string>()
  private connection: Connection
  state: SyncData = { ...emptyPlanner, deletedObsidianKeys: {}, retiredTaskIds: {} }
  /** How often the planner has written into the vault. */
  writes = 0

  constructor(
    private name: string,
    readonly hasVault: boolean,
    readonly now: () => number,
    transport: Transport,
  ) {
    this.connection = transport.connect({ now, data: () => this.state, take: data => this.take(data) })
  }

  private take(data: SyncData): void {
    const lists = data as SyncData & Lists
    this.state = { ...data, ...redirectRetiredTaskLists(lists, data.retiredTaskIds as RetiredTaskMap) }
  }

  protected change(changes: Partial<Lists> & SyncData): void {
    const before = this.state
    this.state = { ...before, ...changes }
    this.connection.noticeEdit(before, this.state)
  }

  /** Whether the user of this device sees it. */
  protected isSeen = (_choice: unknown): boolean => true

  private moment = (choice: number, word: string, day: string): Moment => ({
    now: new Date(this.now()),
    word,
    day,
    pick: choices => {
      const seen = choices.filter(this.isSeen)
      return seen[choice % seen.length]
    },
  })

  /** What the planner shows of a day. */
  protected textOf = (day: string) => textOfDay(this.state as SyncData & Lists, day)

  protected withTyped = (notes: DailyNotes, day: string, text: string, now: Date, base: string): DailyNotes =>
    withDailyNote(notes, day, text, now, base)

  do({ deed, choice, day, isInEditor }: Done, word: string): void {
    const moment = this.moment(choice, word, day)
    const change = (text: string) => textDeeds[deed]?.(text.split('\n'), moment).join('\n') ?? text
    const lists = this.state as SyncData & PlannerLists
    if (!textDeeds[deed]) this.change(planDeeds[deed]?.(lists, moment) ?? {})
    else if (!isInEditor || !this.hasVault) {
      const present = this.textOf(day)
      const text = change(present)
      if (text === present) return
      this.edited.add(day)
      this.change({ dailyNotes: this.withTyped(lists.dailyNotes, day, text, moment.now, present) })
    } else {
      const { text = this.textIn(day), at = this.now() } = this.typing.get(day) ?? {}
      this.typing.set(day, { text: change(text), at })
    }
  }

  /** Where the deed is done. */
  shown({ deed, isInEditor, day }: Done): string[] {
    if (!textDeeds[deed]) return this.taskTexts()
    const isHere = isInEditor && this.hasVault
    const typing = this.typing.get(day)?.text ?? this.textIn(day)
    return [isHere ? typing : this.textOf(day)]
  }

  /** Editors save some seconds after the last key, whatever the file holds by then. */
  saveTyped(isLate = (_at: number) => true): void {
    for (const [day, { text, at }] of this.typing) {
      if (!isLate(at)) continue
      this.typing.delete(day)
      if (text !== this.textIn(day)) this.folder.set(fileOf(day), { text, at: this.now() })
    }
  }

  private textIn = (day: string) => this.folder.get(fileOf(day))?.text ?? ''

  isTyping = (day: string) => this.typing.has(day)

  saveLate = () => this.saveTyped(at => Math.abs(this.now() - at) > 4000)

  private readFolder() {
    const files = days.flatMap(date => {
      const file = this.folder.get(fileOf(date))
      return file ? { date, ...file } : []
    })
    const notes = files.flatMap<ReadNote>(({ date, text, at }) =>
      this.marks.get(date) === `${at} ${text.length}` ? [] : { date, text, lastModified: new Date(at).toISOString() },
    )
    const scan = files.map(({ date }) => date)
    const unwritten = [...this.edited].filter(date => !scan.includes(date))
    const lastModified = new Date(this.now()).toISOString()
    notes.push(...unwritten.map(date => ({ date, text: null, lastModified })))
    return { notes, scan }
  }

  /** All that a pass is given of the planner. */
  protected planner() {
    const known = this.state as unknown as {
      deletedObsidianKeys: TombstoneMap
      deletedTaskIds: TombstoneMap
      retiredTaskIds: RetiredTaskMap
    }
    return { ...(this.state as SyncData & PlannerLists), ...known, settings: { ...settings, device: this.name } }
  }

  protected retired(retirements: FoldResult['retirements']) {
    const { deletedTaskIds, retiredTaskIds } = this.planner()
    const retiredAt = Object.fromEntries(
      retirements.flatMap(({ id, successor, retiredAt }) => (id === successor ? [] : [[id, retiredAt]])),
    )
    return {
      deletedTaskIds: { ...deletedTaskIds, ...retiredAt },
      retiredTaskIds: recordRetirements(retiredTaskIds, retirements),
    }
  }

  protected takeFolded({ tasks, unscheduledTasks, recycleBin, dailyNotes, deletedKeys, retirements }: FoldResult) {
    this.change({
      ...{ tasks, unscheduledTasks, recycleBin, dailyNotes },
      deletedObsidianKeys: { ...this.planner().deletedObsidianKeys, ...deletedKeys },
      ...this.retired(retirements),
    })
  }

  async pass(stopAfter = never, isRefused = false, meanwhile = () => {}): Promise<void> {
    if (!this.hasVault) return
    let turns = 0
    const wait = () => {
      if (turns++ < stopAfter) return
      this.marks.clear()
      throw new PageClosed()
    }
    const { notes, scan } = this.readFolder()
    wait()
    meanwhile()

    const result = foldNotes({ ...this.planner(), notes, scan, agreement: this.agreement, now: new Date(this.now()) })
    this.takeFolded(result)
    wait()
    this.agreement = result.agreement
    for (const { date, text, lastModified } of notes) {
      this.edited.delete(date)
      this.marks.set(date, `${Date.parse(lastModified)} ${text?.length}`)
    }
    for (const write of result.writes) {
      wait()
      const name = fileOf(write.date)
      const text = textToWrite(this.folder.get(name)?.text ?? null, write)
      if (text === undefined) this.marks.delete(write.date)
      if (text === undefined || isRefused) continue
      this.folder.set(name, { text, at: this.now() })
      this.writes++
      wait()
      this.agreement = withWritten(this.agreement, write, new Date(this.now()))
    }
  }

  /** What goes then may be an editor's older text. */
  isWriting = (day: string): boolean => this.edited.has(day) || this.agreement.notes[day]?.planned !== undefined

  meet = (fate: Fate) => this.connection.sync(fate, async () => {})

  private taskTexts(): string[] {
    const { tasks, unscheduledTasks, recycleBin, recurringTasks } = this.state as SyncData & PlannerLists
    return [...tasks, ...unscheduledTasks, ...recycleBin, ...recurringTasks].flatMap(({ title, notes = '' }) => [
      title,
      notes,
    ])
  }

  /** All texts that somebody can find here. */
  texts(): string[] {
    const notes = days.map(this.textOf)
    return [...this.taskTexts(), ...notes, ...this.files()]
  }

  files = () => days.map(this.textIn)

  /** Tasks that stand beside the series that was made of them. */
  besideSeries(): string[] {
    const { tasks, unscheduledTasks, recurringTasks } = this.state as SyncData & PlannerLists
    const ids = new Set([...tasks, ...unscheduledTasks].map(({ id }) => String(id)))
    const { retiredTaskIds } = this.planner()
    return recurringTasks.flatMap(({ madeOf }) =>
      madeOf && ids.has(followRetiredChain(retiredTaskIds, madeOf.id) ?? madeOf.id) ? madeOf.id : [],
    )
  }
}

export class World {
  protected now = start
  protected words = 0
  protected typed = new Set<string>()
  /** Of a task that two planners change at once, the later copy counts. */
  private ofTasks = new Set<string>()
  private planning = new Set<number>()
  /** Out of lines that somebody has deleted in an editor. */
  private deleted = new Set<string>()
  private acting = new Set<number>()
  protected cleared = new Set<string>()
  protected program = new VaultProgram()
  readonly devices: Device[]

  constructor(
    errors: readonly number[],
    makeDevice = (...parts: ConstructorParameters<typeof Device>) => new Device(...parts),
    private transport: Transport = sharedFile(),
  ) {
    this.devices = errors.map((error, index) =>
      makeDevice(String(index), index < 2, () => this.now + error, this.transport),
    )
  }

  protected do(done: Done): void {
    this.now += 1000
    const device = this.devices[done.device] as Device
    const word = `w${++this.words}`
    const before = new Set(device.shown(done).flatMap(wordsOf))
    device.do(done, word)
    const after = new Set(device.shown(done).flatMap(wordsOf))
    if (after.has(word)) this.typed.add(word)
    if (planDeeds[done.deed] || (done.deed === 'rename' && !done.isInEditor)) this.planning.add(done.device)
    // A title that loses to another goes into the notes of its task.
    if (planDeeds[done.deed] || done.deed === 'rename') this.ofTasks.add(word)
    this.acting.add(done.device)
    // Who goes on with a line before the editor has saved its deletion keeps it, and so does who goes on with an emptied text.
    const isEmptied = device.shown({ ...done, isInEditor: true })[0] === ''
    if (textDeeds[done.deed] && !done.isInEditor && (device.isTyping(done.day) || isEmptied))
      for (const other of after) this.deleted.delete(other)
    for (const other of before) {
      if (after.has(other)) continue
      this.cleared.add(other)
      if (done.deed === 'deleteLine' && done.isInEditor && !device.isWriting(done.day)) this.deleted.add(other)
    }
  }

  async live(history: readonly Step[]): Promise<void> {
    for (const step of history) {
      this.now += 500
      for (const device of this.devices) device.saveLate()
      if ('wait' in step) {
        for (const device of this.devices) device.saveTyped()
        this.now += step.wait
      } else if ('deed' in step) this.do(step)
      else if ('fate' in step) await this.devices[step.device]?.meet(step.fate).catch(() => {})
      else if ('carry' in step) this.carry(step.device, step.carry)
      else {
        const { device, stopAfter, isRefused, meanwhile } = step
        const between = () => meanwhile && this.do({ ...meanwhile, device })
        await this.devices[device]?.pass(stopAfter, isRefused, between).catch((error: unknown) => {
          if (!(error instanceof PageClosed)) throw error
        })
      }
    }
  }

  protected carry(index: number, day: string): void {
    const device = this.devices[index] as Device
    device.saveTyped()
    if (device.hasVault) this.program.carry(device.folder, device.met, fileOf(day))
  }

  /** Everything that has been written, by anybody. */
  protected writes(): number {
    return this.transport.writes() + this.program.carried + this.devices.reduce((sum, { writes }) => sum + writes, 0)
  }

  /** Answers after how many turns nobody writes any more. */
  async settle(maxTurns = 12): Promise<number> {
    // No editor waits for an hour with what was typed.
    for (const device of this.devices) device.saveTyped()
    for (let turn = 1; turn <= maxTurns; turn++) {
      const before = this.writes()
      for (const [index, device] of this.devices.entries()) {
        this.now += 61 * minute
        for (const day of days) this.carry(index, day)
        await device.pass()
        await device.meet('stored')
      }
      if (this.writes() === before) return turn
    }
    return Number.POSITIVE_INFINITY
  }

  faults(): string[] {
    const [first, second] = this.devices as [Device, Device]
    const words = new Set([...this.program.copies, ...this.devices.flatMap(device => device.texts())].flatMap(wordsOf))
    const lost = [...this.typed]
      .filter(
        word => !words.has(word) && !this.cleared.has(word) && !(this.ofTasks.has(word) && this.planning.size > 1),
      )
      .map(word => `lost: ${word}`)
    const twice = first.files().flatMap(text => {
      // A task is one whatever its line says of it; other lines that were changed on both sides stay as both.
      const lines = text.split('\n').flatMap(line => (line.startsWith('- [') ? wordsOf(line).slice(0, 1) : line || []))
      return lines.filter((line, index) => lines.indexOf(line) !== index).map(line => `twice: ${line}`)
    })
    // What two have changed at once may bring a line back.
    const titles = [...(first.state.tasks as Task[]), ...(first.state.unscheduledTasks as Task[])].map(
      ({ title }) => title,
    )
    const present = new Set([...first.files(), ...titles].flatMap(wordsOf))
    const back = [...this.deleted]
      .filter(word => this.acting.size === 1 && present.has(word))
      .map(word => `back: ${word}`)
    const different = sameData(first.files(), second.files()) ? [] : ['different files']
    const tasksOf = ({ state }: Device) =>
      [...(state.tasks as Task[]), ...(state.unscheduledTasks as Task[])]
        .map(({ id, title, completed, date, startTime }) =>
          [id, title, completed, date ?? '', startTime ?? ''].join(' '),
        )
        .sort()
    const plans = this.devices.map(tasksOf)
    const others = plans
      .slice(1)
      .flatMap((list, index) => (sameData(list, plans[0]) ? [] : [`other plans: ${index + 1}`]))
    const beside = this.devices.flatMap(device => device.besideSeries()).map(id => `beside its series: ${id}`)
    return [...lost, ...twice, ...back, ...different, ...others, ...beside]
  }
}
