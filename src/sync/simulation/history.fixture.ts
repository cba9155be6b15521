import fc from 'fast-check'
import { toDateKey } from '../../lib/civilDate'
import type { TextStore } from '../../platform/textStore'
import type { RecurringTask, Task } from '../../tasks'
import type { SaveBackup } from '../deletionGuard'
import { diffSyncData } from '../merge/diffSyncData'
import { withoutLostGoals } from '../merge/lostGoals'
import type { SyncData } from '../merge/syncData'
import { tombstoneKeys } from '../merge/tombstones'
import { payloadTable } from '../payload/payloadTable'
import { createPlannerData } from '../payload/plannerData'
import { guardOf, makeSlices, memoryStore, sliceNamed } from '../payload/slices.fixture'
import type { PlannerSide } from '../roundSteps'
import { noteEdits } from '../sharedFile'
import { beginDay, deeds, emptyPlanner, subjects } from './deeds.fixture'
import { Ledger } from './ledger.fixture'

// Devices of one person: their clocks, what is done on them, when they meet and what becomes of it. How they sync is
// handed in.

const fates = ['stored', 'unreachable', 'request lost', 'answer lost', 'half stored'] as const
export type Fate = (typeof fates)[number]

/** What a way of syncing sees of a device. */
interface Planner {
  now(): number
  data(): SyncData
  take(data: SyncData): void
}

/** The same for a way of syncing that takes the steps of every round with a file. */
export const plannerSideOf = (
  planner: Planner,
  store: TextStore = memoryStore(),
  saveBackup?: SaveBackup,
): PlannerSide => ({
  buildSyncPayload: now => ({ version: 2, lastModified: now.toISOString(), data: planner.data() }),
  noteOthersPlans() {},
  applyEngineData(data) {
    noteEdits(store, planner.data(), data)
    planner.take(data)
    return true
  },
  takeIn(step) {
    step()
    return true
  },
  guard: guardOf(store, saveBackup, planner.now),
})

export interface Connection {
  noticeEdit(before: SyncData, after: SyncData): void
  /** Fails as the request does. `meanwhile` happens between reading and writing. */
  sync(fate: Fate, meanwhile: () => Promise<void>): Promise<void>
}

export interface Transport {
  /** `store`: what the device keeps of all its ways of syncing. */
  connect(planner: Planner, store?: TextStore): Connection
  /** How often what all share was written. */
  writes(): number
  /** What was written may be gone again, or come back by another way: nobody is sure what all had in common. */
  isUnsure?(): boolean
}

const minute = 60_000
const day = 24 * 60 * minute

/** How far a clock may be off. */
const errors = fc.constantFrom(0, 0, 3000, -5000, 365 * day, -Date.UTC(2026, 2, 10))

const isSmall = (error: number) => Math.abs(error) < minute

export interface Done {
  device: number
  deed: string
  choice: number
}
interface Met {
  device: number
  fate: Fate
  /** Done on the same device between reading and writing. */
  typed: Done | null
  /** Syncs before this device has written. */
  quicker: number | null
}
export type Step = Done | Met | { wait: number } | { device: number; setClock: number } | 'all meet'

const anyFate = fc.constantFrom<Fate>(...fates, 'stored', 'stored', 'stored')

export function stepsWith(names: string[], maxLength: number, fate = anyFate): fc.Arbitrary<Step[]> {
  const device = fc.nat(2)
  const done = fc.record({ device, deed: fc.constantFrom(...names), choice: fc.nat(9) })
  const met = fc.record({ device, fate, typed: fc.option(done), quicker: fc.option(device) })
  const wait = fc.record({ wait: fc.constantFrom(minute, 60 * minute, day, 25 * day) })
  const corrected = fc.record({ device, setClock: errors })
  const step = fc.oneof(
    { weight: 30, arbitrary: done },
    { weight: 15, arbitrary: met },
    { weight: 5, arbitrary: wait },
    { weight: 1, arbitrary: corrected },
  )
  return fc.array<Step>(step, { maxLength, size: 'max' })
}

/** Histories of one subject or of all. In some, each write is answered, and the devices know each other from the beginning. */
export const histories = (maxLength = 60) =>
  fc.oneof(
    ...[...Object.values(subjects), deeds].flatMap(some => {
      const names = Object.keys(some)
      const answered = stepsWith(names, maxLength, fc.constantFrom<Fate>('stored', 'stored', 'unreachable'))
      return [stepsWith(names, maxLength), answered.map(steps => ['all meet' as const, ...steps])]
    }),
  )

export const clocks = fc.tuple(errors, errors, errors)

const routineDay = ['routinesDate', 'todayRoutines', 'routineCompletions', 'routineCompletionTimestamps']
/** What nobody sees: what is forgotten depends on each device's clock. */
export const unseenKeys = [...tombstoneKeys, 'routineCompletionTimestamps']
const taskLists = ['tasks', 'unscheduledTasks', 'recycleBin', 'recurringTasks', 'todayRoutines']

/**
 * Of tasks that were changed at once each device may keep its own copy, with all words; not of a series that was made of one.
 * Routines may stand in any order.
 */
const comparable = (data: SyncData, { hasTwins }: Ledger): SyncData => ({
  ...data,
  routineDefinitions: (data.routineDefinitions as { everyday: object[] }).everyday,
  ...Object.fromEntries(
    taskLists.map(key => [
      key,
      (data[key] as (Task & RecurringTask)[]).map(
        ({ id, lastModified, notes, subtasks, title, completed = false, madeOf }) => ({
          ...{ id, lastModified, notes, subtasks },
          ...((madeOf || !hasTwins(id)) && { title, completed }),
        }),
      ),
    ]),
  ),
})

