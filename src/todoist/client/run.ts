import { fromEvent } from '../../core'
import { isMap } from '../../lib/isMap'
import { sameEntries } from '../../lib/sameEntries'
import { breathe } from '../../platform/pageTime'
import { type ListAccess, type Task, type TaskLists, withTodoistNews } from '../../tasks'
import { buildTodoistCloseQueue, splitTodoistCommandResults, type TodoistCloseCommand } from '../completions'
import { runTodoistImport } from '../import/runTodoistImport'
import { itemIdOf, todoistTasksIn } from '../rules/items'
import { todoistCatalogKey } from '../storedKeys'
import type { TodoistCatalog, TodoistSettings, TodoistSync } from '../todoistTypes'
import {
  loadTodoistAccountState,
  saveTodoistAccountState,
  type TodoistAccountState,
  type TodoistStores,
} from './accountState'
import { mergeTodoistSyncResponse, pruneTodoistCatalog } from './catalog'
import { TodoistError } from './todoistError'

/** What a run touches outside itself. */
export interface TodoistWorld extends Pick<ListAccess, 'listsNow' | 'changeLists'> {
  stores: TodoistStores
  ask(token: string, cursor: string, commands: TodoistCloseCommand[], signal: AbortSignal): Promise<unknown>
  /** The ids of deleted tasks; null when nobody can tell. */
  deletedIds(): Record<string, unknown> | null
  /** Whether nobody else can send the same commands meanwhile. */
  hasLocks(): boolean
  isResetInProgress(): boolean
  hasRoomFor(tasks: object[], replaced: object[]): boolean
  now(): Date
  makeUuid(): string
}

export type TodoistView = Pick<TodoistSync, 'catalog' | 'lastSynced' | 'report' | 'pending'>

interface TodoistRun {
  token: string
  /** The connected one; without, the run connects the token's account. */
  account: string | null
  /** Answers the settings with which the run goes on. */
  keepConnection?(user: TodoistCatalog['user']): Promise<TodoistSettings>
  settings: TodoistSettings
  /** Brings tasks in and sends ticks. Otherwise only the catalog is read. */
  isSync: boolean
  signal: AbortSignal
  show(view: TodoistView): void
}

const sameRecords = (one: TodoistCatalog, other: TodoistCatalog | null) =>
  (['user', 'items', 'projects', 'labels'] as const).every(name => one[name] === other?.[name])

const linkedTasks = ({ tasks, unscheduledTasks, recycleBin }: Omit<TaskLists, 'recurringTasks'>) =>
  [tasks, unscheduledTasks, recycleBin].flatMap(todoistTasksIn)

