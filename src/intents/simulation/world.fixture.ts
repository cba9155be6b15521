/*
 * Plays a generated history against the program's own receiving and merging code, and keeps
 * separate books on what should come of it. World turns steps into sending, looking, editing and
 * meeting. What is sent waits in underWay until the clock reaches its time, then lands in Places,
 * where a Device fetches it through one of its Windows. World notes beside this what was created,
 * ticked and deleted, and faults compares these notes with each device. live has to come first,
 * since it makes the key, then settle, then repeat.
 */
import fc from 'fast-check'
import { textToBase64 } from '../../lib/base64'
import { importRootKey, randomBytes } from '../../lib/sealing'
import type { DatabaseName } from '../../platform/databases'
import type { TextStore } from '../../platform/textStore'
// biome-ignore lint/style/noRestrictedImports: as above.
import { mergeSyncData } from '../../sync/merge/mergeSyncData'
// biome-ignore lint/style/noRestrictedImports: as above.
import { emptyPlanner } from '../../sync/simulation/deeds.fixture'
// biome-ignore lint/style/noRestrictedImports: as above.
import type { Connection } from '../../sync/simulation/history.fixture'
// biome-ignore lint/style/noRestrictedImports: the devices meet as those of the sync's own simulation do.
import { sharedFile } from '../../sync/simulation/sharedFile.fixture'
import type { Task } from '../../tasks'
import { intentFileName, newIntentEventId, uuidFromText } from '../event/eventIds'
import { buildIntentEvent } from '../event/schemas'
import { encryptIntentEnvelope } from '../event/sealedEvents'
import type { EventFolder } from '../folders/eventFolder'
import type { SharedEvent } from '../folders/eventSet'
import { createEventSetFile } from '../folders/eventSetFile'
import type { Handled, IntentLists } from '../handlers/handled'
import { type IntentsKey, keyForSaltOf } from '../keys/intentKeys'
import { sharedEvents } from '../receive/directAccess'
import { collectIntentFiles, eventFiles } from '../receive/eventFiles'
import { createHandledEvents, type HandledEvents } from '../receive/handledEvents'
import { receiveAll } from '../receive/receiveAll'
import type { World as ReceivingWorld } from '../receive/receiveEvent'
import { drainSyncServer } from '../receive/syncServer'

// Two devices of one person, each with two windows, a third whose clock is 40 days ahead, and a sibling app that sends over
// three ways. Pages are closed in the middle of everything, stores are full, servers busy, keys missing. In the end, the
// hosts hand out once more what was encrypted, as if it were new.

const minute = 60_000
const day = 24 * 60 * minute
const start = Date.UTC(2026, 2, 10, 9)
const ways = ['folder', 'server', 'set'] as const
type Way = (typeof ways)[number]

const chores = ['Sweep', 'Dust', 'Water', 'Iron']
/** Each has another task beside it that would be meant if this one were not there. */
const errands = ['Pay', 'Post']
const ownTasks = [...chores, ...errands, ...errands.map(errand => `${errand} more`)]

/** A way that events go. */
class Places {
  /**
   * files holds event texts by file name, rows the envelopes with a rising seq, and set the whole
   * text of the shared file, null until something is written.
   */
  files = new Map<string, string>()
  rows: { eventId: string; envelope: string; seq: number }[] = []
  set: string | null = null
  isBusy = false

  private check() {
    if (this.isBusy) throw new Error('HTTP 503')
  }

  folder: EventFolder = {
    name: 'webdav',
    place: 'folder',
    // Doesn't check isBusy, so a receiver can learn the names and then fail at reading the first
    // file.
    list: async () => [...this.files.keys()],
    read: async name => {
      this.check()
      return this.files.get(name) ?? null
    },
    write: async () => ({ status: 'delivered' }),
    remove: async name => void this.files.delete(name),
  }

  client = {
    // Hands out two rows at a time, so receivers have to page. Of three rows after since, the
    // first answer holds two with hasMore true; asking again from the second one's seq gives the
    // last, with hasMore false.
    intentsList: async (_account: string, { since = 0 } = {}) => {
      this.check()
      const rows = this.rows.filter(({ seq }) => seq > since)
      return { rows: rows.slice(0, 2) as never[], hasMore: rows.length > 2 }
    },
  }

  transport = {
    writeThrottleMs: 15_000,
    files: { supported: () => false, list: async () => null, read: async () => null, remove: async () => false },
    // Being busy doesn't throw here, unlike in the other two ways: the answer is a text without
    // events.
    eventsRead: async () => (this.isBusy ? '{"downloading":true}' : this.set),
    eventsWrite: async (_path: string, text: string) => {
      this.set = text
      return true
    },
  }

