import { useEffect } from 'react'
import type { SharedSetter } from '../core'
import type { Task, TaskId } from './records'

// A task that stands in a note can get another id, as when its line gets a reference. Whatever is open, typed or running
// for it knows the former one, and goes on with it.

const successors = new Map<string, string>()
/** By the id that a task bears now, the one that it was first drawn with. */
const firstDrawn = new Map<string, string>()
const followers = new Set<() => void>()

/** In the same turn in which the lists change. `tasks`: as they are from then on. */
export function giveNewIds(renamed: { id: string; successor: string }[], tasks: Task[]): void {
  for (const { id, successor } of renamed) {
    successors.set(id, successor)
    firstDrawn.set(successor, firstDrawn.get(id) ?? id)
    // Two ids that named each other would lead nowhere.
    successors.delete(successor)
  }
  // A former id can come back, to another line of the same title.
  if (successors.size > 0) for (const { id } of tasks) successors.delete(String(id))
  if (renamed.length > 0) for (const follow of followers) follow()
}

/** The id that the task bears now. */
export function presentId<Id extends TaskId | null | undefined>(id: Id): Id | string {
  let present = String(id)
  for (let next = successors.get(present); next !== undefined; next = successors.get(present)) present = next
  return present === String(id) ? id : present
}

/** For the card of a task. It stays when the id changes, and with it the focus and what is being typed there. */
export function cardKey({ id }: Task): TaskId {
  const first = firstDrawn.get(String(id))
  return first !== undefined && presentId(first) === String(id) ? first : id
}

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

/** For the id of a task that is open. */
export function useFollowedId(...setters: SharedSetter<TaskId | null>[]): void {
  useEffect(() => followNewIds(() => setters.forEach(set => void set(presentId))), [])
}
