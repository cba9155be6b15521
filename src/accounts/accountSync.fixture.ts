import type { StoreChange } from '../platform/localStore'
import type { TextStore } from '../platform/textStore'
import { createAccountSync } from './accountSync'
import type { SnapshotRow, SnapshotRows } from './hostedClient'
import type { SyncedPayload } from './syncedKeys'
import { idleSyncView, type SyncParts, type SyncView } from './syncParts'

// Devices with windows, and the account service that they share, all in memory.

/** What becomes of a request. One that comes late is given up by its sender, and done all the same. */
export type Fate = 'answered' | 'request lost' | 'answer lost' | 'late'

export class Service {
  rows = new Map<string, SnapshotRow>()
  requests: string[] = []
  /** Requests under way; each function lets one arrive. */
  late: (() => void)[] = []
  private version = 0

  put(userId: string, payload: unknown): SnapshotRow {
    const row = { payload: structuredClone(payload), updated_at: `version ${++this.version}` }
    this.rows.set(userId, row)
    return row
  }

  payload(userId: string): SyncedPayload {
    return (this.rows.get(userId)?.payload ?? {}) as SyncedPayload
  }

  /** The row operations over a line whose faults the test decides. */
  connect(fateOf: () => Fate | Promise<Fate>): SnapshotRows {
    const send = async <T>(name: string, operation: () => T): Promise<T> => {
      this.requests.push(name)
      const fate = await fateOf()
      if (fate === 'late') this.late.push(operation)
      if (fate === 'request lost' || fate === 'late') throw new TypeError('Failed to fetch')
      const answer = operation()
      if (fate === 'answer lost') throw new TypeError('Failed to fetch')
      return answer
    }
    const rowOf = (userId: string) => structuredClone(this.rows.get(userId) ?? null)
    return {
      version: userId => send('version', () => rowOf(userId)?.updated_at ?? null),
      read: userId => send('read', () => rowOf(userId)),
      insert: (userId, payload) => send('insert', () => (this.rows.has(userId) ? null : this.put(userId, payload))),
      update: (userId, payload, base) =>
        send('update', () => (rowOf(userId)?.updated_at === base ? this.put(userId, payload).updated_at : null)),
    }
  }
}

export class Device {
  texts = new Map<string, string>()
  files: { name: string; content: object }[] = []
  windows: Window[] = []
  now = new Date(2025, 2, 4, 9)
  room = Number.POSITIVE_INFINITY
  /** What stands in its indexed database. */
  agreed: Record<string, string> = {}
  private lockHolder: Window | null = null
  private waiting: { window: Window; enter: () => void }[] = []

  constructor(texts: Record<string, string> = {}) {
    for (const [key, text] of Object.entries(texts)) this.texts.set(key, text)
  }

  change(window: Window, key: string, text: string | null): void {
    const previous = this.texts.get(key) ?? null
    if (window.isClosed || previous === text) return
    const used = [...this.texts.values()].reduce((sum, stored) => sum + stored.length, 0)
    if (text && used + text.length - (previous?.length ?? 0) > this.room)
      throw new DOMException('Full', 'QuotaExceededError')
    if (text === null) this.texts.delete(key)
    else this.texts.set(key, text)
    for (const other of this.windows) {
      if (other !== window) for (const observer of other.otherWindowObservers) observer({ key })
    }
  }

  async lock(window: Window, work: () => Promise<void>): Promise<void> {
    if (this.lockHolder) await new Promise<void>(enter => this.waiting.push({ window, enter }))
    this.lockHolder = window
    try {
      await work()
    } finally {
      this.release(window)
    }
  }

  /** Also when the window that holds the lock has gone. */
  release(window: Window): void {
    this.waiting = this.waiting.filter(({ window: other }) => !other.isClosed)
    if (this.lockHolder !== window) return
    const next = this.waiting.shift()
    this.lockHolder = next?.window ?? null
    next?.enter()
  }
}