  /**
   * The folder and the set get the event in the form that was chosen, sealed or plain. The server
   * gets the sealed one in either case.
   */
  async put(way: Way, event: SharedEvent, sealed: SharedEvent, seq: number) {
    if (way === 'folder') this.files.set(intentFileName(event), JSON.stringify(event))
    if (way === 'server')
      this.rows.push({ eventId: event.event_id, envelope: textToBase64(JSON.stringify(sealed)), seq })
    if (way !== 'set') return
    // A sibling that knows nothing of what others have written in the meantime.
    const { events } = JSON.parse(this.set ?? '{"events":[]}')
    this.set = JSON.stringify({ version: 1, events: [...events, event] })
  }
}

/** Lets so many calls through, and then no more: the page is gone. */
class Life {
  constructor(private calls: number) {}

  guard<Parts extends object>(parts: Parts): Parts {
    return new Proxy(parts, {
      // Each call of a function takes one from the count. With 2 left, two calls pass and the
      // third throws before the target is reached. Functions are applied to the target itself, so
      // what it calls on its own isn't counted.
      get: (target, name) => {
        const value = Reflect.get(target, name)
        if (typeof value !== 'function') return value
        return (...values: unknown[]) => {
          if (this.calls-- <= 0) throw new Error('closed')
          return value.apply(target, values)
        }
      },
    })
  }
}

type Data = typeof emptyPlanner

class Window {
  /** What the store has refused. */
  private refused: Data | null = null

  constructor(private device: Device) {}

  /**
   * A window whose change was refused still shows that change, merged with whatever the device has
   * stored since, perhaps by the other window.
   */
  data = (): Data =>
    this.refused ? mergeSyncData(this.refused, this.device.stored, { now: this.device.now() }).data : this.device.stored

  take(data: Data): boolean {
    // Compared by identity: handing back the stored object itself needs no room and succeeds on a
    // full device too. Other data stays with this window alone, and the answer is false.
    this.refused = this.device.isFull && data !== this.device.stored ? data : null
    if (!this.refused) this.device.stored = data
    return !this.refused
  }

  change(step: (lists: IntentLists) => Handled) {
    const data = this.data()
    const { lists, result } = step({ projects: [], ...data } as never)
    // Even when step changes no lists, data goes to take. A change that was refused earlier is
    // thereby stored as soon as there is room again.
    return { result, isStored: this.take(lists ? { ...data, ...lists } : data) }
  }

  reload() {
    // What was refused lived only in the page's memory, so it is lost with the page.
    this.refused = null
  }
}

function memoryStore(): TextStore {
  const texts = new Map<string, string>()
  return {
    read: key => texts.get(key) ?? null,
    write: (key, text) => void texts.set(key, text),
    remove: key => void texts.delete(key),
  }
}

/**
 * Counts on across all worlds of a run, so each device opens a database of its own and finds no
 * handled events from an earlier history.
 */
let devices = 0

class Device {
  /**
   * The title doubles as the id, which lets World keep its notes on these tasks by title. They
   * were last modified a day before the start, so any change in a history is newer.
   */
  stored: Data = {
    ...emptyPlanner,
    unscheduledTasks: ownTasks.map(title => ({
      id: title,
      title,
      completed: false,
      lastModified: new Date(start - day).toISOString(),
    })),
  }
  isFull = false
  key: IntentsKey | null = null
  windows = [new Window(this), new Window(this)]
  private handled: HandledEvents
  private store = memoryStore()
  private eventSet: ReturnType<typeof createEventSetFile>
  private sync: Connection

  constructor(
    public now: () => number,
    private places: Places,
    shared: ReturnType<typeof sharedFile>,
  ) {
    const id = String(++devices)
    this.handled = createHandledEvents(`device ${id}` as DatabaseName, now)
    const underLock = <T>(work: () => Promise<T>) => work()
    this.eventSet = createEventSetFile({
      transport: places.transport,
      store: this.store,
      now,
      deviceId: () => id,
      doneBefore: this.handled.doneBefore,
      underLock,
    })
    const [first] = this.windows as [Window, Window]
    // The sync works through the first window only, and so also sees what that window holds but
    // couldn't store.
    this.sync = shared.connect({ now, data: first.data, take: data => void first.take(data) })
  }

