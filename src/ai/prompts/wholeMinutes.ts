import type { Kind } from '../../lib/recordKinds'

/** A length that a task can have. */
export const wholeMinutes: Kind<number> = value => {
  const minutes = Number.isInteger(value) ? (value as number) : 0
  return minutes >= 1 && minutes <= 1440 ? minutes : undefined
}
