/*
 * Works out when to remind of each project's next focus session, and what to say. The first
 * function turns a session into one or two timed reminders, in the form that the look for due
 * reminders also accepts. The second makes the text separately, because the minutes left depend on
 * when it is read.
 */
import type { TFunction } from 'i18next'
import type { Project } from '../goals'
import { instantOn, timeToMinutes } from '../lib/civilDate'
import { nextHyperZelvoSession, sessionItem, sessionTaskCount } from '../routines'
import { indexByProject, type Task, type VisibilityTest } from '../tasks'
import type { ReminderSettings } from './reminderSettings'
import type { Timed } from './triggers'

// The reminders of focus sessions: some minutes ahead, and at the start.

interface SessionReminder extends Timed {
  /**
   * Without the time of day, unlike `id`: a session moved within its day keeps its key but gets a
   * new id, so it can be told again.
   */
  key: string
  type: 'hz-upnext' | 'hz-start'
  project: Project
  date: string
  startsAt: number
}

export interface SessionPlanner {
  goalsProjectsEnabled: boolean
  projects: Project[]
  isVisibleForUser: VisibilityTest
  reminderSettings: ReminderSettings
}

const minuteMs = 60_000
/** Later, "Starting now" is no longer true. */
const startLifeMs = 2 * minuteMs

/** Those of each project's next session. */
export function sessionReminders(planner: SessionPlanner, now: Date): SessionReminder[] {
  const { goalsProjectsEnabled, projects, isVisibleForUser, reminderSettings } = planner
  // Only an explicit false switches these off. The default of ten applies to an absent value,
  // while a stored 0 stays and drops the earlier reminder.
  const { enabled, upNextMinutes = 10 } = reminderSettings.hyperZelvo ?? {}
  if (!goalsProjectsEnabled || enabled === false) return []
  return projects.flatMap(project => {
    if (project.status === 'archived' || !isVisibleForUser(project)) return []
    const next = nextHyperZelvoSession(project, now, isVisibleForUser)
    if (!next) return []
    const { date, startTime } = sessionItem({ project, isCompleted: false, ...next })
    if (!startTime) return []
    const start = timeToMinutes(startTime)
    const startsAt = instantOn(date, start)
    // For a session at 08:00 and ten minutes ahead, the first reminder comes at 07:50 and lasts
    // until 08:00, the second from 08:00 until 08:02. The first thus ends just as the other
    // begins.
    const remind = (type: SessionReminder['type'], aheadMs: number, lifeMs: number): SessionReminder => {
      const [key, at] = [`${type}-${project.id}-${date}`, startsAt - aheadMs]
      return { key, type, id: `${key}-${at}`, of: project.id, at, until: at + lifeMs, project, date, startsAt }
    }
    const atStart = remind('hz-start', 0, startLifeMs)
    const aheadMs = upNextMinutes * minuteMs
    // The earlier reminder must fall on the session's own day. A session at 00:05 with ten minutes
    // ahead gets only the one at its start.
    const isAhead = upNextMinutes > 0 && start >= upNextMinutes
    return isAhead ? [remind('hz-upnext', aheadMs, aheadMs), atStart] : atStart
  })
}

interface TaskPlanner {
  tasks: Task[]
  unscheduledTasks: Task[]
  isVisibleForUser: VisibilityTest
}

/** `time` is when it is read. */
export function sessionText(reminder: SessionReminder, time: number, planner: TaskPlanner, t: TFunction): string {
  const { project, date, type, startsAt } = reminder
  const title = String(project.title)
  if (type === 'hz-start') return t('reminders.hzStartingNow', { title })
  // Counted from the time of reading: for a start at 08:00, a reminder read at 07:53:40 says 6
  // minutes, not 10.
  const minutes = Math.round((startsAt - time) / minuteMs)
  const tasks = [planner.tasks, planner.unscheduledTasks].flatMap(list => indexByProject(list).get(project.id))
  // Tasks the user may not see are taken out first, so that the number doesn't include them. With
  // none left, the text without a count is used.
  const count = sessionTaskCount({ project, date }, tasks.filter(planner.isVisibleForUser))
  return t(count > 0 ? 'reminders.hzUpNextWithTasks' : 'reminders.hzUpNext', { title, minutes, count })
}
