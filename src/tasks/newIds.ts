import { useEffect } from 'react'
import type { SharedSetter } from '../core'
import type { Task, TaskId, TaskLists } from './records'

// A task that stands in a note can get another id, as when its line gets a reference. Whatever is open, typed or running
// for it knows the former one, and goes on with it.

/** By each former id, the one that its task bears now. */
const successors = new Map<string, string>()
/** By the id that a task bears now, the one that its card was first drawn with. */
const firstDrawn = new Map<string, string>()
const followers = new Set<() => void>()

interface Renamed {
  id: string
  successor: string
}

function moveCards(renamed: Renamed[]): void {
  const moved = renamed.map(({ id, successor }) => [successor, firstDrawn.get(id) ?? id] as const)
  for (const { id } of renamed) firstDrawn.delete(id)
  for (const [id, first] of moved) firstDrawn.set(id, first)
}

/** A former id can come back, to another line of the same title. */
function forgetReturned(tasks: Task[]): void {
  const holders = new Map([...firstDrawn].map(([id, first]) => [first, id]))
  /** No two cards may have one key: whoever is still drawn with it takes its own. */
  function free(key: string): void {
    const holder = holders.get(key)
    if (holder === undefined) return
    holders.delete(key)
    firstDrawn.delete(holder)
    free(holder)
  }
  for (const { id } of tasks) {
    successors.delete(String(id))
    if (!firstDrawn.has(String(id))) free(String(id))
  }
}

/**
 * In the same turn in which the lists change. `tasks`: as they are from then on. Where several lines have one title, a task
 * may get the id that another one gives up: all move by one step, at once.
 */
export function giveNewIds(renamed: Renamed[], tasks: Task[]): void {
  const next = new Map(renamed.map(({ id, successor }) => [id, successor]))
  for (const [id, present] of successors) successors.set(id, next.get(present) ?? present)
  for (const [id, successor] of next) successors.set(id, successor)
  moveCards(renamed)
  if (renamed.length > 0) for (const follow of followers) follow()
  if (successors.size + firstDrawn.size > 0) forgetReturned(tasks)
}

/** The id that the task bears now. */
export function presentId<Id extends TaskId | null | undefined>(id: Id): Id | string {
  return successors.get(String(id)) ?? id
}

/** For the card of a task. It stays when the id changes, and with it the focus and what is being typed there. */
export const cardKey = ({ id }: Task): TaskId => firstDrawn.get(String(id)) ?? id

/** What the task was known by before, also when the page was loaded anew since. */
export function formerIds({ id, obsidianLegacyId }: Task): string[] {
  const former = [...successors.keys()].filter(other => presentId(other) === String(id))
  return typeof obsidianLegacyId === 'string' ? [...former, obsidianLegacyId] : former
}

/** The same one for as long as the task lives. */
export const firstId = (task: Task): TaskId => formerIds(task).at(-1) ?? task.id

/** Runs the step after tasks have got new ids. Returns the function that ends it. */
export function followNewIds(step: () => void): () => void {
  followers.add(step)
  return () => {
    followers.delete(step)
  }
}

const isRenamed = ({ id }: Task) => presentId(id) !== id

/** An earlier list with the ids that its tasks bear now; the very list when all have kept theirs. */
export const listWithNewIds = <R extends Task>(list: R[]): R[] =>
  list.some(isRenamed) ? list.map(task => (isRenamed(task) ? { ...task, id: presentId(task.id) } : task)) : list

/** For lists with which the next ones are compared. */
export const withNewIds = <L extends Pick<TaskLists, 'tasks' | 'unscheduledTasks'>>(lists: L): L => ({
  ...lists,
  tasks: listWithNewIds(lists.tasks),
  unscheduledTasks: listWithNewIds(lists.unscheduledTasks),
})

/** For the id of a task that is open. */
export function useFollowedId(...setters: SharedSetter<TaskId | null>[]): void {
  useEffect(() => followNewIds(() => setters.forEach(set => void set(presentId))), [])
}