/** One time in which the planner and Todoist learn of each other. It may break off anywhere; the next one goes on. */
export async function runTodoist(run: TodoistRun, world: TodoistWorld): Promise<void> {
  const { token, isSync, signal, show } = run
  const { stores } = world
  let { settings } = run
  let state: TodoistAccountState
  let catalog: TodoistCatalog
  /** As it is stored. */
  let stored: TodoistCatalog | null

  function goOn() {
    if (signal.aborted || world.isResetInProgress()) throw new TodoistError('cancelled')
  }
  async function ask(cursor: string, commands: TodoistCloseCommand[] = []): Promise<unknown> {
    goOn()
    const answer = await world.ask(token, cursor, commands, signal)
    goOn()
    return answer
  }

  if (run.account === null) {
    const first = mergeTodoistSyncResponse(null, await ask('*'))
    const loaded = await loadTodoistAccountState(first.user.id, stores)
    stored = loaded.catalog
    const known = stored ?? first
    catalog = mergeTodoistSyncResponse(known, await ask(known.cursor))
    settings = (await run.keepConnection?.(catalog.user)) ?? settings
    state = { placing: { destination: settings.destination, day: '' }, ...loaded.state }
  } else {
    const loaded = await loadTodoistAccountState(run.account, stores)
    state = loaded.state
    stored = loaded.catalog
    catalog = mergeTodoistSyncResponse(stored, await ask(stored?.cursor ?? '*'))
    if (catalog.user.id !== run.account) throw new TodoistError('accountChanged')
  }
  const accountId = catalog.user.id

  const saveState = () => saveTodoistAccountState(accountId, state, stores.texts)

  /** Without news, the stored catalog stays: from its older cursor, Todoist tells the same again. */
  async function persist() {
    goOn()
    saveState()
    if (!sameRecords(catalog, stored)) {
      await breathe()
      goOn()
      const linkedIds = linkedTasks(world.listsNow()).flatMap(task => itemIdOf(task, accountId) ?? [])
      const queued = (state.queue ?? []).map(({ args }) => args.id)
      catalog = pruneTodoistCatalog(catalog, new Set([...linkedIds, ...queued]))
      await breathe()
      goOn()
      await stores.catalogs.write(todoistCatalogKey + accountId, catalog)
      stored = catalog
      // Thousands of tasks are looked through next.
      await breathe()
      goOn()
    }
    const { queue = [], lastSync = null, report = null } = state
    show({ catalog, pending: queue.length, lastSynced: lastSync, report })
  }

  /** Who has opened a task again while its tick was on its way keeps it open: what has closed the item is no news. */
  function keepReopened(closed: TodoistCloseCommand[]): void {
    const ids = new Set(closed.map(({ localId }) => localId))
    function settled(task: Task): Task {
      const { todoist } = task
      if (!todoist || task.completed || !ids.has(String(task.id))) return task
      return withTodoistNews(task, { todoist: { ...todoist, base: { ...todoist.base, completed: true } } }, world.now())
    }
    const { tasks, unscheduledTasks } = world.listsNow()
    for (const [name, list] of Object.entries({ tasks, unscheduledTasks })) {
      const next = list.map(settled)
      if (!sameEntries(next, list)) world.changeLists({ [name]: fromEvent(next) })
    }
  }

  /** Answers whether Todoist has carried out everything. */
  async function sendTicks(): Promise<boolean> {
    if (settings.completionWriteback && !world.hasLocks()) throw new TodoistError('writeLockUnavailable')
    const { tasks, unscheduledTasks } = world.listsNow()
    const waiting = state.queue ?? []
    const linked = [tasks, unscheduledTasks].flatMap(todoistTasksIn)
    const { queue, send } = buildTodoistCloseQueue(waiting, linked, catalog, settings, world.makeUuid, world.now())
    if (!sameEntries(queue, waiting)) {
      state = { ...state, queue }
      await persist()
    }
    if (send.length === 0) return true
    const answer = await ask(catalog.cursor, send)
    const statuses = isMap(answer) && isMap(answer.sync_status) ? answer.sync_status : {}
    const results = splitTodoistCommandResults(queue, send, statuses)
    state = { ...state, queue: results.queue }
    saveState()
    keepReopened(send.filter(({ uuid }) => results.succeeded.includes(uuid)))
    // One that was sent before may have been carried out then, and its item opened again since: only the answer knows.
    const closed = send.flatMap(command => {
      const item = catalog.items[command.args.id]
      const isClosed = results.succeeded.includes(command.uuid) && !waiting.includes(command)
      return item && isClosed ? [[item.id, { ...item, checked: true }]] : []
    })
    catalog = { ...catalog, items: { ...catalog.items, ...Object.fromEntries(closed) } }
    catalog = mergeTodoistSyncResponse(catalog, answer)
    await persist()
    return results.failed.length === 0
  }

  const planner = () => ({ ...world.listsNow(), blockedIds: world.deletedIds() })

  function importInto({ blockedIds, ...before }: ReturnType<typeof planner>) {
    if (!blockedIds) throw new TodoistError('storageCorrupt')
    const { placing = { destination: settings.destination, day: '' } } = state
    const {
      report,
      placing: placed,
      ...lists
    } = runTodoistImport({
      ...before,
      ...{ cache: catalog, settings, blockedIds, placing, now: world.now() },
    })
    const changed = Object.entries(lists).filter(([name, list]) => list !== before[name as keyof typeof lists])
    return { before, lists, changed, report, placed }
  }

  /** In a full store, nothing that the user types would be saved any more. */
  function checkRoom({ before, lists }: ReturnType<typeof importInto>) {
    const [earlier, next] = [linkedTasks(before), linkedTasks(lists)]
    const [known, staying] = [new Set(earlier), new Set(next)]
    const news = next.filter(task => !known.has(task))
    const replaced = earlier.filter(task => !staying.has(task))
    if (!world.hasRoomFor(news, replaced)) throw new TodoistError('storageFull')
  }

  async function bringIn() {
    const before = planner()
    let made = importInto(before)
    if (made.changed.length > 0) {
      // To find, weigh and draw the changes is too much for one frame. What the user does meanwhile comes first.
      await breathe()
      goOn()
      checkRoom(made)
      await breathe()
      goOn()
      const present = planner()
      if (!sameEntries(Object.values(present), Object.values(before))) {
        made = importInto(present)
        checkRoom(made)
      }
      world.changeLists(Object.fromEntries(made.changed.map(([name, list]) => [name, fromEvent(list)])))
    }
    const { report, placed } = made
    state = { ...state, report, placing: placed, lastSync: report.at }
  }

  await persist()
  if (!isSync) return
  const isSent = await sendTicks()
  await bringIn()
  await persist()
  if (!isSent) throw new TodoistError('commandFailed')
}
