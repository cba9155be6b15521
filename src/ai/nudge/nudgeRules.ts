import { minuteOfDay, timeToMinutes } from '../../lib/civilDate'
import { usualMinutes } from '../../lib/usualMinutes'
import { openInboxTasks, type Task, type VisibilityTest } from '../../tasks'

// When the running time frame has room for one more task, and which tasks could fill it.

export interface NudgeMoment {
  activeFrameForNudge: { minutesRemaining: number } | null
  /** `gapMinutes`: until the next open item of the day. */
  agendaNowMarker: { gapMinutes: number }
}

/** The minutes that a task may take now; 0 when there are too few to begin anything. */
export function nudgeWindow({ activeFrameForNudge, agendaNowMarker }: NudgeMoment): number {
  const left = activeFrameForNudge?.minutesRemaining ?? 0
  const window = Math.min(left, agendaNowMarker.gapMinutes)
  return left > 30 && window >= 15 ? window : 0
}

export interface NudgeLists {
  unscheduledTasks: Task[]
  isVisibleForUser: VisibilityTest
  /** With the views' own filter: what the user has hidden is not proposed. */
  getTasksForDate(date: string): Task[]
  today: string
  thisMinute: Date
}

const hasPassed = ({ isAllDay, startTime, duration }: Task, minute: number) =>
  isAllDay || !startTime || timeToMinutes(startTime) + (duration || usualMinutes) <= minute

/** What waits in the inbox, then what today has left behind. */
export function nudgeCandidates(lists: NudgeLists) {
  const { unscheduledTasks, isVisibleForUser, getTasksForDate, today, thisMinute } = lists
  const minute = minuteOfDay(thisMinute)
  const ofToday = getTasksForDate(today).filter(
    task => !task.completed && !task.imported && !task.isExample && hasPassed(task, minute),
  )
  return [
    ...openInboxTasks(unscheduledTasks, isVisibleForUser).map(task => ({ task, isInbox: true })),
    ...ofToday.map(task => ({ task, isInbox: false })),
  ]
}

export const fitsWindow = ({ duration }: Task, window: number) => !duration || duration <= window
