import { jsonText } from '../core'
import { mapOf, text } from '../lib/recordKinds'
import { dateOfStamp } from '../lib/stampDate'
import { habitCount, habitLogsKind, withHabitCount } from '../routines'
import type { SyncedPayload } from './syncedKeys'

const logsKey = 'dar-adarave-habit-logs'

const read = ({ [logsKey]: logs = '{}', 'dar-adarave-habit-log-timestamps': stamps = '{}' }: SyncedPayload) => ({
  logs: habitLogsKind(JSON.parse(logs)) ?? {},
  stamps: mapOf(text)(JSON.parse(stamps)) ?? {},
})

/**
 * A glass here and a glass there make the same count on both sides: only the stamps tell that there were two. Those of a
 * restored backup are no taps, and lie on later days than their counts.
 */
export function withEqualTaps(
  joined: SyncedPayload,
  { agreed, mine, theirs }: Record<'agreed' | 'mine' | 'theirs', SyncedPayload>,
  tappedHabits: Set<string>,
): SyncedPayload {
  const [before, my, their, { logs }] = [read(agreed), read(mine), read(theirs), read(joined)]
  let counted = logs
  for (const [cell, stamp] of Object.entries(my.stamps)) {
    const [date, habit] = [cell.slice(0, 10), cell.slice(11)]
    const stamps = [stamp, their.stamps[cell]]
    if (!tappedHabits.has(habit) || stamps[0] === stamps[1] || stamps.some(at => dateOfStamp(at) !== date)) continue
    const count = habitCount(my.logs, date, habit)
    if (count !== habitCount(their.logs, date, habit)) continue
    counted = withHabitCount(counted, date, habit, 2 * count - habitCount(before.logs, date, habit))
  }
  return counted === logs ? joined : { ...joined, [logsKey]: jsonText(counted) }
}
