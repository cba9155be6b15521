import { isMap } from './isMap'

/** No date can name a later one. */
const lastInstant = 8.64e15

/**
 * The stamp of a change that must win every merge against the record it changes, even when that record was last changed
 * by a device with a fast clock: the later of `now` and `earlier` + `gap` ms.
 */
export function stampAfter(now: Date, earlier: string | null | undefined, gap = 1): string {
  const last = earlier ? Date.parse(earlier) : Number.NaN
  const instant = Number.isNaN(last) ? now.getTime() : Math.max(now.getTime(), last + gap)
  return new Date(Math.min(instant, lastInstant)).toISOString()
}

/** Just enough to win against the copy that is known here: what was changed elsewhere meanwhile stays the later one. */
export const justAfter = (last: string | null | undefined) => stampAfter(new Date(0), last)

/** A missing stamp is the epoch. An unreadable one is NaN, which is neither earlier nor later than any other. */
export const toInstant = (stamp: unknown) => (stamp ? Date.parse(String(stamp)) : 0)

export const isLaterStamp = (one: unknown, other: unknown) => one !== other && toInstant(one) > toInstant(other)

/** Of a record that two devices may make alike before they meet. */
export const madeAt = (now: Date) => ({ createdAt: now.toISOString(), lastModified: now.toISOString() })

/** How the ids of such records begin. */
const madeAlike = /^(hz|moved)-/

/** Whether nobody has changed such a record since it was made. Then it takes nothing away from a copy that somebody has. */
export const isAsMade = (record: unknown) =>
  isMap(record) &&
  madeAlike.test(String(record.id)) &&
  Boolean(record.createdAt) &&
  record.createdAt === record.lastModified

/** When a record of any kind was last changed. */
export function recordStamp(record: unknown): string {
  if (!isMap(record)) return ''
  const stamps = [record.updatedAt, record.lastModified, record.createdAt]
  return stamps.find((stamp): stamp is string => typeof stamp === 'string' && stamp !== '') ?? ''
}
