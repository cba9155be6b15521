import { isValidCivilDate, localTimestampWithOffset } from '../../lib/civilDate'
import { toInstant } from '../../lib/mergeStamp'
import { completedDatesOf, type TaskLists, withToggledCompletion } from '../../tasks'

// Tasks that were ticked in the pane beside the notes. The planner may not have them yet.

export interface Tick {
  actionId: string
  type: string
  taskId?: string
  /** One day of a repeating task. */
  templateId?: string
  instanceDate?: string
  /** Instants. */
  completedAt?: string
  createdAt: string
}

const patienceMs = 7 * 24 * 60 * 60_000

interface Known extends Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recurringTasks'> {
  now: Date
  /** Whether the task was deleted. */
  isGone(id: string): boolean
  /** By which a task is known now. */
  presentId(id: string): string
}

export interface ClassifiedTicks {
  apply: Tick[]
  /** Their tasks are yet to come. */
  hold: Tick[]
  stale: Tick[]
}

export function classifySidebarActions(ticks: Tick[], known: Known): ClassifiedTicks {
  const ids = new Set([...known.tasks, ...known.unscheduledTasks].map(({ id }) => String(id)))
  const sorted: ClassifiedTicks = { apply: [], hold: [], stale: [] }
  for (const tick of ticks) {
    const taskId = tick.taskId && known.presentId(String(tick.taskId))
    const hasDay =
      isValidCivilDate(tick.instanceDate) && known.recurringTasks.some(({ id }) => String(id) === tick.templateId)
    const isOld = !(known.now.getTime() - Date.parse(tick.createdAt) <= patienceMs)
    if (tick.type !== 'task_complete') sorted.stale.push(tick)
    else if (tick.templateId ? hasDay : taskId && ids.has(taskId)) sorted.apply.push({ ...tick, taskId })
    else if (isOld || (!tick.templateId && taskId && known.isGone(taskId))) sorted.stale.push(tick)
    else sorted.hold.push(tick)
  }
  return sorted
}

/** The tasks and days that were ticked, and not yet here. */
export function applySidebarActions(lists: TaskLists, ticks: Tick[], now: Date): TaskLists {
  let present = lists
  for (const { taskId = '', templateId, instanceDate = '', completedAt } of ticks) {
    const series = present.recurringTasks.find(({ id }) => String(id) === templateId)
    const task = [...present.tasks, ...present.unscheduledTasks].find(({ id }) => String(id) === taskId)
    if (series ? completedDatesOf(series).has(instanceDate) : task?.completed) continue
    const at = new Date(toInstant(completedAt) || now)
    const id = series ? `recurring-${templateId}-${instanceDate}` : taskId
    const moment = { now: at, newId: crypto.randomUUID() }
    present = { ...present, ...withToggledCompletion(present, id, localTimestampWithOffset(at), moment) }
  }
  return present
}