  /**
   * One window reads one way, as an open page would. calls is how many calls to the planner and
   * the handled events get through before the page is gone; left out or undefined, there is no
   * limit.
   */
  async look(way: Way, index: number, calls = Number.POSITIVE_INFINITY): Promise<void> {
    const life = new Life(calls)
    const window = this.windows[index] as Window
    const world: ReceivingWorld = {
      planner: life.guard({ change: (step: (lists: IntentLists) => Handled) => window.change(step) }),
      handled: life.guard(this.handled),
      isVisibleForUser: () => true,
      log: () => {},
      now: () => new Date(this.now()),
    }
    const loadKey = async () => this.key
    const { client, folder } = this.places
    try {
      if (way === 'folder') {
        await receiveAll({ ...eventFiles(folder, 30 * day, null), loadKey }, world)
        // Reached only when receiveAll came through, as an error there skips the collecting.
        await collectIntentFiles(folder, await this.handled.doneBefore(this.now() - 30 * day))
      }
      if (way === 'set') await receiveAll({ ...sharedEvents(this.eventSet, 'set', null), loadKey }, world)
      if (way === 'server')
        await drainSyncServer({ client, accountId: 'a', place: 'server', loadKey, store: this.store }, world)
    } catch {
      // The page is gone, or the server is busy.
    }
    // Any finite count ends with the page closed, even if the look needed fewer calls.
    if (calls < Number.POSITIVE_INFINITY) window.reload()
  }

  meet = () => this.sync.sync('stored', async () => {}).catch(() => {})

  /** All that is left of a task, in whichever list. */
  copies(id: string): Task[] {
    const { tasks, unscheduledTasks, recycleBin } = this.stored as unknown as IntentLists
    return [...tasks, ...unscheduledTasks, ...recycleBin].filter(task => task.id === id)
  }
}

/**
 * Gives 0 or 1, while anyDevice gives 2 as well. So the device with the fast clock looks and meets
 * during a history, but isn't itself picked for editing, tidying, filling up or getting the key.
 */
const device = fc.nat(1)
const anyDevice = fc.nat(2)
const way = fc.constantFrom(...ways)
/**
 * The weights add up to 53, so looks, at 20, make up somewhat more than a third of the steps.
 */
const steps = fc.oneof(
  {
    weight: 8,
    arbitrary: fc.record({
      sends: fc.constantFrom('create', 'complete', 'complete created'),
      over: fc.uniqueArray(way, { minLength: 1 }),
      isSealed: fc.boolean(),
      lateBy: fc.constantFrom(0, 0, 5 * minute, 3 * 60 * minute),
      choice: fc.nat(9),
    }),
  },
  {
    weight: 20,
    arbitrary: fc.record({
      looks: anyDevice,
      window: fc.nat(1),
      way,
      calls: fc.option(fc.nat(25), { nil: undefined }),
      /** What the other window looks at meanwhile. */
      otherWay: fc.option(way),
    }),
  },
  { weight: 8, arbitrary: fc.record({ edits: device, choice: fc.nat(99) }) },
  { weight: 6, arbitrary: fc.record({ meets: anyDevice }) },
  { weight: 2, arbitrary: fc.record({ tidies: device }) },
  { weight: 2, arbitrary: fc.record({ fills: device, isFull: fc.boolean() }) },
  { weight: 2, arbitrary: fc.record({ getsKey: device }) },
  { weight: 2, arbitrary: fc.record({ isBusy: fc.boolean() }) },
  { weight: 3, arbitrary: fc.record({ wait: fc.constantFrom(minute, 60 * minute, day) }) },
)
/**
 * Without the size, fast-check would mostly keep to arrays far shorter than maxLength.
 */
export const histories = fc.array(steps, { maxLength: 60, size: 'max' })
type Step = typeof steps extends fc.Arbitrary<infer One> ? One : never

export class World {
  private now = start
  private places = new Places()
  private devices: Device[]
  private underWay: { at: number; arrive(): Promise<void> }[] = []
  private key: IntentsKey | null = null
  private created: string[] = []
  /** The title of what was created last. */
  private lastCreated = ''
  /** By task, whether it is ticked by whoever has touched it last. */
  private ticked = new Map(ownTasks.map(id => [id, { at: 0, isTicked: false }]))
  /** By errand, the event that ticks it. */
  private meant = new Map<string, string>()
  private deleted = new Set<string>()

  constructor() {
    const shared = sharedFile()
    // All three follow the same clock. The third adds 40 days, which is more than the 30 days that
    // look reckons with for the folder.
    this.devices = [0, 0, 40 * day].map(ahead => new Device(() => this.now + ahead, this.places, shared))
  }

