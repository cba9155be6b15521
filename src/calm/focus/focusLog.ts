import { isValidCivilDate, toDateKey } from '../../lib/civilDate'
import type { FocusLog } from '../../routines'
import type { FocusRecords } from '../calmRecords'

// The planner's focus log is a base plus one session for each focus record. So minutes recorded on two devices add up when
// their records merge, where one log would overwrite the other.

/** Another window writes log, base and records one by one: only when all have rested this long do they belong together. */
export const focusRestMs = 1000

export const focusMinutesIn = (log: FocusLog, period: string) =>
  Object.keys(log)
    .filter(date => date.startsWith(period))
    .reduce((sum, date) => sum + (log[date]?.totalMinutes ?? 0), 0)

/** A block of focused work counts once, for the day on which it is recorded. */
export function withFocusRecord(records: FocusRecords, id: string, minutes: number, now: Date): FocusRecords {
  return records[id]
    ? records
    : { ...records, [id]: { id, date: toDateKey(now), minutes, updatedAt: now.toISOString() } }
}

export function rebuildFocusLog(base: FocusLog | null, records: FocusRecords): FocusLog {
  const log = Object.fromEntries(Object.entries(base ?? {}).filter(([, entry]) => entry))
  for (const record of Object.values(records)) {
    if (!isValidCivilDate(record?.date) || !Number.isFinite(record.minutes) || record.minutes <= 0) continue
    const entry = log[record.date]
    log[record.date] = {
      ...entry,
      totalMinutes: (entry?.totalMinutes ?? 0) + record.minutes,
      sessions: (entry?.sessions ?? 0) + 1,
    }
  }
  return log
}

const minutesOn = (log: FocusLog, date: string) => log[date]?.totalMinutes ?? 0

/** The log with the minutes that base and records have and it lacks; the same log when it lacks none. */
export function raisedFocusLog(log: FocusLog, base: FocusLog | null, records: FocusRecords): FocusLog {
  const due = Object.entries(rebuildFocusLog(base, records))
  const raised = due.filter(([date, entry]) => entry.totalMinutes > minutesOn(log, date))
  if (raised.length === 0) return log
  const entries = raised.map(([date, entry]) => {
    const { totalMinutes, sessions } = entry
    return [date, { ...entry, ...log[date], totalMinutes, sessions }]
  })
  return { ...log, ...Object.fromEntries(entries) }
}

/**
 * The base with what others, such as the classic layout's focus mode, have added to the log; the same base when there is
 * nothing. The first base of a device is the one that follows from null.
 */
export function settledFocusBase(log: FocusLog, base: FocusLog | null, records: FocusRecords): FocusLog {
  const due = rebuildFocusLog(base, records)
  const recorded = rebuildFocusLog(null, records)
  const added = Object.entries(log).filter(([date, entry]) => entry.totalMinutes > minutesOn(due, date))
  if (base && added.length === 0) return base
  const entries = added.map(([date, entry]) => [
    date,
    {
      ...entry,
      totalMinutes: Math.max(0, entry.totalMinutes - minutesOn(recorded, date)),
      sessions: Math.max(0, entry.sessions - (recorded[date]?.sessions ?? 0)),
    },
  ])
  return { ...base, ...Object.fromEntries(entries) }
}
