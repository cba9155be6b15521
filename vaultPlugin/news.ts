import type { KnownNote } from './copyMemory'

// Several copies of a vault tell of the same notes, and one may have slept for a month.

/** How far clocks of two devices may be apart. */
const clocksApartMs = 10 * 60_000
/** By then, what carries the notes about has brought two texts of one note together. */
const joiningMs = 2 * 60_000

type Known = Pick<KnownNote, 'agreed' | 'latest' | 'latestAt'>

/** Whether this copy's note has something that the server's lacks. `differsFor`: how long the two have been different. */
export function isNews({ agreed, latest, latestAt = 0 }: Known, mark: string, mtime: number, differsFor: number) {
  if (latest === undefined || agreed === latest) return mark !== latest
  if (mark === latest) return false
  // Unchanged here, while another copy has told of something newer.
  if (mark === agreed) return mtime > latestAt + clocksApartMs
  return mtime > latestAt || (agreed !== undefined && differsFor > joiningMs)
}