  private note(id: string, at: number, isTicked: boolean) {
    // The latest touch holds, and of two at the same time the one noted last. An unknown id counts
    // as touched at 0, so its first note gets in.
    if (at >= (this.ticked.get(id)?.at ?? 0)) this.ticked.set(id, { at, isTicked })
  }

  private titleToTick(sends: string, choice: number): string | undefined {
    if (sends === 'complete created') return this.lastCreated
    // With six titles, a choice of 4 gives Pay, 5 gives Post, and 9 wraps round to 3, Iron.
    const title = [...chores, ...errands][choice % (chores.length + errands.length)] ?? ''
    // Once it is done, the sibling would mean the other task.
    return errands.includes(title) && this.ticked.get(title)?.at ? undefined : title
  }

  private async send({ sends, over, isSealed, lateBy, choice }: Extract<Step, { sends: unknown }>) {
    const emittedAt = new Date(this.now)
    const eventId = newIntentEventId(emittedAt)
    const title = sends === 'create' ? `sent ${eventId}` : this.titleToTick(sends, choice)
    if (!title) return
    const action = sends === 'create' ? 'create' : 'complete'
    const draft = { action, payload: { title }, emittedBy: 'app.lifezelvo', emittedAt, eventId }
    const key = this.key as IntentsKey
    const sealed = { ...(await encryptIntentEnvelope(draft, keyForSaltOf(key.key))) }
    const event = isSealed ? sealed : { ...buildIntentEvent(draft) }
    if (sends === 'create') {
      // The id of a created task follows from the event's id, so faults can look for it on each
      // device without asking what the receivers chose.
      this.created.push(uuidFromText(eventId))
      this.lastCreated = title
    } else {
      // Noted at the time of sending, however late the event arrives. For a created task, slice(5)
      // cuts "sent " off the title, and the rest is the event id that its task id comes from.
      this.note(sends === 'complete' ? title : uuidFromText(title.slice(5)), this.now, true)
      if (errands.includes(title)) this.meant.set(title, eventId)
    }
    over.forEach((way, index) => {
      // Each further way lags more. With lateBy at 5 minutes and three ways, the event arrives
      // after 5, 10 and 15 minutes; with 0, all of them come at the next pass.
      const at = this.now + lateBy * (index + 1)
      this.underWay.push({ at, arrive: () => this.places.put(way, event, sealed, this.now + index) })
    })
  }

  private delete(device: Device, task: Task) {
    const id = String(task.id)
    this.deleted.add(id)
    const { unscheduledTasks, deletedTaskIds } = device.stored as unknown as IntentLists
    // deletedTaskIds keeps the time of the deletion, which other devices couldn't tell from the
    // mere absence of the task.
    device.stored = {
      ...device.stored,
      unscheduledTasks: unscheduledTasks.filter(other => other !== task),
      deletedTaskIds: { ...deletedTaskIds, [id]: new Date(this.now).toISOString() },
    }
  }

  /** Errands that the sibling has ticked are deleted for good, before others hear of the tick. */
  private async tidy(device: Device) {
    for (const way of ways) await device.look(way, 0)
    if (device.isFull) return
    // Being ticked isn't enough: the task's transitionId has to be the very event that was meant
    // for this errand.
    const isTicked = ({ id, transitionId }: Task) => transitionId && transitionId === this.meant.get(String(id))
    for (const task of (device.stored.unscheduledTasks as Task[]).filter(isTicked)) this.delete(device, task)
    // The device itself meets first, so its deletions are in the shared file before the others
    // come.
    for (const other of [device, ...this.devices]) if (!other.isFull) await other.meet()
  }

  private edit({ edits, choice }: Extract<Step, { edits: unknown }>) {
    const device = this.devices[edits] as Device
    const inbox = device.stored.unscheduledTasks as Task[]
    // With an empty inbox the index is NaN and the task undefined, so the edit does nothing.
    const task = inbox[choice % inbox.length]
    if (!task || device.isFull) return
    const lastModified = new Date(this.now).toISOString()
    const id = String(task.id)
    // Choices from 81 to 99 delete a task that was sent. The device's own tasks are only ticked or
    // unticked here.
    if (choice > 80 && !ownTasks.includes(id)) return this.delete(device, task)
    const completed = !task.completed
    // Another device may not know of it yet: whoever is last holds.
    this.deleted.delete(id)
    this.note(id, this.now, completed)
    const changed = { ...task, completed, completedAt: completed ? lastModified : undefined, lastModified }
    device.stored = { ...device.stored, unscheduledTasks: inbox.map(other => (other === task ? changed : other)) }
  }

