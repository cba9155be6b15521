/*
 * Simulates one device that runs the planner's page and, beside it, the plugin in a notes app,
 * both over the same vault in memory. What either of them does goes through inTurn with a plan
 * that says when it stops and how it ends; if the turn reports a close, the page or bridge is
 * dropped and made anew, while storage, notes and settings stay. The page delivers waiting edits
 * and folds notes in pass, the plugin works in round. Settings travel apart from both, by
 * takeSettings, where the later savedAt wins. A bridge keeps the settings it was started with, so
 * whatever changes them quits it first.
 */
import type { App } from 'obsidian'
import { memoryVault } from '../../src/obsidian/access/memoryVault.fixture'
import type { VaultFolder } from '../../src/obsidian/access/vaultFolder'
import { deriveBridgeState } from '../../src/obsidian/bridge/copies'
import { applySidebarActions, classifySidebarActions, type Tick } from '../../src/obsidian/bridge/sidebarActions'
import type { PassPlanner } from '../../src/obsidian/pass/passPlanner'
import type { Agreement, FoldResult } from '../../src/obsidian/pass/passTypes'
import { house } from '../../src/obsidian/simulation/deeds.fixture'
import { Device, type Done, fileOf, never } from '../../src/obsidian/simulation/world.fixture'
import { noteWritten } from '../../src/obsidian/unseenNotes'
import { openVault, type Vault, type VaultPlanner } from '../../src/obsidian/vault'
import { addWaiting, waitingKey } from '../../src/obsidian/waitingList'
import { observedStore } from '../../src/platform/localStore'
import type { Task } from '../../src/tasks'
import { type Bridge, startBridge } from '../bridge'
import { loadMemory, saveMemory } from '../copyMemory'
import { beatHeart } from '../heartbeat'
import { isOwnWrite } from '../notes'
import { acceptPairing, endPairing, withStandingPairing } from '../pairing'
import { UnreachableError } from '../server'
import { readSettings, type Settings, withOwnKeys } from '../settings'
import { openNotesApp } from './notesApp.fixture'
import { byClockOf, inTurn, type Machine, type Plan } from './turn.fixture'

// A device with the planner; a laptop also has a copy of the vault, which is open in the notes app now and then.

const config = { enabled: true, dailyNotesPath: '', dailyNotePattern: 'yyyy-MM-dd' }
const houseNote = fileOf(house.note)
/**
 * Laid over the planner's own settings. It knows a single project, the house, in both directions:
 * from id to link and from a reference that contains its name back to the id.
 */
const projectSettings = {
  projectReference: (id: unknown) => (id === house.id ? `[[${house.note}]]` : null),
  projectOf: (reference: string) => (reference.includes(house.name) ? house.id : null),
  scope: {
    dateFormat: 'tasks' as const,
    completedSince: '2026-02-01',
    projectOfNote: (path: string) => (path === houseNote ? house.id : undefined),
  },
}

export const calm: Plan = { stopAfter: never, ending: 'closed' }

export class PairedDevice extends Device implements Machine {
  readonly storage = new Map<string, string>()
  /** What its database holds. */
  kept: { place: string; agreement: Agreement } = { place: '', agreement: { notes: {} } }
  /**
   * Null on a device without a vault. Its pass then ends after delivering, unless the bridge
   * offers a route.
   */
  readonly root: VaultFolder | null
  private vault = memoryVault()
  /**
   * Has to stand before page, whose initializer calls it. The planner is handed over as a
   * function, so the page gets the lists as they are at each call.
   */
  private openPage = () =>
    openVault({
      planner: () => ({ ...this.planner(), config, defaultTaskHeading: '## Tasks' }) as unknown as VaultPlanner,
      ...{ showAccess() {}, showBridge() {}, noteTold() {}, showFailure() {}, showNotes() {} },
    })
  private page: Vault = this.openPage()
  private app: App
  private bridge: Bridge | null = null
  /** Of the plugin. All copies of the vault have the latest. */
  settings: { value: Settings; savedAt: number } = { value: readSettings({ folders: ['Projects'] }), savedAt: 0 }
  /** What the user is told at last. */
  trouble: string | null = null
  /** What should not have gone wrong. */
  readonly problems: string[] = []

