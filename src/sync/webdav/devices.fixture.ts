/*
 * Lets a test run several planners against one simulated sync file and decide when time moves. A
 * device's edits go through `noteEdits` into its slices, and its rounds reach the server's text
 * through the provider built for it. Delays become entries in the device's timer list, measured on
 * the shared clock, and run only while `pass` moves that clock on. Opening a device starts no
 * round: the test calls `start`, `sync` or `noteEdit` on its `sync` for that.
 */
import 'fake-indexeddb/auto'
import { vi } from 'vitest'
import type { StoredSlice } from '../../core'
import type { TextStore } from '../../platform/textStore'
import type { DailyNotes, Task } from '../../tasks'
import { makeSlices, memoryStore, sliceNamed } from '../payload/slices.fixture'
import type { SyncErrorCode } from '../syncError'
import type { CloudSync } from './cloudSync'
import type { CloudSyncView } from './cloudSyncView'
import type { CloudSyncConfig, SyncFileProvider, WriteCondition } from './providers'

// Devices with a planner each, and the server that they share, all in memory and on one clock.

type Step = 'read' | 'write'

export class Server {
  text: string | null = null
  requests: string[] = []
  /** Gives no tags, or others with each answer. */
  tags: 'sound' | 'none' | 'changing' = 'sound'
  /** Asked before an answer: the code is what the device gets instead. `isDone`: the write has taken place. */
  fault: (step: Step, isDone: boolean) => SyncErrorCode | undefined | Promise<SyncErrorCode | undefined> = () =>
    undefined
  private version = 0

  /**
   * Under 'changing' each call draws a new tag, so the one a write has just returned won't match
   * at the next request.
   */
  private tag = () => ({ sound: `"${this.version}"`, none: null, changing: `"${Math.random()}"` })[this.tags]

  /**
   * Counts up even for the same text or null, so a tag from before a removal doesn't fit a file
   * put there later.
   */
  put(text: string | null): void {
    this.text = text
    this.version++
  }

  /** What a reader finds of a plain file. */
  data = () => JSON.parse(this.text ?? 'null')?.data

  /**
   * The error class comes from the caller because each device loads its own copy of the modules:
   * an instance of another copy's class would fail `instanceof` there.
   */
  provider(SyncError: new (code: SyncErrorCode, message: string) => Error): Partial<SyncFileProvider> {
    const faults = async (step: Step, isDone: boolean) => {
      const code = await this.fault(step, isDone)
      if (code) throw new SyncError(code, `${step} failed`)
    }
    return {
      getFileUrl: ({ nextcloudUrl }) => nextcloudUrl,
      read: async (_config: CloudSyncConfig, knownTag?: string | null) => {
        this.requests.push('read')
        await faults('read', false)
        if (this.text === null) return null
        return knownTag && knownTag === this.tag() ? 'unchanged' : { text: this.text, etag: this.tag() }
      },
      write: async (_config: CloudSyncConfig, text: string, condition: WriteCondition) => {
        this.requests.push(condition ? 'write' : 'write over')
        // The condition is checked only after this wait, so a fault that returns a promise can let
        // another device write in between.
        await faults('write', false)
        // With the file at version 4, a write that expects `"3"` is refused; a condition without
        // `ifMatch` demands that there is no file yet.
        const isMet = !condition || ('ifMatch' in condition ? condition.ifMatch === this.tag() : this.text === null)
        if (!isMet) throw new SyncError('PRECONDITION_FAILED', 'Upload failed: 412')
        this.put(text)
        // By now the text is stored and the tag has moved on, so a code given here plays a write
        // that succeeded but whose answer got lost.
        await faults('write', true)
        return this.tag()
      },
    }
  }
}

export const clock = { now: new Date('2026-03-11T09:00:00Z') }

export interface Device {
  sync: CloudSync
  view: CloudSyncView
  store: TextStore & { texts: Map<string, string> }
  config: CloudSyncConfig | null
  hasRoom: boolean
  backups: { titles: string[]; taken: Record<string, string> }[]
  timers: { action: () => void; at: number }[]
  slice(name: string): StoredSlice
  /** Adds a task or changes it. */
  write(task: Partial<Task> & { id: string }): void
  /** The note of a day, as its user changes it. */
  writeNote(text: string): void
  titles(): string[]
}

export const config: CloudSyncConfig = {
  enabled: true,
  provider: 'nextcloud',
  nextcloudUrl: 'https://cloud.example',
  webdavUrl: '',
  username: 'ada',
  appPassword: 'secret',
  syncFolder: 'plans',
  encryptionEnabled: false,
}

