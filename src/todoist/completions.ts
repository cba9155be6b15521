import { sameData } from '../lib/canonicalJson'
import { lazily } from '../lib/lazily'
import type { Task, TodoistLink } from '../tasks'
import { isLinkedToTodoistAccount, isLiveTodoistItem, isTodoistFlagSet, recordOf, todoistIdText } from './rules/items'
import { todoistScope } from './rules/scope'
import type { TodoistCatalog, TodoistItem, TodoistSettings } from './todoistTypes'

// What is ticked here closes its item in Todoist, if that can't harm anything there.

export interface TodoistCloseCommand {
  /** Stays the same however often the command is sent: Todoist carries it out once. */
  uuid: string
  type: 'item_close'
  args: { id: string }
  accountId: string
  localId: string
}

type Readiness = 'none' | 'outOfScope' | 'recurring' | 'parent' | 'assignedElsewhere' | 'ready'

function readinessTest(catalog: TodoistCatalog, settings: TodoistSettings, now: Date): (task: Task) => Readiness {
  const { items, projects, user } = catalog
  const isInScope = todoistScope(settings, projects, now, user.timezone)
  const isOrWasInScope = todoistScope({ ...settings, includeOverdue: true }, projects, now, user.timezone)
  const parents = lazily(
    () => new Set(Object.values(items).flatMap(item => (isLiveTodoistItem(item) && item.parent_id) || [])),
  )

  /** What was ticked in the evening may be sent the day after. What was put off there since is another matter. */
  const hasOnlyPassed = (item: TodoistItem, link: TodoistLink) =>
    isOrWasInScope(item) && sameData(item.due ?? null, link.due ?? null)

  function readinessOf(item: TodoistItem | undefined, link: TodoistLink): Readiness {
    if (!item || !isLiveTodoistItem(item) || !(isInScope(item) || hasOnlyPassed(item, link))) return 'outOfScope'
    if (isTodoistFlagSet(item.due?.is_recurring)) return 'recurring'
    if (parents().has(item.id)) return 'parent'
    const responsible = todoistIdText(item.responsible_uid)
    return responsible && responsible !== user.id ? 'assignedElsewhere' : 'ready'
  }
  return task =>
    settings.completionWriteback &&
    task.completed &&
    isLinkedToTodoistAccount(task, user.id) &&
    task.todoist?.base?.completed === false
      ? readinessOf(recordOf(items, String(task.todoist.id)), task.todoist)
      : 'none'
}

export const todoistWritebackReadiness = (task: Task, ...moment: Parameters<typeof readinessTest>) =>
  readinessTest(...moment)(task)

const unsafe: Readiness[] = ['recurring', 'parent', 'assignedElsewhere']

/** What the user has to close in Todoist. */
export function blockedWrites(tasks: Task[], ...moment: Parameters<typeof readinessTest>): Task[] {
  const readinessOf = readinessTest(...moment)
  return tasks.filter(task => unsafe.includes(readinessOf(task)))
}

const mostAtOnce = 25

/** `send`: what is to go out now. The rest waits, such as that of tasks that were opened again. */
export function buildTodoistCloseQueue(
  queue: TodoistCloseCommand[],
  tasks: Task[],
  catalog: TodoistCatalog,
  settings: TodoistSettings,
  makeUuid: () => string,
  now: Date,
): { queue: TodoistCloseCommand[]; send: TodoistCloseCommand[] } {
  const { id: accountId } = catalog.user
  const readinessOf = readinessTest(catalog, settings, now)
  const ready = new Map(tasks.flatMap(task => (readinessOf(task) === 'ready' ? [[String(task.id), task]] : [])))
  const ids = new Set(queue.length > 0 ? tasks.map(({ id }) => String(id)) : [])

  const kept = queue.filter(command => {
    const item = recordOf(catalog.items, command.args.id)
    return command.accountId === accountId && item && isLiveTodoistItem(item) && ids.has(command.localId)
  })
  const queued = new Set(kept.map(({ localId }) => localId))
  const added = [...ready].flatMap(([localId, { todoist }]): TodoistCloseCommand[] =>
    queued.has(localId)
      ? []
      : [{ uuid: makeUuid(), type: 'item_close', args: { id: String(todoist?.id) }, accountId, localId }],
  )
  const next = [...kept, ...added]
  return { queue: next, send: next.filter(({ localId }) => ready.has(localId)).slice(0, mostAtOnce) }
}

/** Refused commands go behind the others, or a few of them would hold up all. */
export function splitTodoistCommandResults(
  queue: TodoistCloseCommand[],
  sent: TodoistCloseCommand[],
  statuses: Record<string, unknown>,
): { queue: TodoistCloseCommand[]; failed: TodoistCloseCommand[]; succeeded: string[] } {
  const isConfirmed = ({ uuid }: TodoistCloseCommand) => recordOf(statuses, uuid) === 'ok'
  const failed = sent.filter(command => !isConfirmed(command))
  const waiting = queue.filter(command => !sent.includes(command))
  return { queue: [...waiting, ...failed], failed, succeeded: sent.filter(isConfirmed).map(({ uuid }) => uuid) }
}
