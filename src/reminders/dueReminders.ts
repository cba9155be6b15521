import { toDateKey } from '../lib/civilDate'
import type { Timed } from './triggers'

// What has come due since somebody last looked. A sleeping device has no ticks, so a look goes back to the one before it.

/** Who opens the page within this time, or moves a task to a moment just passed, is still told "now". */
export const promptMs = 2 * 60_000

export interface Look {
  /** When it was; null before the first one. */
  at: number | null
  /** The ids of what has come since midnight. */
  told: string[]
}

/** Of each task the latest reminder counts, while it still tells something. */
export function lookForReminders<R extends Timed>(reminders: R[], last: Look, now: Date): { due: R[]; look: Look } {
  const time = now.getTime()
  const isSameDay = last.at !== null && toDateKey(new Date(last.at)) === toDateKey(now)
  const told = isSameDay ? last.told : []
  const since = Math.min(last.at ?? time, time - promptMs)
  const passed = reminders
    .filter(({ id, at }) => at > since && at <= time && !told.includes(id))
    .sort((a, b) => a.at - b.at)
  const latest = new Map(passed.map(reminder => [reminder.of, reminder]))
  return {
    due: [...latest.values()].filter(({ until }) => time < until),
    look: { at: time, told: [...told, ...passed.map(({ id }) => id)] },
  }
}
