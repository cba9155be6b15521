import { addDays } from '../../lib/civilDate'
import { type Habit, type HabitFields, type HabitLogs, habitCount, withHabitCount } from './habits'

// Habits that a phone's health data count. Counts only ever rise by it.

export type HealthKind = 'steps' | 'sleep'
type HealthSource = 'healthKit' | 'healthConnect'
/** Null while it is not known. */
export type HealthPerms = Record<HealthKind, boolean | null>

interface HealthPlatform {
  name: 'iOS' | 'Android'
  source: HealthSource
  provider: string
}

export const healthPlatform = (isIos: boolean): HealthPlatform =>
  isIos
    ? { name: 'iOS', source: 'healthKit', provider: 'Apple Health' }
    : { name: 'Android', source: 'healthConnect', provider: 'Health Connect' }

const kindOfUnit: Partial<Record<string, HealthKind>> = { steps: 'steps', min: 'sleep', minutes: 'sleep' }

/** What a habit is fed with, if it is. */
export const healthKindOf = ({ source, unit }: Pick<Habit, 'source' | 'unit'>) =>
  source ? kindOfUnit[unit ?? ''] : undefined

/** Whether the user has withdrawn what the habit is fed with. */
export function isSyncPaused(habit: Pick<Habit, 'source' | 'unit'>, perms: HealthPerms): boolean {
  const kind = healthKindOf(habit)
  return kind !== undefined && perms[kind] === false
}

const weekMs = 7 * 86_400_000

/** Whether a phone's health data have fed a habit lately. */
export const isAutoSynced = ({ lastAutoSync }: Habit, now: Date) =>
  now.getTime() - Date.parse(lastAutoSync?.timestamp ?? '') < weekMs

const presets = {
  steps: { name: 'Steps', icon: 'Footprints', color: 'green', target: 10_000, unit: 'steps' },
  sleep: { name: 'Sleep', icon: 'Moon', color: 'indigo', target: 480, unit: 'min' },
}

export const healthHabit = (kind: HealthKind, source: HealthSource): HabitFields => ({
  ...presets[kind],
  type: 'doMore',
  scheduledDays: [0, 1, 2, 3, 4, 5, 6],
  source,
})

const importedDays = 7

interface ImportInput {
  habits: Habit[]
  logs: HabitLogs
  perms: HealthPerms
  source: HealthSource
  today: string
  /** What the phone has counted on a date; null when it doesn't say. */
  read(kind: HealthKind, date: string): number | null
}

/** The raised counts, and the raised habits that the phone has told today's count of; null when none has risen. */
export function importHealth({ habits, logs, perms, source, today, read }: ImportInput) {
  const fed = habits.filter(habit => !habit.archived && habit.source === source && !isSyncPaused(habit, perms))
  const raisedIds = new Set<string>()
  const heardToday = new Set<string>()
  let raisedLogs = logs
  for (let day = 0; day < importedDays; day++) {
    const date = addDays(today, -day)
    for (const habit of fed) {
      const kind = healthKindOf(habit)
      const value = kind ? read(kind, date) : null
      if (value === null) continue
      if (day === 0) heardToday.add(habit.id)
      if (value <= habitCount(logs, date, habit.id)) continue
      raisedIds.add(habit.id)
      raisedLogs = withHabitCount(raisedLogs, date, habit.id, value)
    }
  }
  return raisedIds.size > 0 ? { logs: raisedLogs, syncedIds: [...raisedIds].filter(id => heardToday.has(id)) } : null
}

/** Without today's counts of what the user no longer shares. */
export function withoutWithdrawn(logs: HabitLogs, habits: Habit[], withdrawn: HealthKind[], today: string): HabitLogs {
  const counts = { ...logs[today] }
  for (const habit of habits) {
    const kind = healthKindOf(habit)
    if (!habit.archived && habit.source === 'healthConnect' && kind && withdrawn.includes(kind)) delete counts[habit.id]
  }
  return Object.keys(counts).length === Object.keys(logs[today] ?? {}).length ? logs : { ...logs, [today]: counts }
}
