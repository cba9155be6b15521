/*
 * Ties the parts of the plugin to Obsidian: commands, the pane for today, the settings page, file
 * events and the bridge that talks to the server. The stored settings decide whether a bridge
 * runs, and restart() replaces it whenever they change. Starts and stops are chained on one
 * promise, so two bridges don't work at the same time. While no pairing is stored, a plain
 * heartbeat is written instead.
 */
import { Notice, Plugin, type TAbstractFile } from 'obsidian'
import { toDateKey } from '../src/lib/civilDate'
import { type Bridge, startBridge } from './bridge'
import { loadMemory, saveMemory } from './copyMemory'
import { beatHeart } from './heartbeat'
import { isOwnWrite } from './notes'
import { PairingDialog } from './PairingDialog'
import { acceptPairing, endPairing, problemText, withStandingPairing } from './pairing'
import { SettingsPage } from './SettingsPage'
import { readSettings, type Settings, withOwnKeys } from './settings'
import { type Day, TodayPane, todayPane } from './TodayPane'
import { type DayTask, eventsOfDay, tasksOfDay, tickTask } from './today'

const beatMs = 60_000
/**
 * How long the settings must rest before the bridge starts again.
 */
const typingMs = 2000

/** Keeps the notes of this vault and a day planner in step. */
export default class TolvaneBridge extends Plugin {
  private stored: Settings = readSettings(null)
  private bridge: Bridge | null = null
  /** Starts and ends follow each other. */
  private turn: Promise<void> = Promise.resolve()
  /**
   * Shown in the pane and on the settings page; null when the last round went well.
   */
  private problem: string | null = null
  private restarting: ReturnType<typeof setTimeout> | undefined
  /** What takes back a tick of which the planner hasn't heard yet. */
  private readonly ticks = new Map<string, () => Promise<void>>()

  override async onload() {
    this.stored = readSettings(await this.loadData())
    const openPairing = () => new PairingDialog(this.app, code => this.pair(code)).open()
    this.addCommand({ id: 'enter-pairing-code', name: 'Enter pairing code', callback: openPairing })
    this.addCommand({ id: 'show-today', name: 'Show today', callback: () => this.showToday() })
    this.registerView(
      todayPane,
      leaf =>
        new TodayPane(
          leaf,
          () => this.readDay(),
          (task, completed) => this.tick(task, completed),
        ),
    )
    this.addSettingTab(
      new SettingsPage(this.app, this, {
        settings: () => this.stored,
        change: changes => this.change(changes),
        copyName: () => this.memory().name,
        rename: name => this.rename(name.trim()),
        problem: () => this.problem,
        openPairing,
        unpair: () => this.unpair(),
      }),
    )
    // While a vault loads, Obsidian reports its existing files as created. Listening from here on
    // keeps those from counting as changes.
    this.app.workspace.onLayoutReady(() => {
      const { vault } = this.app
      const hear = ({ path }: TAbstractFile) => {
        // The plugin's own writes are left out, since noteChanged() is meant for edits by others.
        // A renamed file arrives with its new path.
        if (!isOwnWrite(path)) this.bridge?.noteChanged(path)
      }
      this.registerEvent(vault.on('create', hear))
      this.registerEvent(vault.on('modify', hear))
      this.registerEvent(vault.on('delete', hear))
      this.registerEvent(vault.on('rename', hear))
      this.restart()
      const beating = setInterval(() => this.beatUnpaired(), beatMs)
      this.register(() => clearInterval(beating))
    })
  }

  override onunload() {
    // A restart still waiting for the end of typing would otherwise start a bridge after the
    // unloading.
    clearTimeout(this.restarting)
    this.turn = this.turn.then(() => this.bridge?.stop())
    return this.turn
  }

  /** Another copy was paired, or changed its settings. */
  override async onExternalSettingsChange() {
    const stored = readSettings(await this.loadData())
    // save() puts a new object in place, so comparing with this one later tells whether the
    // settings changed during the waits.
    const own = this.stored
    const next = await withStandingPairing(withOwnKeys(stored, own), own.pairing)
    // Paired or changed here meanwhile: that has been saved over it.
    if (this.stored !== own) return
    this.stored = next
    if (this.stored !== stored) await this.saveData(this.stored)
    await this.restart()
  }

  /**
   * The running bridge keeps writing its own memory object to storage. A change made to a freshly
   * loaded one would soon be overwritten, so that object comes first.
   */
  private memory = () => this.bridge?.memory ?? loadMemory(this.app)

  private async save(settings: Settings) {
    // Stored before it is taken over: if saving fails, the old settings stay in force.
    await this.saveData(settings)
    this.stored = settings
  }

