/*
 * Builds a device in memory for tests: a planner whose lists live in a closure, a record of
 * handled events in a database of its own, and an array as log. Tests steer it through isStored
 * and other, and read titles and log.
 */
import type { DatabaseName } from '../../platform/databases'
import type { Handled, IntentLists } from '../handlers/handled'
import { createHandledEvents } from './handledEvents'
import type { World } from './receiveEvent'

export const emptyLists: IntentLists = {
  tasks: [],
  unscheduledTasks: [],
  recurringTasks: [],
  recycleBin: [],
  projects: [],
  goals: [],
  deletedTaskIds: {},
  deletedGoalIds: {},
}

let receivers = 0

/** A device that takes events in. */
export function openReceiver(now = Date.now) {
  let lists = emptyLists
  const receiver = {
    /** Null while it has no lists yet. */
    isStored: true as boolean | null,
    /** Whose tasks its user doesn't see. */
    other: null as string | null,
    /** By line, what went wrong, else the title. */
    log: [] as unknown[],
    titles: () => lists.unscheduledTasks.map(({ title, completed }) => (completed ? `${title} (done)` : title)),
  }
  const world: World = {
    planner: {
      change(step: (lists: IntentLists) => Handled) {
        if (receiver.isStored === null) return null
        const { lists: changed, result } = step(lists)
        // The lists change even when isStored is false, as when memory has a change that the store
        // refused.
        lists = { ...lists, ...changed }
        return { result, isStored: receiver.isStored }
      },
    },
    handled: createHandledEvents(`receiver ${++receivers}` as DatabaseName, now),
    // String joins the ids with commas: ['bob'] becomes 'bob' and is hidden from others, while
    // ['bob', 'ann'] becomes 'bob,ann' and stays visible.
    isVisibleForUser: ({ assignedUserSyncIds = [] }) =>
      !receiver.other || String(assignedUserSyncIds) !== receiver.other,
    log: ({ title, error }) => void receiver.log.push(error ?? title),
    now: () => new Date(now()),
  }
  return Object.assign(receiver, { world })
}
