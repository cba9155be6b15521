import { dateOfDayNumber, dayNumber, toDateKey, weekdayOfDayNumber } from '../lib/civilDate'
import { stampAfter } from '../lib/mergeStamp'
import { flag, type Kind, listOf, mapOf, number, record, recordId, text, type ValueOf } from '../lib/recordKinds'
import { changeRecord } from '../lib/recordList'

// What the user counts every day: towards a goal ("doMore") or against a ceiling ("limit").

export const habitKind = record(
  {
    id: recordId as Kind<string>,
    name: text,
    icon: text,
    color: text,
    type: text<'doMore' | 'limit'>,
    target: number,
    unit: text,
    /** 0 (Sunday) to 6; absent: every day. */
    scheduledDays: listOf(number),
    ownerSyncId: text,
    createdAt: text,
    archived: flag,
    lastModified: text,
  },
  ['id', 'name'],
  { icon: 'Target', color: 'blue', type: 'doMore', target: 1 },
)

export interface Habit extends ValueOf<typeof habitKind> {
  [field: string]: unknown
}

/** What the user chooses of a habit. */
export type HabitFields = Pick<Habit, 'name' | 'icon' | 'color' | 'type' | 'target'> & Partial<Habit>

/** Date to habit id to count. */
export const habitLogsKind = mapOf(mapOf(number))
export type HabitLogs = ValueOf<typeof habitLogsKind>
/** "date:habit id" to the instant of that count's last change. */
export type HabitLogTimestamps = Record<string, string>

export interface HabitStreak {
  current: number
  best: number
}

const everyDay = [0, 1, 2, 3, 4, 5, 6]
const longestStreak = 365

/** A habit belongs to the current user of a household, unless it came with an owner. */
export function newHabit(fields: HabitFields, owner: string | null, id: string, now: Date): Habit {
  const ownerSyncId = fields.ownerSyncId ?? owner
  return { ...fields, ...(ownerSyncId && { ownerSyncId }), id, createdAt: now.toISOString(), archived: false }
}

export const withHabitChanges = (habits: Habit[], id: string, changes: Partial<Habit>, now: Date): Habit[] =>
  changeRecord(habits, id, habit => ({ ...habit, ...changes, lastModified: stampAfter(now, habit.lastModified) }))

/** Older versions stored habits without their days. */
export const withScheduledDays = (habits: Habit[]): Habit[] =>
  habits.map(habit => (habit.scheduledDays ? habit : { ...habit, scheduledDays: everyDay }))

export const habitCount = (logs: HabitLogs, date: string, id: string): number => logs[date]?.[id] ?? 0

export const withHabitCount = (logs: HabitLogs, date: string, id: string, count: number): HabitLogs => ({
  ...logs,
  [date]: { ...logs[date], [id]: Math.max(0, count) },
})

function isMet({ type, target }: Habit, count: number): boolean {
  return type === 'limit' ? count <= target : count >= target
}

/** Runs of scheduled days on which the target was met, back to the habit's first day; today counts like any other. */
export function habitStreak(habit: Habit, logs: HabitLogs, today: string): HabitStreak {
  const lastDay = dayNumber(today)
  const created = habit.createdAt ? dayNumber(toDateKey(new Date(habit.createdAt))) : Number.NaN
  const firstDay = Math.max(lastDay - longestStreak + 1, created || 0)
  let current: number | null = null
  let best = 0
  let run = 0
  for (let day = lastDay; day >= firstDay; day--) {
    if (habit.scheduledDays && !habit.scheduledDays.includes(weekdayOfDayNumber(day))) continue
    if (isMet(habit, habitCount(logs, dateOfDayNumber(day), habit.id))) {
      run += 1
      best = Math.max(best, run)
    } else {
      current ??= run
      run = 0
    }
  }
  return { current: current ?? run, best }
}
