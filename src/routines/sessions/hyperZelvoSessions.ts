import type { HyperZelvoSessionConfig } from '../../goals'
import { addDays, minuteOfDay, timeToMinutes, toDateKey, weekdayOfDate } from '../../lib/civilDate'
import type { VisibilityTest } from '../../tasks'

// The focus sessions of projects: on which date a project's next one falls, and which belong to a date.

interface SessionProject {
  id: string
  status?: string
  [field: string]: unknown
}

export interface HyperZelvoSession<P extends SessionProject = SessionProject> {
  project: P
  date: string
  isCompleted: boolean
  isOverdue: boolean
}

export const sessionConfigOf = (project: SessionProject) =>
  project.hyperzelvo as HyperZelvoSessionConfig | null | undefined

const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday']
/** How far back a missed session is still offered, and how far ahead the next one is looked for. */
const daysBack = 7
const daysAhead = 365

/** When a date's session starts, in minutes of the day, and how long it lasts. */
export const sessionSpan = (config: HyperZelvoSessionConfig, date: string) => ({
  start: timeToMinutes(config.scheduledTimeOverrides?.[date] ?? config.scheduledTime),
  duration: config.scheduledDurationOverrides?.[date] || config.scheduledDuration || 60,
})

const everybody: VisibilityTest = () => true

/** How a date's session went, if it is over for the user. */
export const completionOn = (config: HyperZelvoSessionConfig, date: string, isVisibleForUser = everybody) =>
  config.completions?.find(completion => completion.date === date && isVisibleForUser(completion))

function hasPassed(config: HyperZelvoSessionConfig, date: string, now: Date): boolean {
  const today = toDateKey(now)
  if (date !== today) return date < today
  const { start, duration } = sessionSpan(config, date)
  const hasTime = Boolean(config.scheduledTimeOverrides?.[date] ?? config.scheduledTime)
  return hasTime && start + duration <= minuteOfDay(now)
}

const isOnWeekday = (date: string, days: string[]) => days.includes(weekdays[weekdayOfDate(date) ?? -1] ?? '')

/** The dates before today on which a session would count as missed, had these weekdays been planned all along. */
export const lastDatesOf = (days: string[], now: Date): string[] =>
  Array.from({ length: daysBack }, (_, day) => addDays(toDateKey(now), day - daysBack)).filter(date =>
    isOnWeekday(date, days),
  )

/** The date of the project's next session that is neither done nor skipped; a missed one comes first. */
function nextSessionDate(
  config: HyperZelvoSessionConfig,
  now: Date,
  isVisibleForUser: VisibilityTest,
): string | undefined {
  const firstDate = config.createdAt ? toDateKey(new Date(config.createdAt)) : ''
  const isOpen = (date: string) =>
    date >= firstDate && !config.skippedDates?.includes(date) && !completionOn(config, date, isVisibleForUser)
  if (config.isRecurring === false) {
    const date = config.scheduledDate
    return date && isOpen(date) ? date : undefined
  }
  const today = toDateKey(now)
  for (let day = -daysBack; config.scheduledDays?.length && day <= daysAhead; day++) {
    const date = addDays(today, day)
    if (isOnWeekday(date, config.scheduledDays) && isOpen(date)) return date
  }
  return undefined
}

/** The session that a project waits for; null while its sessions are off, or when none is left. */
export function nextHyperZelvoSession(
  project: SessionProject,
  now: Date,
  isVisibleForUser = everybody,
): Pick<HyperZelvoSession, 'date' | 'isOverdue'> | null {
  const config = sessionConfigOf(project)
  const date = config?.enabled ? nextSessionDate(config, now, isVisibleForUser) : undefined
  return config && date ? { date, isOverdue: hasPassed(config, date, now) } : null
}

/** The sessions to show on a date, in the order of the projects. */
export function hyperZelvoSessionsForDate<P extends SessionProject>(
  projects: P[],
  date: string,
  now: Date,
  isVisibleForUser = everybody,
): HyperZelvoSession<P>[] {
  return projects.flatMap(project => {
    const config = sessionConfigOf(project)
    if (!config?.enabled) return []
    const next = project.status === 'archived' ? null : nextHyperZelvoSession(project, now, isVisibleForUser)
    const isNext = next?.date === date
    if (!isNext && !completionOn(config, date, isVisibleForUser)) return []
    return { project, date, isCompleted: !isNext, isOverdue: isNext && next.isOverdue }
  })
}

/** Whether a session can be started now: it is today's, and its time has come but not passed. */
export function isHyperZelvoSessionReachable(
  session: Pick<HyperZelvoSession, 'date' | 'isOverdue'> | null,
  config: HyperZelvoSessionConfig,
  now: Date,
): boolean {
  if (!session || session.isOverdue || session.date !== toDateKey(now)) return false
  return sessionSpan(config, session.date).start <= minuteOfDay(now)
}
