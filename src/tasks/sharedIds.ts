import { locateTask } from './lookup'
import type { TaskId, TaskLists } from './records'
import { taskTombstone } from './tombstones'

/**
 * The id of a task that a device makes out of what others hold, too: made on two of them before they meet, it is one task. Where
 * it was made before, and then deleted, another one begins.
 */
export const sharedTaskId = (source: string, lists: TaskLists): string =>
  locateTask(source, lists) || taskTombstone(source) ? crypto.randomUUID() : source

/** For a day that leaves its series, and goes on as a task of its own. */
export const idOfMovedDay = (day: TaskId, lists: TaskLists): string => sharedTaskId(`moved-${day}`, lists)
