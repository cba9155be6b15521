import { oncePerRecord } from '../../lib/oncePerRecord'
import type { Task } from '../../tasks'
import type { TodoistItem } from '../todoistTypes'

export const isTodoistFlagSet = (value: unknown) => value === true || value === 1

export const todoistIdText = (value: unknown) => String(value ?? '')

export const isLiveTodoistItem = ({ is_deleted, checked }: TodoistItem) =>
  !isTodoistFlagSet(is_deleted) && !isTodoistFlagSet(checked)

/** What comes from outside may bear any id, that of an object's own functions too. */
export const recordOf = <T>(records: Record<string, T>, id: string): T | undefined =>
  Object.hasOwn(records, id) ? records[id] : undefined

const idStart = 'todoist:'

/** A repeating item has a task for each time that was ticked, and `due` tells them apart. */
export const todoistTaskId = (accountId: string, itemId: string, due?: string | null) =>
  `${idStart}${accountId}:${itemId}${due ? `:${due}` : ''}`

const isFromTodoist = ({ id }: Pick<Task, 'id'>) => typeof id === 'string' && id.startsWith(idStart)

/** The few among ten years of tasks. */
export const todoistTasksIn = oncePerRecord((list: Task[]) => list.filter(isFromTodoist))

/** Answers the item for which a task stands, by the task's own id: a copy under another id stands for none. */
export function itemFinder(accountId: string): (task: Pick<Task, 'id'>) => string | null {
  const start = todoistTaskId(accountId, '')
  return ({ id }) => {
    if (typeof id !== 'string' || !id.startsWith(start)) return null
    const end = id.indexOf(':', start.length)
    return id.slice(start.length, end < 0 ? undefined : end) || null
  }
}

export const itemIdOf = (task: Pick<Task, 'id'>, accountId: string) => itemFinder(accountId)(task)

/** Whether the account still has a say in a task. */
export const isLinkedToTodoistAccount = (task: Pick<Task, 'id' | 'todoist'>, accountId: string) =>
  task.todoist?.accountId === accountId && !task.todoist.isOver && itemIdOf(task, accountId) === task.todoist.id
