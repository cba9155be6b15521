import { toDateKey } from './civilDate'

/** The local date of a stored instant. Texts in local time begin with it; those in UTC, ending in "Z", may not. */
export const dateOfStamp = (stamp: string | null | undefined): string | undefined =>
  stamp?.endsWith('Z') ? toDateKey(new Date(stamp)) : stamp?.slice(0, 10)
