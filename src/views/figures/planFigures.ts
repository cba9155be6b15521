import {
  completedDatesOf,
  expandRecurrence,
  isMainInboxTask,
  type RecurringTask,
  type Task,
  type TaskLists,
  type VisibilityTest,
  visibleDaysOf,
} from '../../tasks'

// What was planned from one date to another, and what was done of it.

export interface FigureLists extends Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recurringTasks'> {
  isVisibleForUser: VisibilityTest
}

export interface PlanFigures {
  scheduled: number
  completed: number
  plannedMinutes: number
  spentMinutes: number
  focusMinutes: number
}

const minutesIn = (items: Task[], field: 'duration' | 'focusMinutes') =>
  items.reduce((sum, item) => sum + (Number(item[field]) || 0), 0)

export const plannedMinutes = (items: Task[]) => minutesIn(items, 'duration')
export const focusMinutes = (items: Task[]) => minutesIn(items, 'focusMinutes')

/** The user's scheduled tasks and due inbox tasks of the dates. Series are not among them. */
export function plannedTasks({ tasks, unscheduledTasks, isVisibleForUser }: FigureLists, from: string, to: string) {
  const isWithin = (date: string | null | undefined) => Boolean(date && date >= from && date <= to)
  return {
    scheduled: tasks.filter(task => isWithin(task.date) && !task.imported && isVisibleForUser(task)),
    due: unscheduledTasks.filter(task => isWithin(task.deadline) && isMainInboxTask(task) && isVisibleForUser(task)),
  }
}

export interface SeriesDates {
  template: RecurringTask
  done: string[]
  open: string[]
}

/** The days of a series that the user sees. */
export function seriesDates(
  template: RecurringTask,
  from: string,
  to: string,
  isVisibleForUser: VisibilityTest,
): SeriesDates {
  const completed = completedDatesOf(template)
  const dates = expandRecurrence(template, from, to).filter(visibleDaysOf(template, isVisibleForUser))
  return {
    template,
    done: dates.filter(date => completed.has(date)),
    open: dates.filter(date => !completed.has(date)),
  }
}

/** What was changed for single dates of a series, other than leaving them out, doesn't count. */
export function planFigures(items: Task[], series: SeriesDates[]): PlanFigures {
  const completed = items.filter(task => task.completed)
  const figures = {
    scheduled: items.length,
    completed: completed.length,
    plannedMinutes: plannedMinutes(items),
    spentMinutes: plannedMinutes(completed),
    focusMinutes: focusMinutes(items),
  }
  for (const { template, done, open } of series) {
    const minutes = Number(template.duration) || 0
    figures.scheduled += done.length + open.length
    figures.completed += done.length
    figures.plannedMinutes += (done.length + open.length) * minutes
    figures.spentMinutes += done.length * minutes
  }
  return figures
}

/** Inbox tasks that were done without a date, a deadline or a project. */
export const doneInboxTasks = ({ unscheduledTasks, isVisibleForUser }: FigureLists): Task[] =>
  unscheduledTasks.filter(
    task => isMainInboxTask(task) && task.completed && !task.deadline && !task.projectId && isVisibleForUser(task),
  )