  constructor(...parts: ConstructorParameters<typeof Device>) {
    super(...parts)
    const { hasVault, now } = this
    this.root = hasVault ? Object.assign(this.vault.root, { probe: async () => true }) : null
    const { notes } = this.vault
    // Bound before both are replaced below. Otherwise the new set and delete would call themselves
    // without end.
    const [set, remove] = [notes.set.bind(notes), notes.delete.bind(notes)]
    const hear = (path: string) => {
      // The bridge hears only of writes that are not its own, or it would react to itself. While
      // no bridge runs, nobody is told.
      if (!isOwnWrite(path)) byClockOf(this, () => this.bridge?.noteChanged(path))
    }
    notes.set = (path, file) => {
      // An editor follows its note, but for what was typed meanwhile.
      const typing = this.typing.get(path.slice(0, -3))
      // Has to come before the write, while the old text can still be compared. If note and editor
      // both hold "a" and "b" is written, the editor shows "b"; if the editor already holds "ax",
      // it keeps that.
      if (typing && typing.text === notes.get(path)?.text) typing.text = file.text
      set(path, file)
      hear(path)
      return notes
    }
    notes.delete = path => {
      hear(path)
      return remove(path)
    }
    // Uses the replaced set, so that editor and bridge learn of each save. With the clock standing
    // at 1000, a first save bears 1000 and the next 1001.
    this.vault.save = (path, text) => {
      // No two writes bear the same time.
      notes.set(path, { text, at: Math.max(now(), (notes.get(path)?.at ?? 0) + 1) })
      if (path.endsWith('.md')) this.writes++
    }
    // The base class reads and writes the same map as the vault, so its deeds are heard as well.
    this.folder = notes
    this.app = openNotesApp(this.vault, () => [...this.typing].map(([day, { text }]) => [fileOf(day), text]))
  }

  protected override planner() {
    const planner = super.planner()
    return { ...planner, settings: { ...planner.settings, ...projectSettings } }
  }

  private passPlanner = {
    isSaving: () => false,
    mayRename: () => true,
    isWaiting: () => false,
    settlePerson() {},
    now: () => this.planner(),
    take: (result: FoldResult) => {
      this.takeFolded(result)
      return true
    },
    // Applies the ticks that still fit and answers with the stale ones too, so the caller gets
    // back both kinds. Recurring tasks are left out of the lists.
    takeTicks: (ticks: Tick[]) => {
      const lists = { ...this.planner(), recurringTasks: [] }
      const now = new Date(this.now())
      const known = { ...lists, now, isGone: () => false, presentId: (id: string) => id }
      const { apply, stale } = classifySidebarActions(ticks, known)
      this.change({ ...applySidebarActions(lists, apply, now) })
      return [...apply, ...stale]
    },
    takeNoteLinks: () => true,
  } as unknown as PassPlanner

  /** The notes app makes a note before somebody can write in it. */
  override do(done: Done, word: string): void {
    const path = fileOf(done.day)
    // Only for a note that is not there yet, as saving an empty text would wipe one that is.
    if (done.isInEditor && this.hasVault && !this.folder.has(path)) this.vault.save(path, '')
    super.do(done, word)
  }

  /** As the planner goes about it every few minutes. */
  override async pass(stopAfter = never, isRefused = false, meanwhile?: Plan['meanwhile']): Promise<void> {
    const plan = { stopAfter, ending: isRefused ? 'answer lost' : 'closed', meanwhile } as const
    const isClosed = await inTurn(this, plan, async () => {
      // Edited days are noted in the store before the page opens, then cleared, so that each edit
      // is reported by one pass only.
      noteWritten(observedStore, [...this.edited])
      this.edited.clear()
      await this.page.open()
      const isRouted = await this.page.lookAtBridge()
      await this.page.deliver()
      // Waiting edits are delivered by now. Without a folder and without a route there are no
      // notes to read.
      if (!this.root && !isRouted) return
      let report = await this.page.pass.run(this.passPlanner, null)
      // A report whose next is due at 0 ms asks to go on at once with its dates. At most five more
      // runs follow the first, so a report that keeps asking can't hang the simulation.
      for (let count = 0; report?.next?.ms === 0 && count < 5; count++)
        report = await this.page.pass.run(this.passPlanner, report.next.dates)
      this.trouble = report?.trouble ?? null
      await this.page.bridge.beside(this.passPlanner, () => ({ record: { deviceId: '' }, fingerprint: '' }))
      if (isRouted && !this.trouble) await this.moveToProjectNotes()
    })
    // A closed page loses what it held in memory. The next pass starts with a new one and has only
    // what was stored.
    if (isClosed) this.page = this.openPage()
  }

  /** What the page does once it has time. */
  private async moveToProjectNotes(): Promise<void> {
    const { tasks, unscheduledTasks, recycleBin, deletedObsidianKeys } = this.planner()
    const now = new Date(this.now())
    const { changed, retirements, additions, removals } = this.page.projectTasks({
      ...{ tasks, unscheduledTasks, recycleBin, deletedObsidianKeys, dateFormat: 'tasks', now },
      noteOf: id => (id === house.id ? houseNote : undefined),
      linkedNotes: [houseNote],
      isVisible: () => true,
    })
    // Removals alone don't count: without an addition or a changed task nothing is queued.
    if (additions.length + changed.size === 0) return
    for (const operation of [...additions, ...removals]) addWaiting(observedStore, operation, now)
    // Looks tasks up by object identity, so the lists must be those given to projectTasks above.
    // Lists from a second call of planner might hold other objects and match nothing.
    const next = <T extends Task>(list: T[]) => list.map(task => (changed.get(task) as T | undefined) ?? task)
    this.change({
      ...{ tasks: next(tasks), unscheduledTasks: next(unscheduledTasks), recycleBin: next(recycleBin) },
      ...this.retired(retirements),
    })
    // Sends what was just queued within the same turn. If the turn ends before that, the edits
    // wait, and the next pass begins by delivering.
    await this.page.deliver()
  }

