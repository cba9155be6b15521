import type { Project } from '../../goals'
import { inProjectTest, openInboxTasks, type Task, type TaskLists, uncompleted, type VisibilityTest } from '../../tasks'

// Which tasks AI may find a time for: the panels count and list them, and a model gets no others.

interface Schedulable extends Pick<TaskLists, 'tasks' | 'unscheduledTasks'> {
  isVisibleForUser: VisibilityTest
  goalsProjectsEnabled: boolean
  projects: Pick<Project, 'id' | 'status'>[]
  today: string
}

/** Those of projects wait there for their turn. */
export const inboxToSchedule = ({
  unscheduledTasks,
  isVisibleForUser,
  goalsProjectsEnabled,
  projects,
}: Omit<Schedulable, 'tasks' | 'today'>) => {
  const isInProject = inProjectTest(goalsProjectsEnabled ? projects : [])
  return openInboxTasks(unscheduledTasks, isVisibleForUser).filter(task => !isInProject(task))
}

/** What was planned up to today and is still to be done. */
export const unfinishedTasks = ({
  tasks,
  isVisibleForUser,
  today,
}: Pick<Schedulable, 'tasks' | 'isVisibleForUser' | 'today'>) =>
  uncompleted(tasks).filter(
    task => task.date && task.date <= today && !task.imported && !task.isExample && isVisibleForUser(task),
  )

const latestCount = 40

const startOf = ({ date, startTime }: Task) => `${date} ${startTime ?? ''}`

/** Ten years leave thousands behind. */
const latest = (tasks: Task[]) =>
  tasks.toSorted((a, b) => (startOf(a) < startOf(b) ? -1 : Number(startOf(a) > startOf(b)))).slice(-latestCount)

/** Of more, a model's answer would be cut off. */
const urgentCount = 100

const deadlineOf = ({ deadline }: Task) => deadline || '9999'

/** By deadline, then by priority; what is alike stays in the inbox's order. */
const mostUrgent = (tasks: Task[]) =>
  tasks
    .toSorted((a, b) => deadlineOf(a).localeCompare(deadlineOf(b)) || (b.priority ?? 0) - (a.priority ?? 0))
    .slice(0, urgentCount)

/** Of the inbox, or of what earlier days and today have left undone. */
export type SchedulingFeature = 'smartScheduling' | 'aiReschedule'

export const tasksToSchedule = (feature: SchedulingFeature, planner: Schedulable) =>
  feature === 'smartScheduling' ? mostUrgent(inboxToSchedule(planner)) : latest(unfinishedTasks(planner))
