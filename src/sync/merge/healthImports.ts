import { isMap } from '../../lib/isMap'

// What a phone's health data have fed into habits. No user has changed anything by it.

/** The note of such an import, which a habit carries. */
export const isImport = (value: unknown): value is { timestamp: string } =>
  isMap(value) && typeof value.timestamp === 'string' && 'deviceId' in value

export const laterImport = (one: unknown, other: unknown): unknown =>
  isImport(other) && (!isImport(one) || other.timestamp > one.timestamp) ? other : one

/** One of two copies of a habit, with the later import: that doesn't change the habit's stamp, and counts by itself. */
export function withLaterImport<Habit extends { lastAutoSync?: unknown }>(habit: Habit, other: Habit): Habit {
  const lastAutoSync = laterImport(habit.lastAutoSync, other.lastAutoSync)
  return lastAutoSync === habit.lastAutoSync ? habit : { ...habit, lastAutoSync }
}