  /** The notes app goes one round with its plugin, and is opened for it if need be. */
  async round(plan: Plan): Promise<void> {
    const isClosed = await inTurn(this, plan, async () => {
      const { pairing } = this.settings.value
      if (!pairing) return this.beatUnpaired()
      // Lives on from round to round until the app is closed or quits, so its settings are those
      // of its start.
      this.bridge ??= await startBridge({
        app: this.app,
        version: '1',
        settings: { ...this.settings.value, pairing },
        // A server out of reach is part of the game and no problem; any other error is kept for
        // the test to find.
        onProblem: error => {
          if (error && !(error instanceof UnreachableError)) this.problems.push(String(error))
        },
        onNews() {},
      })
      await this.bridge.round()
    })
    // Dropped without stop, unlike in quit: a close gives the plugin no time to finish.
    if (isClosed) this.bridge = null
  }

  private beatUnpaired(): Promise<void> {
    const memory = loadMemory(this.app)
    saveMemory(this.app, memory)
    const nothing = { accountId: null, stamping: null, generation: null, pairingStale: false }
    return beatHeart(this.app, { paired: false, deviceId: memory.deviceId, ...nothing }, this.now())
  }

  async quit(): Promise<void> {
    await inTurn(this, calm, async () => this.bridge?.stop())
    this.bridge = null
  }

  private storeAt = (savedAt: number) => ({
    app: this.app,
    settings: this.settings.value,
    // The given time, not the clock, marks the settings. takeSettings compares it to decide which
    // copy is later.
    save: async (value: Settings) => {
      this.settings = { value, savedAt }
    },
  })

  async pair(savedAt: number): Promise<void> {
    await this.quit()
    await inTurn(this, calm, async () => {
      await this.page.open()
      await this.page.lookAtBridge()
      // Both sides take part in one turn: the planner's page makes the code, then the plugin
      // accepts it and saves the pairing.
      const code = await this.page.startPairing('token', null)
      await acceptPairing(this.storeAt(savedAt), code, Date.now())
    })
  }

  async unpair(savedAt: number): Promise<void> {
    await this.quit()
    await inTurn(this, calm, async () => {
      await endPairing(this.storeAt(savedAt), 'copy')
      await this.beatUnpaired()
    })
  }

  /** What the planner says of the vault's plugin. */
  isActive = (): boolean => deriveBridgeState(this.page.bridge.status(), this.now()).state === 'active'

  /** Somebody writes into a note that belongs to no day, in the planner. A phone can't read it, and only adds to it. */
  async writeIntoGarden(word: string): Promise<void> {
    await inTurn(this, calm, async () => {
      const note = await this.page.loadWikiNote('Garden')
      const origin = note && 'text' in note ? note.text : ''
      // With a vault, the whole new text goes out together with the one it grew from: "a" and the
      // word "b" give "a\nb" with origin "a". Without one, just the word is sent, to be appended.
      const typed = this.hasVault
        ? { content: `${origin}\n${word}`, origin }
        : { content: word, mode: 'create_or_append' }
      addWaiting(observedStore, { type: 'wiki_note_write', noteName: 'Garden', ...typed }, new Date())
    })
  }

  /** Edits that have not left this device. */
  unsent = (): string => this.storage.get(waitingKey) ?? ''

  /** Those that belong to no day. */
  otherNotes = (): string[] =>
    [...this.folder.keys(), ...this.met.keys()].filter(path => path.endsWith('.md') && path.includes('/'))

  /** What stands in the vault. */
  notes = (): string[] => [...this.folder].flatMap(([path, { text }]) => (path.endsWith('.md') ? text : []))

  /**
   * Includes edits still waiting, so a word on its way is found as well.
   */
  override texts(): string[] {
    return [...super.texts(), ...this.notes(), this.unsent()]
  }

  /** The settings come with the notes. */
  async takeSettings({ settings }: PairedDevice): Promise<void> {
    // Settings of the same age are skipped too, which ends the exchange. If own keys or a pairing
    // were added to settings saved at 5, the result bears 5.1: it wins over that 5 but loses to a
    // 6.
    if (settings.savedAt <= this.settings.savedAt) return
    await this.quit()
    await inTurn(this, calm, async () => {
      const own = this.settings.value
      const value = await withStandingPairing(withOwnKeys(settings.value, own), own.pairing)
      // With keys or a pairing of its own, they are saved anew.
      this.settings = { value, savedAt: settings.savedAt + (value === settings.value ? 0 : 0.1) }
    })
    if (!this.settings.value.pairing) await inTurn(this, calm, () => this.beatUnpaired())
  }
}
