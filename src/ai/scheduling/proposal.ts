import { type Interval, overlaps } from '../../lib/busyTime'
import { clockMinutes, minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { defaultTaskColor } from '../../lib/taskColors'
import { usualMinutes } from '../../lib/usualMinutes'
import {
  hasId,
  type ListChanges,
  type Task,
  type TaskId,
  type TaskLists,
  withScheduledTask,
  withTask,
} from '../../tasks'
import type { Placement, ScheduleProposal, ScheduleSlot } from '../prompts/scheduling'
import type { SchedulingFeature } from './schedulableTasks'

// What still holds of a proposal. A model errs, and while it thinks and the user reads, tasks are done, moved and deleted.

export interface PlacedTask extends Omit<Placement, 'taskId' | 'time'> {
  task: Task
  /** "HH:MM" */
  startTime: string
}

interface UnplacedTask {
  taskId: TaskId
  /** The model's own words, or the name of ours. */
  reason?: string
}

export const minutesFor = ({ duration }: Task) => duration || usualMinutes

type FreeTime = Pick<ScheduleSlot, 'date' | 'start' | 'end'>

const intervalOf = ({ start, end }: FreeTime): Interval => ({ start: timeToMinutes(start), end: timeToMinutes(end) })

function intervalFor({ task, startTime }: Pick<PlacedTask, 'task' | 'startTime'>): Interval {
  const start = timeToMinutes(startTime)
  return { start, end: start + minutesFor(task) }
}

/** Parts the placements into those that can be kept now, each task once, and the rest. `open`: the tasks that may move. */
export function checkProposal({ placements, unplaceable }: ScheduleProposal, open: Task[], free: FreeTime[]) {
  const placed: PlacedTask[] = []
  const refused: UnplacedTask[] = []
  for (const { taskId, time, ...placement } of placements) {
    const task = open.find(hasId(taskId))
    const minute = clockMinutes(time.padStart(5, '0'))
    if (placed.some(other => other.task === task)) continue
    if (!task || minute === null) {
      refused.push({ taskId, reason: task ? 'noTime' : 'gone' })
      continue
    }
    const planned = { ...placement, task, startTime: minutesToTime(minute) }
    const wanted = intervalFor(planned)
    const isFree =
      free.some(slot => {
        const { start, end } = intervalOf(slot)
        return slot.date === planned.date && start <= wanted.start && wanted.end <= end
      }) && !placed.some(other => other.date === planned.date && overlaps(intervalFor(other), wanted))
    if (isFree) placed.push(planned)
    else refused.push({ taskId, reason: 'taken' })
  }
  const isPlaced = ({ taskId }: UnplacedTask) => placed.some(({ task }) => hasId(taskId)(task))
  return { placed, unplaced: [...refused, ...unplaceable].filter(entry => !isPlaced(entry)) }
}

/** The lists with all these tasks at their times. */
export function withPlacedTasks(
  feature: SchedulingFeature,
  lists: TaskLists,
  placed: (PlacedTask & { transitionId: string })[],
  now: Date,
): ListChanges {
  const changes: Partial<TaskLists> = {}
  for (const { task, date, startTime, transitionId } of placed) {
    const present = { ...lists, ...changes }
    const plan = { date, startTime, isAllDay: false }
    const record = { ...plan, duration: minutesFor(task), color: task.color || defaultTaskColor }
    Object.assign(
      changes,
      feature === 'aiReschedule'
        ? withTask(present, task.id, found => ({ ...found, ...plan, transitionId }))
        : withScheduledTask(present, task.id, record, now),
    )
  }
  return changes
}
