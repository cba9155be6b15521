import type { HyperZelvoSessionConfig } from '../../goals'
import { addDays, minutesToTime, toDateKey } from '../../lib/civilDate'
import type { Task, VisibilityTest } from '../../tasks'
import { type HyperZelvoSession, hyperZelvoSessionsForDate, sessionConfigOf, sessionSpan } from './hyperZelvoSessions'

// The focus sessions that wait for the user, and what is said of them outside the timelines.

type SessionProject = HyperZelvoSession['project']

const missedDays = [7, 6, 5, 4, 3, 2, 1, 0]

const startOf = ({ project, date }: HyperZelvoSession) => sessionSpan(configOf(project), date).start

const configOf = (project: SessionProject): HyperZelvoSessionConfig => sessionConfigOf(project) ?? { enabled: false }

/** Today's open sessions and those that were missed, missed ones first, then by their start. */
export function dueHyperZelvoSessions<P extends SessionProject>(
  projects: P[],
  now: Date,
  isVisibleForUser?: VisibilityTest,
): HyperZelvoSession<P>[] {
  const today = toDateKey(now)
  const recent = missedDays.map(days => addDays(today, -days))
  return projects
    .flatMap(project => {
      // One that happens once can be missed for long.
      const onceOn = configOf(project).scheduledDate ?? today
      const dates = new Set(onceOn < today ? [onceOn, ...recent] : recent)
      return [...dates].flatMap(date => hyperZelvoSessionsForDate([project], date, now, isVisibleForUser))
    })
    .filter(session => !session.isCompleted)
    .sort((a, b) => Number(b.isOverdue) - Number(a.isOverdue) || startOf(a) - startOf(b))
}

const defaultSessionColor = '#4f46e5'

/** A session as an item of a day. Its start is empty when it has none. */
export function sessionItem({ project, date, isOverdue }: HyperZelvoSession) {
  const config = configOf(project)
  const { start, duration } = sessionSpan(config, date)
  const time = config.scheduledTimeOverrides?.[date] ?? config.scheduledTime
  return {
    id: project.id,
    title: String(project.title ?? ''),
    colorHex: config.color || defaultSessionColor,
    startTime: time ? minutesToTime(start) : '',
    duration,
    isOverdue,
    date,
  }
}

/** The sessions of a date that are still to be done and have a start. */
export const openSessionItems = (
  projects: SessionProject[],
  date: string,
  now: Date,
  isVisibleForUser: VisibilityTest,
) =>
  hyperZelvoSessionsForDate(projects, date, now, isVisibleForUser)
    .filter(session => !session.isCompleted)
    .map(sessionItem)
    .filter(({ startTime }) => startTime)

/** The open tasks that a session begins with: its templates count until they have become tasks. */
export function sessionTaskCount({ project, date }: Pick<HyperZelvoSession, 'project' | 'date'>, tasks: Task[]) {
  const ofProject = tasks.filter(task => task.projectId === project.id)
  const templates = configOf(project).templateTasks
  const waiting = Array.isArray(templates) && !ofProject.some(task => task.hyperzelvoSessionDate === date)
  return ofProject.filter(task => !task.archived && !task.completed).length + (waiting ? templates.length : 0)
}