  private async pass(ms: number) {
    this.now += ms
    const arrived = this.underWay.filter(({ at }) => at <= this.now)
    this.underWay = this.underWay.filter(({ at }) => at > this.now)
    for (const { arrive } of arrived) {
      // A second per arrival keeps the seq of the server's rows rising, as the index that send
      // adds is at most 2. A row with a seq no higher than one already read would be passed over
      // by intentsList.
      this.now += 1000
      await arrive()
    }
  }

  private async do(step: Step) {
    // Time moves before each step, so touches in two different steps don't share a time and the
    // later one counts as newer.
    await this.pass(minute)
    if ('sends' in step) await this.send(step)
    else if ('looks' in step) {
      const device = this.devices[step.looks] as Device
      // Not awaited yet, so the two windows of the device look at the same time and their work
      // interleaves.
      const other = step.otherWay && device.look(step.otherWay, 1 - step.window)
      await Promise.all([device.look(step.way, step.window, step.calls), other])
    } else if ('edits' in step) this.edit(step)
    else if ('tidies' in step) await this.tidy(this.devices[step.tidies] as Device)
    else if ('meets' in step) {
      if (!this.devices[step.meets]?.isFull) await this.devices[step.meets]?.meet()
    } else if ('fills' in step) Object.assign(this.devices[step.fills] ?? {}, { isFull: step.isFull })
    else if ('getsKey' in step) Object.assign(this.devices[step.getsKey] ?? {}, { key: this.key })
    else if ('isBusy' in step) this.places.isBusy = step.isBusy
    else await this.pass(step.wait)
  }

  async live(history: Step[]) {
    // The sibling has the key from the beginning; a device gets it by a getsKey step, or at the
    // latest in settle.
    this.key = { id: 'key', place: '', key: await importRootKey(randomBytes(32)) }
    // They have looked before anything was sent: what is older is another matter.
    for (const device of this.devices) for (const way of ways) await device.look(way, 0)
    for (const step of history) await this.do(step)
  }

  async settle() {
    this.places.isBusy = false
    // The longest delay is three times 3 hours, so after a day nothing is still under way.
    await this.pass(day)
    for (const device of this.devices) Object.assign(device, { isFull: false, key: this.key })
    // Each window gets two turns. What a device shares in meet can thus reach those that had their
    // turn before it in the next round.
    for (let turn = 0; turn < 4; turn++) {
      for (const device of this.devices) {
        await this.pass(20 * minute)
        for (const way of ways) await device.look(way, turn % 2)
        await device.meet()
      }
    }
  }

  /** What the hosts can make of what they can't read. */
  async repeat() {
    await this.pass(day)
    const again = (event: SharedEvent) => {
      const emitted = new Date(this.now)
      // Only the id and the time are new; the sealed content is carried over as it was.
      return { ...event, event_id: newIntentEventId(emitted), emitted_at: emitted.toISOString() }
    }
    // Plain events are left out of the files and the set. The rows need no such filter, since put
    // stores them sealed.
    const isSealed = (event: SharedEvent) => event.encrypted === true
    const files = [...this.places.files.values()].map(text => JSON.parse(text)).filter(isSealed)
    const set = JSON.parse(this.places.set ?? '{"events":[]}').events.filter(isSealed)
    const rows = this.places.rows.map(({ envelope }) => JSON.parse(atob(envelope)))
    for (const event of files.map(again)) await this.places.put('folder', event, event, 0)
    for (const event of set.map(again)) await this.places.put('set', event, event, 0)
    for (const [index, event] of rows.map(again).entries()) {
      // The index keeps each seq above the one before, and the day that has passed keeps them
      // above all earlier rows.
      await this.places.put('server', event, event, this.now + index)
    }
    await this.settle()
  }

  faults(): string[] {
    return this.devices.flatMap((device, index) => {
      // Each created task has to be on each device exactly once, counting all three lists, or not
      // at all once deleted. Two copies mean that an event acted twice, none that it was lost.
      const lost = this.created.flatMap(id => {
        const { length } = device.copies(id)
        return length === (this.deleted.has(id) ? 0 : 1) ? [] : [`device ${index} has ${length} of ${id}`]
      })
      // A task that is missing altogether gives undefined, which equals neither true nor false,
      // and so is reported as well.
      const wrong = [...this.ticked].flatMap(([id, { isTicked }]) =>
        this.deleted.has(id) || device.copies(id)[0]?.completed === isTicked
          ? []
          : [`device ${index}: ${id} is not ${isTicked}`],
      )
      return [...lost, ...wrong]
    })
  }
}