/** A page of its own, with its own browser behind it. */
export async function openDevice(server: Server, ids: string[] = []): Promise<Device> {
  // Must come before the imports: they then load fresh copies, and module-level state isn't shared
  // between devices.
  vi.resetModules()
  vi.stubGlobal('indexedDB', new IDBFactory())
  const [{ createCloudSync }, { createPlannerData }, { SyncError }, { noteEdits }, { createDeletionGuard }] =
    await Promise.all([
      import('./cloudSync'),
      import('../payload/plannerData'),
      import('../syncError'),
      import('../sharedFile'),
      import('../deletionGuard'),
    ])
  const store = memoryStore()
  const deviceId = crypto.randomUUID()
  const slices = makeSlices()
  const slice = (name: string) => sliceNamed(slices, name)
  const view = { syncKeyReady: null, isUnlockOpen: false } as CloudSyncView
  const device: Device = {
    view,
    store,
    config: { ...config },
    hasRoom: true,
    backups: [],
    timers: [],
    slice,
    write(task) {
      const tasks = slice('tasks').now() as Task[]
      // The old task is replaced, not merged: fields missing from the new one are gone, and the
      // title falls back to the id.
      const others = tasks.filter(({ id }) => id !== task.id)
      const after = [...others, { title: task.id, lastModified: clock.now.toISOString(), ...task }]
      noteEdits(store, { tasks }, { tasks: after })
      slice('tasks').take(after)
    },
    writeNote(text) {
      const before = slice('dailyNotes').now() as DailyNotes
      const after = { ...before, '2026-03-11': { text, lastModified: clock.now.toISOString() } }
      noteEdits(store, { dailyNotes: before }, { dailyNotes: after })
      slice('dailyNotes').take(after)
    },
    titles: () => (slice('tasks').now() as Task[]).map(({ title }) => title).sort(),
    sync: createCloudSync({
      store,
      planner: {
        ...createPlannerData(slices, store),
        takeIn(step) {
          step()
          return true
        },
        guard: createDeletionGuard({
          store,
          now: () => clock.now,
          async saveBackup(taken) {
            // Thrown before anything is recorded, so a failed backup leaves no entry in `backups`.
            if (!device.hasRoom) throw new DOMException('full', 'QuotaExceededError')
            device.backups.push({ titles: device.titles(), taken })
          },
        }),
      },
      keepOdd: () => {},
      pause: async () => {},
      retentionDays: () => 30,
      provider: () => server.provider(SyncError) as SyncFileProvider,
      deviceId: () => deviceId,
      readConfig: async () => device.config,
      storeConfig: async next => {
        device.config = next
      },
      isResting: () => false,
      // No lock between devices, so their rounds may overlap; within one device they still queue
      // up.
      underLock: work => work(),
      runAfter(action, ms) {
        const timer = { action, at: clock.now.getTime() + ms }
        device.timers.push(timer)
        return () => {
          device.timers = device.timers.filter(other => other !== timer)
        }
      },
      now: () => clock.now,
      // Fixes the wait before giving way at 1000 + 2000 × 0 = 1000 ms.
      random: () => 0,
      show: change => Object.assign(view, change),
    }),
  }
  for (const id of ids) device.write({ id })
  return device
}

/** Lets time pass on the devices, with all that falls due. */
export async function pass(ms: number, ...devices: Device[]): Promise<void> {
  const end = clock.now.getTime() + ms
  for (;;) {
    // What has begun gets to its next wait.
    await new Promise(resolve => setTimeout(resolve, 5))
    // Gathered anew each time round, since an action may set or cancel timers. From a fresh
    // `start`, passing 120,000 ms runs the ticks at 60,000 and 120,000; the one set for 180,000
    // stays.
    const due = devices
      .flatMap(device => device.timers.map(timer => ({ device, timer })))
      .filter(({ timer }) => timer.at <= end)
    const next = due.sort((one, other) => one.timer.at - other.timer.at)[0]
    if (!next) break
    // An overdue timer runs at the present time, as the clock must not go back.
    clock.now = new Date(Math.max(clock.now.getTime(), next.timer.at))
    // Taken out before it runs, or the loop would find it due again without end.
    next.device.timers = next.device.timers.filter(timer => timer !== next.timer)
    next.timer.action()
  }
  clock.now = new Date(end)
}
