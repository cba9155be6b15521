import { isValidCivilDate, nextQuarterHour, quarterHour, snapToQuarter, toDateKey } from '../../lib/civilDate'
import { type HyperZelvoSessionConfig, lastDatesOf } from '../../routines'

// What the form for a project's focus sessions holds, and the record that it makes.

export interface TemplateTask {
  id: string
  name: string
  notes: string
}

export interface SessionFields {
  isOn: boolean
  icon: string
  color: string
  isRecurring: boolean
  /** Weekdays, such as "monday". */
  days: string[]
  /** The date of a session that happens once. */
  date: string
  start: string
  /** Minutes. */
  duration: number
  templateTasks: TemplateTask[]
}

const inQuarters = (minutes: number) => Math.max(quarterHour, snapToQuarter(minutes))

/** A new session begins at the next quarter hour, which late in the evening is tomorrow's. */
export function sessionFields(block: HyperZelvoSessionConfig | null, now: Date): SessionFields {
  const next = nextQuarterHour(now)
  return {
    isOn: block?.enabled ?? false,
    icon: block?.icon || 'BookOpen',
    color: block?.color || '#4f46e5',
    isRecurring: block?.isRecurring !== false,
    days: block?.scheduledDays ?? [],
    date: isValidCivilDate(block?.scheduledDate) ? block.scheduledDate : next.date,
    start: block?.scheduledTime || next.startTime,
    duration: block?.scheduledDuration || 60,
    templateTasks: (block?.templateTasks as TemplateTask[] | undefined) ?? [],
  }
}

/**
 * What an open form shows once the stored block is another one. Switched off, or back to the other kind of session, it
 * still knows what the block no longer holds.
 */
export function laterFields(shown: SessionFields, block: HyperZelvoSessionConfig | null, now: Date): SessionFields {
  if (!block) return { ...shown, isOn: false }
  const fields = sessionFields(block, now)
  return fields.isRecurring ? { ...fields, date: shown.date } : { ...fields, days: shown.days }
}

export const changedDuration = (minutes: number, steps: 1 | -1) =>
  Math.min(480, Math.max(quarterHour, minutes + steps * quarterHour))

const without = <Value>(record: Record<string, Value> | undefined, key: string) => {
  const { [key]: _, ...others } = record ?? {}
  return others
}

/**
 * The fields laid over the present block: what was done, cancelled or set for one date stays. Null while sessions are
 * off. `plannedDays`: the weekdays as the form opened, of which one may have been taken away by mistake and put back.
 */
export function sessionBlock(
  fields: SessionFields,
  present: HyperZelvoSessionConfig | null,
  now: Date,
  plannedDays: string[] = [],
): HyperZelvoSessionConfig | null {
  if (!fields.isOn) return null
  const { icon, color, isRecurring, days, date, start, templateTasks } = fields
  const duration = inQuarters(fields.duration)
  const block: HyperZelvoSessionConfig = {
    ...present,
    enabled: true,
    icon,
    color,
    isRecurring,
    scheduledDays: isRecurring ? days : [],
    scheduledDate: isRecurring ? null : date,
    scheduledTime: start,
    scheduledDuration: duration,
    templateTasks,
    completions: present?.completions ?? [],
    createdAt: present?.createdAt ?? now.toISOString(),
  }
  if (!present) return block
  if (isRecurring) {
    // On a weekday that is new, nothing was planned until now, nor missed.
    const [scheduledDays, skippedDates] = [present.scheduledDays ?? [], present.skippedDates ?? []]
    const firstDate = toDateKey(new Date(block.createdAt ?? now))
    const unplanned = lastDatesOf(
      days.filter(day => !scheduledDays.includes(day) && !plannedDays.includes(day)),
      now,
    ).filter(date => date >= firstDate && !skippedDates.includes(date))
    return unplanned.length > 0 ? { ...block, skippedDates: [...skippedDates, ...unplanned] } : block
  }
  // Who plans a session for this very date wants it, and at the time that the form says.
  if (present.skippedDates) block.skippedDates = present.skippedDates.filter(skipped => skipped !== date)
  if (present.scheduledTimeOverrides && start !== present.scheduledTime) {
    block.scheduledTimeOverrides = without(present.scheduledTimeOverrides, date)
  }
  if (present.scheduledDurationOverrides && duration !== inQuarters(present.scheduledDuration ?? 60)) {
    block.scheduledDurationOverrides = without(present.scheduledDurationOverrides, date)
  }
  return block
}
