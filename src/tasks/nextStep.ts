import { isValidCivilDate, nextCivilDate, snapToQuarter } from '../lib/civilDate'
import type { Task } from './records'

// What comes next for a task that was planned and not finished.

export interface PlannedSlot {
  date: string
  startTime: string | null
  isAllDay: boolean
}

export interface ContinueStep {
  kind: 'continue'
  task: Task
  slot: PlannedSlot & { duration?: number }
  /** Where the task would go instead. */
  unschedule?: 'project' | 'inbox'
  remove?: true
}

export type NextStep =
  | ContinueStep
  | { kind: 'followUp'; task: Task }
  | { kind: 'moved'; task: Task; slot: PlannedSlot }
  | { kind: 'schedule'; task: Task; date: string }
  | { kind: 'none' }

export const noNextStep: NextStep = Object.freeze({ kind: 'none' })

export const isRecurringItem = (item: Task) =>
  Boolean(item.recurringTemplateId) ||
  item.isRecurring === true ||
  item.isRecurringSeries === true ||
  item.isRuzaSyntheticOccurrence === true ||
  String(item.id).startsWith('recurring-')

/** Where a task stands in the plan, if it has a day and a time. */
export const plannedSlot = ({ date, startTime = null, isAllDay }: Task): PlannedSlot | null =>
  isValidCivilDate(date) && (isAllDay || startTime) ? { date, startTime, isAllDay: Boolean(isAllDay) } : null

/** What is left of a plan, in quarter hours; the whole plan when nothing, or all of it, was recorded. */
export function remainingMinutes(planned: number, recorded: number): number {
  if (!(planned > 0) || !(recorded > 0) || recorded >= planned) return planned
  return Math.min(planned, snapToQuarter(planned - recorded, Math.ceil))
}

/** What is left of a task's time. A whole day stays one. */
export const remainingDuration = ({ duration, isAllDay }: Task, recorded: number) =>
  isAllDay || duration === undefined ? duration : remainingMinutes(duration, recorded)

/** The same time tomorrow, for a task that wasn't started on its day. `recorded`: the minutes of other days. */
export function continueTomorrowAction(
  task: Task | null | undefined,
  { today, recorded = 0 }: { today: string; recorded?: number },
): NextStep {
  const tomorrow = nextCivilDate(today)
  if (!task?.id || isRecurringItem(task) || !tomorrow) return noNextStep
  return {
    kind: 'continue',
    task,
    slot: {
      date: tomorrow,
      startTime: task.startTime ?? null,
      duration: remainingDuration(task, recorded),
      isAllDay: Boolean(task.isAllDay),
    },
    ...(!task.imported && { unschedule: task.projectId ? 'project' : 'inbox', remove: true }),
  }
}
