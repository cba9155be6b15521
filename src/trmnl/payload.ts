/*
 * Turns one day of tasks, habits and routines into the short, translated texts and numbers that
 * the display shows. Building, fingerprinting and trimming are separate steps without shared
 * state: the caller builds the whole payload, compares its fingerprint with the last one sent, and
 * trims only what it is about to post. The current moment comes in with the day, so the same input
 * gives the same payload.
 */
import type { TFunction } from 'i18next'
import { dayAtNoon, minuteOfDay, minutesToTime, timeToMinutes } from '../lib/civilDate'
import { formatDuration } from '../lib/durationText'
import { formatDateForLocale } from '../lib/localeText'
import { displayTitle } from '../lib/titleText'
import type { TodayRoutine } from '../routines'
import { isImportedEvent, type Task } from '../tasks'

// What the display is told of a day, under the names that its template knows.

interface ScheduleEntry {
  /**
   * In the user's clock format; empty for an all-day item or one without a start.
   */
  time: string
  dur: string
  title: string
  done: boolean
  /**
   * A translated label, empty when the item has no priority.
   */
  pri: string
  allDay: boolean
  /**
   * True only for imported events that have ended. The user's own unfinished tasks count as
   * overdue instead.
   */
  past: boolean
}

interface UpcomingEntry {
  time: string
  title: string
}

export interface TrmnlPayload {
  date: string
  day_name: string
  date_label: string
  current_time: string
  weather: string
  schedule: ScheduleEntry[]
  /**
   * Counts the user's own tasks. Imported events stand in the schedule but stay out of total,
   * completed, overdue, pct and time_planned.
   */
  total: number
  completed: number
  overdue: number
  pct: number
  time_planned: string
  upcoming: UpcomingEntry[]
  /**
   * The first of `upcoming`, so it can be an imported event too.
   */
  next_task: UpcomingEntry | null
  inbox_count: number
  habits: { name: string; count: number; target: number; pct: number }[]
  routines: { name: string; time: string; dur: string }[]
  note: string
}

export interface TrmnlDay {
  date: string
  now: Date
  /** All that stands on the day for this user, appointments included. */
  items: Task[]
  inboxCount: number
  habits: { name: string; count: number; target?: number }[]
  /** Of today; none while they are switched off. */
  routines: Pick<TodayRoutine, 'name' | 'startTime' | 'duration' | 'isAllDay'>[]
  note: string
  use24HourClock: boolean
  language: string
  t: TFunction
}

/**
 * An empty whole gives 0 instead of NaN; 1 of 3 gives 33.
 */
const percent = (part: number, whole: number) => (whole > 0 ? Math.round((part / whole) * 100) : 0)

const priorityLabels = { 1: 'task.lowPriority', 2: 'task.mediumPriority', 3: 'task.highPriority' } as const

/**
 * Compares times as text, which matches clock order while hours have two digits: '09:30' comes
 * before '14:05'. A missing time counts as empty text and comes first.
 */
const byTime = (one: { startTime?: string | null }, other: { startTime?: string | null }) =>
  (one.startTime ?? '').localeCompare(other.startTime ?? '', 'en')