const start = Date.UTC(2026, 2, 10, 9)

export class World {
  private now = start
  private words = 0
  private ledger = new Ledger()
  /** The shared copy keeps the routines of the latest day that any clock has ever shown. */
  private haveSameDay: boolean
  /** A clock that was set may take a new deletion for an old one. */
  private hasJumped = false
  /** A move counts a second later than what it moves: a whole one would put it level with the next edit elsewhere. */
  private stepMs = 1000
  private haveAllMet = false
  private devices: Device[]

  constructor(
    private transport: Transport,
    private clockErrors: number[],
  ) {
    this.haveSameDay = clockErrors.every(isSmall)
    this.devices = clockErrors.map(
      (_, device) => new Device(() => this.now + (this.clockErrors[device] ?? 0), transport, this.ledger),
    )
  }

  protected do({ device, deed, choice }: Done, word = `w${++this.words}`) {
    this.now += this.stepMs
    this.devices[device]?.edit(deed, choice, word)
  }

  async live(history: Step[]): Promise<void> {
    for (const step of history) {
      if (step === 'all meet') {
        await this.settle()
        this.stepMs = 1009
        this.haveAllMet = true
      } else if ('wait' in step) this.now += step.wait
      else if ('deed' in step) this.do(step)
      else if ('setClock' in step) {
        this.hasJumped ||= !isSmall(step.setClock - (this.clockErrors[step.device] ?? 0))
        this.clockErrors = this.clockErrors.with(step.device, step.setClock)
        this.haveSameDay &&= isSmall(step.setClock)
      } else {
        const { device, fate, typed, quicker } = step
        const meanwhile = async () => {
          if (typed) this.do({ ...typed, device })
          if (quicker !== null && quicker !== device) await this.devices[quicker]?.sync().catch(() => {})
        }
        await this.devices[device]?.sync(fate, meanwhile).catch(() => {})
      }
    }
  }

  planners = (): SyncData[] => this.devices.map(device => device.data())

  /** What is lost, wrong or not the same everywhere. */
  faults(): string[] {
    const planners = this.planners()
    const mayReturn = this.hasJumped || this.now > start + 59 * day
    const lost = planners.flatMap(data => this.ledger.faultsOf(data, mayReturn))
    const isSure = this.haveAllMet && !this.transport.isUnsure?.()
    const replaced = isSure ? planners.flatMap(data => this.ledger.replacedIn(data)) : []
    const hidden = planners.flatMap(data => (withoutLostGoals(data) === data ? [] : 'a project of a goal that is gone'))
    const ownKeys = [...unseenKeys, ...(this.haveSameDay ? [] : routineDay)]
    const [first = {}, ...others] = planners.map(data => comparable(data, this.ledger))
    const differences = others.flatMap(other => diffSyncData(other, first, ownKeys))
    return [
      ...lost,
      ...replaced,
      ...hidden,
      ...differences.filter(({ kind }) => kind !== 'order').map(({ summary }) => summary),
    ]
  }

  /** All sync in turn until nothing is written any more. Answers how many turns that took. */
  async settle(maxTurns = 10): Promise<number> {
    for (let turn = 1; turn <= maxTurns; turn++) {
      const before = this.transport.writes()
      let hasFailed = false
      for (const device of this.devices) {
        // Half a file is only given up after a while.
        this.now += 11 * minute
        await device.sync().catch(() => {
          hasFailed = true
        })
      }
      if (!hasFailed && this.transport.writes() === before) return turn
    }
    return Number.POSITIVE_INFINITY
  }
}

/** Its planner is kept, and takes in what comes from elsewhere, as in the program. */
class Device {
  private store = memoryStore()
  private slices = makeSlices()
  private planner = createPlannerData(this.slices, this.store)
  private connection: Connection

  constructor(
    private now: () => number,
    transport: Transport,
    private ledger: Ledger,
  ) {
    this.write(emptyPlanner)
    this.connection = transport.connect({ now, data: this.data, take: data => this.take(data) })
  }

  private write(changes: SyncData) {
    for (const [key, value] of Object.entries(changes)) {
      const row = payloadTable[key]
      if (!row || 'slice' in row) sliceNamed(this.slices, key).take(value)
      else if (value !== null) this.store.write(row.stored, row.isBare ? String(value) : JSON.stringify(value))
    }
  }

  data = (): SyncData => {
    const now = new Date(this.now())
    const { data } = this.planner.buildSyncPayload(now)
    if (data.routinesDate === toDateKey(now)) return data
    this.write(beginDay(data, now))
    return this.planner.buildSyncPayload(now).data
  }

  private take(data: SyncData) {
    this.planner.applyEngineData(data, { allowEmpty: true, now: new Date(this.now()) })
    this.ledger.noteJoined(this.data())
  }

  edit(name: string, choice: number, word: string) {
    const before = this.data()
    const pick = <T>(choices: readonly T[]) => choices[choice % choices.length]
    const changes = deeds[name]?.(before, { now: new Date(this.now()), word, pick })
    if (!changes) return
    this.write(changes)
    const after = this.data()
    this.ledger.note(before, after)
    this.connection.noticeEdit(before, after)
  }

  sync = (fate: Fate = 'stored', meanwhile = async () => {}) => this.connection.sync(fate, meanwhile)
}
