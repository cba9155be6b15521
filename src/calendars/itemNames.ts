import { textDigest, toHex } from '../lib/sha256'
import type { Task } from '../tasks'

// What the items of calendars are called. A sync server can read ids, and nothing else: no word of a title stands in them.

export const digestOf = (text: string) => toHex(textDigest(text)).slice(0, 16)

/** An id ends with a date, which of several days that is, and for a moved day of a series when it would have been. */
export const ending = String.raw`-\d{4}-\d\d-\d\d(?:-day\d+)?(?:~\d{4}-\d\d-\d\d)?`

/** For an item without a UID. `time` is that of its own clock, which is the same on every device. */
export const nameOfTitle = (time: string, title: string) => `imported-${digestOf(`${time}-${title}`)}`

/** In the years before 0 and after 9999, dates look different: there it is the end of the id. */
const beforeEnding = new RegExp(`(?=${ending}$|$)`)
/** For an item whose id another one has: some programs give one UID to many. */
export const idApart = (id: string, ...marks: string[]) => id.replace(beforeEnding, `-${digestOf(marks.join('-'))}`)

/** The name under which it is noted down whether a to-do is done on a day. */
export function tickOf({ id, icalUid, date }: Task): string {
  const [, name, day] = String(id).match(/^(?:file:)?(?:todo:)?(.+)-(\d{4}-\d\d-\d\d)(?:-day\d+)?$/s) ?? []
  return name ? `${name}::${day}` : `${icalUid}::${date}`
}