/** Everything, however long; `trimTrmnlPayload` makes it fit. */
export function buildTrmnlPayload(day: TrmnlDay): TrmnlPayload {
  const { date, now, t, language } = day
  const minute = minuteOfDay(now)
  // For a 12-hour clock '14:05' becomes 2:05 with the pm label, and '00:10' becomes 12:10 with the
  // am label, because a remainder of 0 falls through to 12.
  function clock(time: string | null | undefined) {
    if (!time || day.use24HourClock) return time ?? ''
    const [hours, minutes] = [Math.floor(timeToMinutes(time) / 60), time.slice(-2)]
    return `${hours % 12 || 12}:${minutes} ${t(hours % 24 < 12 ? 'common.am' : 'common.pm')}`
  }
  // Doesn't wrap at midnight: 23:30 plus 60 minutes gives 1470, beyond any minute of the day, so
  // such an item isn't over before the day is.
  const endOf = ({ startTime, duration }: { startTime?: string | null; duration?: number | null }) =>
    timeToMinutes(startTime) + (duration ?? 0)
  const isTimed = ({ isAllDay, startTime }: Task) => !isAllDay && Boolean(startTime)

  const items = day.items.toSorted(byTime)
  const tasks = items.filter(item => !isImportedEvent(item))
  const completed = tasks.filter(task => task.completed).length
  // An item that starts this very minute is still upcoming; one minute later an unfinished task of
  // the user's counts as overdue.
  const upcoming = items
    .filter(item => !item.completed && isTimed(item) && timeToMinutes(item.startTime) >= minute)
    .slice(0, 3)
    .map(item => ({ time: clock(item.startTime), title: displayTitle(item.title).slice(0, 32) }))
  // Drops routines that have ended: one from 08:00 for 30 minutes is gone at 08:30. All-day ones
  // stay and come first.
  const routines = day.routines
    .filter(routine => routine.isAllDay || !routine.startTime || endOf(routine) > minute)
    .toSorted((one, other) => Number(Boolean(other.isAllDay)) - Number(Boolean(one.isAllDay)) || byTime(one, other))

  return {
    date,
    day_name: formatDateForLocale(dayAtNoon(date), { weekday: 'long' }, language),
    date_label: formatDateForLocale(dayAtNoon(date), { month: 'short', day: 'numeric' }, language),
    current_time: clock(minutesToTime(minute)),
    weather: '',
    schedule: items.map(item => ({
      time: item.isAllDay ? '' : clock(item.startTime),
      dur: formatDuration(item.duration ?? 0, t),
      title: displayTitle(item.title).slice(0, 40),
      done: Boolean(item.completed),
      pri: item.priority ? t(priorityLabels[item.priority]) : '',
      allDay: Boolean(item.isAllDay),
      past: isImportedEvent(item) && isTimed(item) && endOf(item) <= minute,
    })),
    total: tasks.length,
    completed,
    overdue: tasks.filter(task => !task.completed && isTimed(task) && timeToMinutes(task.startTime) < minute).length,
    pct: percent(completed, tasks.length),
    time_planned: formatDuration(
      tasks.reduce((sum, task) => sum + (task.duration ?? 0), 0),
      t,
    ),
    upcoming,
    next_task: upcoming[0] ?? null,
    inbox_count: day.inboxCount,
    habits: day.habits.slice(0, 5).map(({ name, count, target = 1 }) => ({
      name: name.slice(0, 20),
      count,
      target,
      pct: Math.min(100, percent(count, target)),
    })),
    routines: routines.slice(0, 8).map(({ name, startTime, duration, isAllDay }) => ({
      name: name.slice(0, 30),
      time: isAllDay ? t('task.allDay') : (startTime ?? ''),
      dur: isAllDay ? '' : formatDuration(duration ?? 0, t),
    })),
    note: day.note.slice(0, 80),
  }
}

/** What the passing of time alone doesn't change. */
export function trmnlFingerprint(payload: TrmnlPayload, routines: TrmnlDay['routines']): string {
  // Takes out the fields worked out from the current minute, and `past` from each entry. The
  // routines passed in are added whole, since the payload holds at most eight of them with
  // shortened names.
  const { current_time: _, overdue: __, upcoming: ___, next_task: ____, schedule, ...rest } = payload
  return JSON.stringify({ ...rest, schedule: schedule.map(({ past: _, ...entry }) => entry), routines })
}

/**
 * Counts UTF-8 bytes, not characters, so an accented letter weighs more than a plain one.
 */
const sizeOf = (payload: TrmnlPayload) => new TextEncoder().encode(JSON.stringify(payload)).length

/** Leaves out of the schedule what matters least: what is done, what is past, then what comes last. */
export function trimTrmnlPayload(payload: TrmnlPayload, limit = 4600): TrmnlPayload {
  let trimmed = payload
  // Only the schedule shrinks, so the totals still count entries that were left out. With an empty
  // schedule the loop ends even if the rest is over the limit.
  while (sizeOf(trimmed) > limit && trimmed.schedule.length > 0) {
    const { schedule } = trimmed
    const done = schedule.findIndex(entry => entry.done)
    const past = schedule.findIndex(entry => entry.past)
    const dropped = done >= 0 ? done : past >= 0 ? past : schedule.length - 1
    trimmed = { ...trimmed, schedule: schedule.toSpliced(dropped, 1) }
  }
  return trimmed
}
