import fc from 'fast-check'
import { todoistAccount } from '../../../tests/todoistServer'
import { addDays, toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
// biome-ignore lint/style/noRestrictedImports: the devices meet as those of the sync's own simulation do.
import type { SyncData } from '../../sync/merge/syncData'
// biome-ignore lint/style/noRestrictedImports: as above.
import { memoryStore } from '../../sync/payload/slices.fixture'
// biome-ignore lint/style/noRestrictedImports: as above.
import { emptyPlanner } from '../../sync/simulation/deeds.fixture'
// biome-ignore lint/style/noRestrictedImports: as above.
import { sharedFile } from '../../sync/simulation/sharedFile.fixture'
import { type Task, type TaskLists, toBinEntry, toDayRecord, toInboxRecord } from '../../tasks'
import { runTodoist } from '../client/run'
import { TodoistError } from '../client/todoistError'
import { withoutConflicts } from '../import/conflicts'
import { isLinkedToTodoistAccount } from '../rules/items'
import { defaultTodoistSettings } from '../rules/settings'
import type { TodoistCatalog, TodoistDue, TodoistSettings } from '../todoistTypes'

// One person with tasks in Todoist and a planner on two devices, which share a file. Lines are cut, clocks are wrong, and
// everything is changed everywhere.

const accountId = '7001'
const minute = 60_000
const day = 24 * 60 * minute
/**
 * Months count from 0, so this is 10 March 2026, 9:00 UTC, the day on which the two dated items
 * are due.
 */
const start = Date.UTC(2026, 2, 10, 9)
/** A move counts a second later than what it moves: a whole one would put it level with the next edit elsewhere. */
const stepMs = 1009
/**
 * The last id is a name that plain objects treat as their prototype, so a careless lookup by id
 * would show up.
 */
const itemIds = ['milk', 'rubbish', '__proto__']

type Changes = Partial<TodoistSettings>
const settingsChoices: Changes[] = [
  { mode: 'all', destination: 'today' },
  { mode: 'all', destination: 'due' },
  { mode: 'all', destination: 'inbox' },
  { mode: 'today', destination: 'today', includeOverdue: true },
  { mode: 'today', destination: 'due', includeOverdue: false },
]

/**
 * What becomes of one request. Device.ask gives each its effect.
 */
const fates = ['answered', 'request lost', 'answer lost', 'refused', 'cursor lost', 'page closed'] as const
type Fate = (typeof fates)[number]

/** What a user does with a task. `word` and `date` are new each time. */
const deeds: Record<string, (task: Task, moment: { now: Date; word: string; date: string }) => Task> = {
  rename: (task, { word }) => ({ ...task, title: word }),
  note: (task, { word }) => ({ ...task, notes: word }),
  tick: (task, { now }) => ({ ...task, completed: true, completedAt: now.toISOString() }),
  reopen: task => ({ ...task, completed: false, completedAt: null }),
  // A task with a date just gets another; one from the inbox first has to become a day record.
  plan: (task, { now, date }) =>
    task.date ? { ...task, date } : toDayRecord(task, { date, startTime: '08:15', isAllDay: false }, now),
  // Without a date the same task comes back, which editOn takes for no edit.
  unplan: (task, { now }) => (task.date ? toInboxRecord(task, now) : task),
  solveByTodoist: task => withoutConflicts(task, true),
  solveByOwn: task => withoutConflicts(task, false),
}

/** What the same user does in Todoist. */
const remoteDeeds = ['rename', 'describe', 'move', 'unplan', 'close', 'reopen', 'delete', 'lengthen'] as const

const device = fc.nat(1)
const item = fc.constantFrom(...itemIds)
/**
 * The weights add up to 33, so about every fourth step is a deed and one in 33 a removal. Among
 * the requests, 'answered' is 3 of 8 choices. The keys of a step tell live what kind it is.
 */
const step = fc.oneof(
  { weight: 8, arbitrary: fc.record({ device, item, deed: fc.constantFrom(...Object.keys(deeds)) }) },
  { weight: 1, arbitrary: fc.record({ device, item, remove: fc.constantFrom('bin', 'forGood') }) },
  { weight: 6, arbitrary: fc.record({ item, remote: fc.constantFrom(...remoteDeeds) }) },
  { weight: 8, arbitrary: fc.record({ device, ask: fc.constantFrom<Fate>('answered', 'answered', ...fates) }) },
  { weight: 6, arbitrary: fc.record({ device, share: fc.constant(true) }) },
  { weight: 1, arbitrary: fc.record({ device, settings: fc.constantFrom(...settingsChoices) }) },
  { weight: 1, arbitrary: fc.record({ device, writeback: fc.boolean() }) },
  { weight: 2, arbitrary: fc.record({ wait: fc.constantFrom(minute, 60 * minute, day, 7 * day) }) },
)
type Step = typeof step extends fc.Arbitrary<infer S> ? S : never
/**
 * The size lets histories grow up to the 40 steps; by default fast-check would prefer shorter
 * ones.
 */
export const histories = fc.array(step, { maxLength: 40, size: 'max' })
/**
 * One error in milliseconds for each device: none in three of seven cases, else some seconds, a
 * year ahead, or so far back that the clock starts at 9:00 on 1 January 1970.
 */
export const clocks = fc.tuple(
  ...[0, 1].map(() => fc.constantFrom(0, 0, 0, 3001, -5003, 365 * day, -Date.UTC(2026, 2, 10))),
)

interface Edit {
  stamp: string
  task: Task
}

export class World {
  private now = start
  /**
   * Numbers the edits, so that a text or date found later can be traced to one of them.
   */
  private words = 0
  private todoist = todoistAccount(() => new Date(this.now))
  private file = sharedFile()
  private devices: Device[]
  /** Of each task, the latest that a user has made of it. */
  private edits = new Map<string, Edit[]>()
  /**
   * Item ids, whichever device it was: faults allows no other item to be closed.
   */
  private ticked = new Set<string>()
  private removed = new Set<string>()
  /** Changed in Todoist by hand after they had been closed. */
  private reopened = new Set<string>()

  constructor(clockErrors: number[]) {
    this.todoist.setItem('milk', { content: 'Milk', due: { date: '2026-03-10' } })
    this.todoist.setItem('rubbish', { content: 'Rubbish', due: { date: '2026-03-10', is_recurring: true } })
    this.todoist.setItem('__proto__', { content: 'Undated' })
    this.devices = clockErrors.map(error => new Device(() => this.now + error, this.file.connect, this.todoist))
  }

  /**
   * Lets the user change the item's task on one device, and notes the result as something that
   * must survive.
   */
  private editOn(device: Device, itemId: string, name: string) {
    const task = device.taskOf(itemId)
    if (!task) return
    // The seventh edit writes 'own 7' or plans for 2030-01-08. lossesOf knows the user's work by
    // these forms.
    const count = ++this.words
    const now = device.clock()
    const changed = deeds[name]?.(task, { now, word: `own ${count}`, date: addDays('2030-01-01', count) }) ?? task
    // A deed without effect, such as reopening an open task, must not get a stamp or count as an
    // edit.
    if (JSON.stringify(changed) === JSON.stringify(task)) return
    // Takes in the clock, the task's old stamp and the one the deed may have set: by a slow clock
    // alone, the edit could seem older than the task it changes.
    const stamp = stampAfter(new Date(stampAfter(now, task.lastModified)), changed.lastModified, 0)
    const edited = { ...changed, lastModified: stamp }
    device.replace(task, edited)
    if (name === 'tick') this.ticked.add(itemId)
    const id = String(task.id)
    const known = this.edits.get(id) ?? []
    const last = known[0]?.stamp ?? ''
    // An edit stamped earlier than the known one is not expected to win. One with the same stamp
    // is kept beside it, as either may win. The empty text lets the first edit in.
    if (stamp >= last) this.edits.set(id, [...(stamp === last ? known : []), { stamp, task: edited }])
  }

  private editInTodoist(id: string, deed: (typeof remoteDeeds)[number]) {
    const { todoist } = this
    const count = ++this.words
    // Today or up to four days on, far from the dates of the plan deed.
    const date = addDays(toDateKey(new Date(this.now)), count % 5)
    if (deed === 'close') return todoist.close(id)
    if (deed === 'reopen') this.reopened.add(id)
    // The whole table is built and the deed picks its entry. A move spreads the old due date
    // first, so a recurring item stays recurring; null spreads to nothing.
    todoist.setItem(
      id,
      {
        rename: { content: `Todoist ${count}` },
        describe: { description: `Todoist ${count}` },
        move: { due: { ...(todoist.item(id)?.due as object), date } },
        unplan: { due: null },
        reopen: { checked: false, completed_at: null },
        delete: { is_deleted: true },
        lengthen: { duration: { amount: count, unit: 'minute' } },
      }[deed],
    )
  }

  async live(history: Step[]) {
    for (const step of history) {
      // Time passes before each step, so no two happen at the same moment.
      this.now += stepMs
      if ('wait' in step) this.now += step.wait
      else if ('remote' in step) this.editInTodoist(step.item, step.remote)
      else {
        const device = this.devices[step.device] as Device
        if ('deed' in step) this.editOn(device, step.item, step.deed)
        else if ('remove' in step) {
          // Noted before the removal, after which taskOf might not find the task any more.
          if (device.taskOf(step.item)) this.removed.add(step.item)
          device.remove(step.item, step.remove === 'forGood')
        } else if ('ask' in step) await device.ask(step.ask)
        else if ('share' in step) await device.share()
        else device.change('settings' in step ? step.settings : { completionWriteback: step.writeback })
      }
    }
  }

  /** Answers how many turns it takes until nothing changes any more. */
  async settle(maxTurns = 12) {
    for (let turn = 1; turn <= maxTurns; turn++) {
      // Counts events instead of comparing data: when neither the file was written nor a device
      // changed from outside, the turn was quiet.
      const before = this.file.writes() + this.devices.reduce((sum, { changes }) => sum + changes, 0)
      for (const device of this.devices) {
        // Each device gets its own minute, so a turn takes two.
        this.now += minute
        await device.ask('answered')
        await device.share()
      }
      // The quiet turn itself is counted, so 1 means that there was nothing left to do.
      if (this.file.writes() + this.devices.reduce((sum, { changes }) => sum + changes, 0) === before) return turn
    }
    // Fails whatever upper limit a test sets.
    return Number.POSITIVE_INFINITY
  }

  /**
   * Describes each broken promise in a line; an empty list means that all were kept.
   */
  faults(): string[] {
    const faults: string[] = []
    for (const { args } of this.todoist.sent) {
      if (!this.ticked.has(args.id)) faults.push(`closed, though nobody had ticked it: ${args.id}`)
    }
    // One device that wants everything is enough, as the other gets the tasks through the file. If
    // both take only today's, an item may rightly have no task.
    const isWanted = this.devices.some(({ settings }) => settings.mode === 'all')
    for (const [index, device] of this.devices.entries()) {
      const tasks = device.tasks()
      for (const id of itemIds) {
        // Two open tasks for one item would be a duplicate. Completed ones don't count.
        const open = tasks.filter(
          task => !task.completed && task.todoist?.id === id && isLinkedToTodoistAccount(task, accountId),
        )
        if (open.length > 1) faults.push(`${index}: ${open.length} open tasks for ${id}`)
        const item = this.todoist.item(id)
        const task = device.taskOf(id)
        const due = item?.due as TodoistDue | null
        // Closing a recurring item moves it to its next date. With a ticked task from 2026-03-10
        // and the item now at 2026-03-11, a new task is due. The dates compare as text, and a
        // missing one counts as the earliest.
        const isLate = due?.is_recurring && String(due.date) > String(task?.todoist?.due?.date ?? '')
        const isMissed = !task || (task.completed && isLate)
        const isGone = item?.checked || item?.is_deleted || this.removed.has(id)
        if (isWanted && isMissed && !isGone) faults.push(`no task for ${id}`)
      }
      // The first edit is judged; others are there only if they share its stamp.
      for (const [id, [edit, ...others]] of this.edits) {
        const task = tasks.find(task => task.id === id)
        // Nothing can be said when the task is gone or when two edits were equally late.
        if (!edit || !task || others.length > 0) continue
        // A move counts a second later than what it moves. After a fast clock, an edit may come only just later.
        const lead = Date.parse(task.lastModified ?? '') - Date.parse(edit.stamp)
        // A lead of 0 is the edit itself and is judged, as is one of a full second or more.
        if (lead > 0 && lead < 1000) continue
        faults.push(...this.lossesOf(edit.task, task).map(loss => `${index}: ${loss}`))
      }
    }
    const [one, other] = this.devices.map(device =>
      device
        .tasks()
        .map(({ id, title, notes, completed, ...plan }) =>
          JSON.stringify([id, title, notes, completed, plan.date, plan.startTime, plan.duration]),
        )
        .sort()
        .join('\n'),
    )
    if (one !== other) faults.push(`not the same: ${one}\n---\n${other}`)
    return faults
  }

  private lossesOf(edited: Task, task: Task): string[] {
    const isOwn = (value: unknown) => String(value).startsWith('own ')
    // Notes keep the words of all copies.
    const lines = task.notes?.split('\n')
    const isKept = {
      title: task.title === edited.title,
      notes: edited.notes?.split('\n').every(line => lines?.includes(line)),
    }
    const losses = (['title', 'notes'] as const).flatMap(name =>
      isOwn(edited[name]) && !isKept[name] ? `${name} "${edited[name]}" lost to "${task[name]}"` : [],
    )
    const itemId = edited.todoist?.id ?? ''
    if (edited.completed && edited.todoist?.base?.completed === false && !task.completed && !this.reopened.has(itemId))
      losses.push(`tick lost: ${edited.id}`)
    // Only the plan deed makes such dates. As text, '2030-01-02' is greater than '2030'.
    if (edited.date && edited.date > '2030' && task.date !== edited.date)
      losses.push(`moved by hand to ${edited.date}, now ${task.date}`)
    return losses
  }
}

type Lists = Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recycleBin'>

/**
 * One device with its planner, settings and stores. Its data changes in two ways: take puts in
 * what comes from the shared file, and edit merges a change made here and tells the connection.
 * Only changes from outside count in changes, so settle isn't misled by the user's own edits.
 */
class Device {
  /** How often an import or the shared file has changed anything. */
  changes = 0
  private data: SyncData = emptyPlanner
  settings: TodoistSettings = { ...defaultTodoistSettings, mode: 'all' }
  /**
   * Kept as JSON text, so that each read gives a fresh copy and a run can't alter what is stored.
   */
  private catalogs = new Map<string, string>()
  private texts = memoryStore()
  private connection

  constructor(
    private time: () => number,
    connect: ReturnType<typeof sharedFile>['connect'],
    private todoist: ReturnType<typeof todoistAccount>,
  ) {
    // The data is passed as a function because edit and take replace the object; a plain reference
    // would stay with the first one.
    this.connection = connect({ now: time, data: () => this.data, take: data => this.take(data) })
  }

  private take(data: SyncData) {
    this.changes++
    this.data = data
  }

  private edit(changes: SyncData) {
    // The connection needs both states, so the old one is held before it is replaced.
    const before = this.data
    this.data = { ...before, ...changes }
    this.connection.noticeEdit(before, this.data)
  }

  clock = () => new Date(this.time())
  private lists = () => this.data as unknown as TaskLists
  tasks = () => [...this.lists().tasks, ...this.lists().unscheduledTasks]
  /**
   * Dated tasks come first in the list, so with several for one item an undated one wins, and
   * otherwise the last.
   */
  taskOf = (itemId: string) =>
    this.tasks().findLast(task => task.todoist?.id === itemId && isLinkedToTodoistAccount(task, accountId))

  change(changes: Changes) {
    this.settings = { ...this.settings, ...changes }
  }

  /**
   * Finds the task by identity, so it has to be the object now in the lists and not a copy. Null
   * takes it out.
   */
  replace(task: Task, changed: Task | null) {
    const { tasks, unscheduledTasks } = this.lists()
    const others = (list: Task[]) => list.filter(other => other !== task)
    // Tasks with a date live in one list, those without in the other, so gaining or losing a date
    // means changing lists.
    const isMoved = changed && Boolean(changed.date) !== Boolean(task.date)
    const put = (list: Task[], isDay: boolean) => {
      // Without a move the task keeps its place; after one it goes to the end of its new list.
      if (changed && !isMoved) return list.map(other => (other === task ? changed : other))
      return changed && Boolean(changed.date) === isDay ? [...others(list), changed] : others(list)
    }
    this.edit({ tasks: put(tasks, true), unscheduledTasks: put(unscheduledTasks, false) })
  }

  remove(itemId: string, isForGood: boolean) {
    const task = this.taskOf(itemId)
    if (!task) return
    // Serves both ways: the bin takes the entry, a removal for good only its time.
    const entry = toBinEntry(task, task.date ? 'calendar' : 'inbox', this.clock())
    this.replace(task, null)
    const { recycleBin } = this.lists()
    if (!isForGood) this.edit({ recycleBin: [...recycleBin, entry] })
    else this.edit({ deletedTaskIds: { ...(this.data.deletedTaskIds as object), [task.id]: entry.deletedAt } })
  }

  /**
   * A failed sync is passed over, and a later one tries again.
   */
  share = () => this.connection.sync('stored', async () => {}).catch(() => {})

  /**
   * Does one real run against the pretended account; fate decides where it breaks off.
   */
  async ask(fate: Fate) {
    const { todoist, catalogs, texts } = this
    await runTodoist(
      {
        ...{ token: 'token', account: accountId, settings: this.settings, isSync: true },
        signal: new AbortController().signal,
        show() {},
      },
      {
        stores: {
          texts,
          catalogs: {
            read: async name => JSON.parse(catalogs.get(name) ?? 'null') as TodoistCatalog | undefined,
            // Failing here leaves the old catalog in place while texts keeps what the run has
            // written there.
            async write(name, catalog) {
              // What the run has kept elsewhere is newer then.
              if (fate === 'page closed') throw new TodoistError('cancelled')
              catalogs.set(name, JSON.stringify(catalog))
            },
            remove: async name => void catalogs.delete(name),
          },
        },
        async ask(_token, cursor, commands) {
          if (fate === 'request lost') throw new TodoistError('networkError')
          // Holds for this request only, as the set is cleared after the answer.
          if (fate === 'refused') for (const { args } of commands) todoist.refused.add(args.id)
          const from = fate === 'cursor lost' ? '*' : cursor
          const answer = todoist.answer({
            sync_token: from,
            resource_types: '["items","projects","labels","user"]',
            commands: JSON.stringify(commands),
          })
          todoist.refused.clear()
          // Here the commands have taken effect but the device doesn't learn of it, so its next
          // run has to cope with that. Without commands the answer arrives after all.
          if (fate === 'answer lost' && commands.length > 0) throw new TodoistError('networkError')
          // A copy, as if sent over the line: the device can't share objects with the account.
          return JSON.parse(JSON.stringify(answer))
        },
        deletedIds: () => this.data.deletedTaskIds as Record<string, string>,
        hasLocks: () => true,
        isResetInProgress: () => false,
        hasRoomFor: () => true,
        now: this.clock,
        makeUuid: () => crypto.randomUUID(),
        listsNow: this.lists,
        // Goes through edit so that the connection hears of an import just as it does of the
        // user's own changes.
        changeLists: changes => {
          this.changes++
          this.edit(changes as Lists)
          return true
        },
      },
    ).catch(error => {
      if (!(error instanceof TodoistError)) throw error
    })
  }
}
