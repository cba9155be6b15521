/*
 * Chooses what the phone counts down to and works out the times and texts of that countdown.
 * `findUpNext` weighs the next task against the focus sessions and gives one common shape, or
 * null; `buildUpNextCountdown` takes that shape and passes null through. The current time is
 * handed in, so both steps can work from the same moment.
 */
import type { TFunction } from 'i18next'
import { minuteOfDay, minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { plainTitle } from '../../lib/titleText'
import type { sessionItem } from '../../routines'
import { type EnergyKind, type Task, taskEnergyOf } from '../../tasks'

// What the phone's live activity counts down to.

export interface UpNextItem {
  title: string
  startTime: string
  duration: number
  energy: EnergyKind
  /** Stands before the title in a notification. */
  bodyPrefix: string
}

type Session = ReturnType<typeof sessionItem> & { taskCount: number }

const startOf = (item: { startTime?: string | null }) => timeToMinutes(item.startTime)

/** The next task, or a focus session that begins no later. */
export function findUpNext(
  nextTask: Task | undefined,
  sessions: Session[],
  now: Date,
  t: TFunction,
): UpNextItem | null {
  // A session counts until the minute in which it ends: from 10:00 for 60 minutes, it still stands
  // at 10:59 but not at 11:00.
  const [session] = sessions
    .filter(item => !item.isOverdue && item.startTime && startOf(item) + item.duration > minuteOfDay(now))
    .sort((a, b) => startOf(a) - startOf(b))
  // On equal starts the session wins over the task.
  if (session && (!nextTask || startOf(session) <= startOf(nextTask))) {
    const { title, startTime, duration, taskCount } = session
    const waiting = taskCount > 0 ? [t('reminders.taskCount', { count: taskCount })] : []
    // The empty last part leaves a separator at the end, so the title can follow directly, as in
    // "Garden · … · ".
    const bodyPrefix = [title, ...waiting, ''].join(' · ')
    return { title: 'hyperZELVO', startTime, duration, energy: taskEnergyOf({ title }), bodyPrefix }
  }
  if (!nextTask) return null
  const { title, startTime, duration = 0 } = nextTask
  return {
    title: plainTitle(title),
    startTime: startTime ?? '',
    duration,
    energy: taskEnergyOf(nextTask),
    bodyPrefix: '',
  }
}

interface CountdownTexts {
  until: string
  at: string
  formatTime(time: string): string
}

/** To the end of what runs, or to the start of what comes. */
export function buildUpNextCountdown(item: UpNextItem | null, now: Date, texts: CountdownTexts) {
  if (!item) return null
  const minute = startOf(item)
  // The constructor carries minutes over into hours, so minute 570 becomes 09:30 local time on the
  // date of `now`.
  const start = new Date(now.getFullYear(), now.getMonth(), now.getDate(), 0, minute).getTime()
  const end = start + item.duration * 60_000
  // The very start counts as in progress. The label of the end wraps at midnight: 23:30 plus 60
  // minutes is 1470, shown as 00:30, while `end` itself stays on the next day.
  const inProgress = now.getTime() >= start
  return {
    title: item.bodyPrefix + item.title,
    inProgress,
    timeLabel: inProgress
      ? `${texts.until} ${texts.formatTime(minutesToTime((minute + item.duration) % 1440))}`
      : `${texts.at} ${texts.formatTime(minutesToTime(minute))}`,
    energy: item.energy,
    countdownStartMs: inProgress ? start : now.getTime(),
    countdownEndMs: inProgress ? end : start,
  }
}