export class Window {
  view: SyncView = { ...idleSyncView, guest: false }
  isClosed = false
  isBusy = false
  /** What its planner holds and the store has refused. */
  refused: Record<string, string> = {}
  /** What is typed into its diary and not saved yet. */
  diary: Record<string, object> = {}
  hasLeft = false
  hasReloaded = false
  /** Records what its user is still at. */
  underWay: (() => void) | null = null
  /** How often what else belongs to an account was ended. */
  endings = 0
  /** The keys that its planner was last told to take over. */
  told: string[] = []
  isNewDay = false
  isReset = false
  mounts = 0
  /** What the planner still holds when it is taken away. */
  unsaved: (() => void) | null = null
  /** What the user does while the sync pauses. */
  inPause: (() => void) | null = null
  timers: { action: () => void; ms: number }[] = []
  otherWindowObservers = new Set<(change: Pick<StoreChange, 'key'>) => void>()
  private observers = new Set<(change: StoreChange) => void>()
  private refusals = new Set<() => boolean>()
  private idleActions: (() => void)[] = []
  readonly sync: ReturnType<typeof createAccountSync>

  constructor(
    private device: Device,
    rows: SnapshotRows,
  ) {
    device.windows.push(this)
    const listen =
      <T>(listeners: Set<T>) =>
      (listener: T) => {
        listeners.add(listener)
        return () => listeners.delete(listener)
      }
    const store: TextStore = {
      read: key => device.texts.get(key) ?? null,
      write: (key, text) => device.change(this, key, text),
      remove: key => device.change(this, key, null),
    }
    const parts: SyncParts = {
      rows,
      store,
      database: {
        read: async () => device.agreed,
        replace: async (texts, isWanted = () => true) => {
          if (isWanted()) device.agreed = texts
        },
      },
      tellOwnWindow: keys => {
        this.told = keys
      },
      unsavedTexts: () => this.refused,
      unsentTexts: {
        diary: () => this.diary,
        handOver: () => {},
        clear: () => {
          this.diary = {}
        },
      },
      endings: [{ keys: ['connection'], underWay: () => this.underWay, end: async () => void this.endings++ }],
      observeStore: listen(this.observers),
      observeOtherWindows: listen(this.otherWindowObservers),
      refuseWritesWhile: listen(this.refusals),
      onReturn: () => () => {},
      underLock: work => device.lock(this, work),
      runAfter: (action, ms) => {
        const timer = { action, ms }
        this.timers.push(timer)
        return () => {
          this.timers = this.timers.filter(other => other !== timer)
        }
      },
      pause: async () => this.inPause?.(),
      reload: () => {
        this.hasReloaded = true
      },
      now: () => device.now,
      isOnline: () => true,
      isPageUsed: () => this.isBusy,
      whenIdle: action => {
        if (this.isBusy) this.idleActions.push(action)
        else action()
      },
      isResetInProgress: () => this.isReset,
      isLocalEditGuardActive: () => this.isNewDay,
      saveJsonFile: (name, content) => device.files.push({ name, content }),
      remount: step => {
        this.unsaved?.()
        this.unsaved = null
        this.mounts++
        step(this.refused)
      },
      show: change => Object.assign(this.view, change),
    }
    this.sync = createAccountSync(parts)
    this.sync.start(() => {
      this.hasLeft = true
    })
  }

  /** A save of the planner, while there is one. */
  save(key: string, text: string): void {
    if (this.hasLeft) return
    if ([...this.refusals].some(refuses => refuses())) return
    const previous = this.device.texts.get(key) ?? null
    if (previous === text) return
    this.device.change(this, key, text)
    for (const observer of this.observers) observer({ key, text, previous: () => previous })
  }

  becomeIdle(): void {
    this.isBusy = false
    for (const action of this.idleActions.splice(0)) action()
  }

  /** The page is gone in the middle of whatever it did. */
  closeWindow(): void {
    this.isClosed = true
    this.sync.close()
    this.device.windows = this.device.windows.filter(window => window !== this)
    this.device.release(this)
  }
}