  private restart(): Promise<void> {
    this.turn = this.turn
      .then(async () => {
        // stop() waits for the round under way and gives the lease back before the next bridge
        // begins.
        await this.bridge?.stop()
        this.bridge = null
        this.problem = null
        // Read when the turn comes, not when it was asked for, so that the latest settings count.
        const { pairing } = this.stored
        if (!pairing) return this.beatUnpaired()
        this.bridge = await startBridge({
          app: this.app,
          version: this.manifest.version,
          settings: { ...this.stored, pairing },
          onProblem: error => {
            this.problem = error ? problemText(error) : null
          },
          onNews: () => this.redraw(),
        })
      })
      .catch(error => {
        // Catching here also keeps the chain going: after a rejected turn, later starts and stops
        // would be skipped.
        this.problem = 'The pairing can’t be read. Start it in your planner again.'
        console.warn(`Tolvane bridge: it could not start (${(error as Error).name})`)
      })
    return this.turn
  }

  private async beatUnpaired() {
    // A paired vault gets its beats from the bridge.
    if (this.stored.pairing) return
    const nothing = { accountId: null, stamping: null, generation: null, pairingStale: false }
    const memory = loadMemory(this.app)
    // Kept, so that its next beat is known as its own.
    saveMemory(this.app, memory)
    // beatHeart() leaves the file alone if another copy that is paired wrote it less than three
    // and a half minutes ago. A failed write is dropped, as the next beat comes a minute later.
    await beatHeart(this.app, { paired: false, deviceId: memory.deviceId, ...nothing }, Date.now()).catch(() => {})
  }

  private async pair(code: string): Promise<string | null> {
    const problem = await acceptPairing(this.store(), code, Date.now())
    if (problem) return problem
    // A bridge keeps the pairing that it was started with, so a new one needs a new bridge.
    await this.restart()
    new Notice('This vault is paired with your planner.')
    return null
  }

  private async unpair(): Promise<string | null> {
    const problem = await endPairing(this.store(), this.memory().deviceId)
    if (!problem) await this.restart()
    return problem
  }

  private store = () => ({ app: this.app, settings: this.stored, save: (settings: Settings) => this.save(settings) })

  /** As it is typed: the rounds go on with what they began with until the typing has ended. */
  private async change(changes: Partial<Settings>) {
    await this.save({ ...this.stored, ...changes })
    // Five letters typed quickly are saved five times but lead to one restart, two seconds after
    // the last.
    clearTimeout(this.restarting)
    this.restarting = setTimeout(() => this.restart(), typingMs)
  }

  private rename(name: string) {
    const memory = this.memory()
    // No restart is needed: the bridge reads the name from this object when it next tells its
    // status.
    memory.name = name
    saveMemory(this.app, memory)
  }

  private async showToday() {
    const { workspace } = this.app
    // A pane that is already open is used again instead of adding a second one.
    const leaf = workspace.getLeavesOfType(todayPane)[0] ?? workspace.getRightLeaf(false)
    await leaf?.setViewState({ type: todayPane, active: true })
    if (leaf) await workspace.revealLeaf(leaf)
  }

  private redraw() {
    // Obsidian may not have loaded the real view of a leaf in the background yet, hence the check.
    for (const { view } of this.app.workspace.getLeavesOfType(todayPane)) if (view instanceof TodayPane) view.draw()
  }

  private async readDay(): Promise<Day> {
    const config = this.bridge?.config()
    // The configuration is null until the first round has read it, even when the bridge is
    // running.
    if (!this.bridge || !config) {
      const notice = this.stored.pairing ? 'Waiting for your planner.' : 'This vault is not paired with a planner yet.'
      return { events: [], tasks: [], notice: this.problem ?? notice }
    }
    const date = toDateKey(new Date())
    const events = eventsOfDay(await this.bridge.calendars(), date, this.stored.pairing?.userSyncId ?? null)
    return { events, tasks: await tasksOfDay(this.app, this.stored, config, date), notice: this.problem }
  }

  /** Answers why it can't be done. */
  private async tick(task: DayTask, completed: boolean): Promise<string | null> {
    // The note comes first: if the line can't be changed, the planner isn't told of a tick that
    // the vault doesn't hold.
    if (!(await tickTask(this.app, task, completed))) return 'Somebody is writing in that line.'
    // Without the server, the planner learns of it with the note.
    if (completed) {
      const takeBack = await this.bridge?.tellTick(task.id).catch(() => undefined)
      if (takeBack) this.ticks.set(task.id, takeBack)
    } else {
      // Unticking takes back the action sent for the tick, if there was one. Failing at that
      // doesn't undo the change in the note.
      await this.ticks
        .get(task.id)?.()
        .catch(() => {})
      this.ticks.delete(task.id)
    }
    // Not waited for, so the pane can redraw before the server answers. If a round is under way,
    // another follows it.
    this.bridge?.round()
    return null
  }
}
