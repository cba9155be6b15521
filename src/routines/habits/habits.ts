import { addDays, dateOfDayNumber, dayNumber, toDateKey, weekdayOfDate } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import {
  civilDate,
  flag,
  type Kind,
  listOf,
  mapOf,
  number,
  record,
  recordId,
  text,
  type ValueOf,
} from '../../lib/recordKinds'
import { changeRecord } from '../../lib/recordList'

// What the user counts every day: towards a goal ("doMore") or against a ceiling ("limit").

const earlierAimKind = record(
  {
    type: text<'doMore' | 'limit'>,
    target: number,
    scheduledDays: listOf(number),
    /** The last date on which it held. */
    until: civilDate,
  },
  ['type', 'target', 'scheduledDays', 'until'],
)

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
    /** What the user aimed at before, in the order of time. */
    earlierAims: listOf(earlierAimKind),
    ownerSyncId: text,
    createdAt: text,
    archived: flag,
    lastModified: text,
    /** The health data that count it; without, the user does. */
    source: text<'healthKit' | 'healthConnect'>,
    lastAutoSync: record({ deviceId: text, platform: text, timestamp: text }),
  },
  ['id', 'name'],
  { icon: 'Target', color: 'blue', type: 'doMore', target: 1 },
)

export interface Habit extends ValueOf<typeof habitKind> {
  [field: string]: unknown
}

/** What the user chooses of a habit. */
export type HabitFields = Pick<Habit, 'name' | 'icon' | 'color' | 'type' | 'target'> & Partial<Habit>
type HabitAim = Omit<ValueOf<typeof earlierAimKind>, 'until'>

/** Date to habit id to count. */
export const habitLogsKind = mapOf(mapOf(number))
export type HabitLogs = ValueOf<typeof habitLogsKind>
/** "date:habit id" to the instant of that count's last change. */
export type HabitLogTimestamps = Record<string, string>

interface HabitStreak {
  current: number
  best: number
}

export const everyDay = [0, 1, 2, 3, 4, 5, 6]
const longestStreak = 365

/** A habit belongs to the current user of a household, unless it came with an owner. */
export function newHabit(fields: HabitFields, owner: string | null, id: string, now: Date): Habit {
  const ownerSyncId = fields.ownerSyncId ?? owner
  return { ...fields, ...(ownerSyncId && { ownerSyncId }), id, createdAt: now.toISOString(), archived: false }
}

/** A new target or new weekdays hold from today on. */
export const withHabitChanges = (habits: Habit[], id: string, changes: Partial<Habit>, now: Date): Habit[] =>
  changeRecord(habits, id, habit => {
    const lastModified = stampAfter(now, habit.lastModified ?? habit.createdAt)
    return { ...habit, ...changes, ...rememberedAims(habit, changes, addDays(toDateKey(now), -1)), lastModified }
  })

function rememberedAims(habit: Habit, changes: Partial<Habit>, until: string): Pick<Habit, 'earlierAims'> | null {
  const { createdAt } = habit
  const earlierAims = habit.earlierAims ?? []
  const aimOf = ({ type, target, scheduledDays = everyDay }: Habit): HabitAim => ({
    type,
    target,
    scheduledDays: scheduledDays.toSorted(),
  })
  const aim = aimOf(habit)
  const isNew = JSON.stringify(aim) !== JSON.stringify(aimOf({ ...habit, ...changes }))
  const hasHeld = (earlierAims.at(-1)?.until ?? '') < until && !(createdAt && toDateKey(new Date(createdAt)) > until)
  return isNew && hasHeld ? { earlierAims: [...earlierAims, { ...aim, until }] } : null
}

/**
 * Moves a habit within the list that shows only some of them. The others keep their places; archived ones stand behind.
 */
export function withHabitMoved(habits: Habit[], shown: Habit[], from: number, to: number): Habit[] {
  const moved = shown[from]
  if (!moved || !shown[to]) return habits
  const order = shown.toSpliced(from, 1).toSpliced(to, 0, moved)
  const isShown = new Set(shown)
  return [
    ...habits.filter(habit => !habit.archived).map(habit => (isShown.has(habit) ? (order.shift() ?? habit) : habit)),
    ...habits.filter(habit => habit.archived),
  ]
}

/** The habit as it was on a date: with the target and the weekdays that held then. */
export function habitOn(habit: Habit, date: string): Habit {
  const earlier = habit.earlierAims?.find(({ until }) => date <= until)
  if (!earlier) return habit
  const { type, target, scheduledDays } = earlier
  return { ...habit, type, target, scheduledDays }
}

const isScheduledOn = ({ scheduledDays }: Habit, date: string) =>
  scheduledDays?.includes(weekdayOfDate(date) ?? -1) ?? true

/** The habits that count on a date, as they were then. */
export const habitsOn = (habits: Habit[], date: string): Habit[] =>
  habits.map(habit => habitOn(habit, date)).filter(habit => isScheduledOn(habit, date))

/** Older versions stored habits without their days. */
export const withScheduledDays = (habits: Habit[]): Habit[] =>
  habits.map(habit => (habit.scheduledDays ? habit : { ...habit, scheduledDays: everyDay }))

export const habitCount = (logs: HabitLogs, date: string, id: string): number => logs[date]?.[id] ?? 0

export const withHabitCount = (logs: HabitLogs, date: string, id: string, count: number): HabitLogs => ({
  ...logs,
  [date]: { ...logs[date], [id]: Math.max(0, count) },
})

export function isHabitMet({ type, target }: Habit, count: number): boolean {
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
    const date = dateOfDayNumber(day)
    const then = habitOn(habit, date)
    if (!isScheduledOn(then, date)) continue
    if (isHabitMet(then, habitCount(logs, date, habit.id))) {
      run += 1
      best = Math.max(best, run)
    } else {
      current ??= run
      run = 0
    }
  }
  return { current: current ?? run, best }
}
