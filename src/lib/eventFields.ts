import { isMap } from './isMap'
import { recordStamp, toInstant } from './mergeStamp'

// Events of sibling apps set single fields, and every device carries out each event in a time of its own. A record notes
// the moment of the event for each such field ("2026-03-12T12:00:00.000Z-1f00ab"). So the latest event counts in whatever
// order they come, and where two copies merge, neither an edit nor an event takes the other back.

export const momentsKey = '_eventFields'

const momentsOf = (record: object): Record<string, unknown> => {
  const moments = Reflect.get(record, momentsKey)
  return isMap(moments) ? moments : {}
}

/** The record with those fields that neither a later event nor a later edit has changed; else the record itself. */
export function withEventFields<R extends object>(record: R, fields: Partial<R>, moment: string): R {
  // An event only knows its second: at the record's own instant, it follows the one that has made the record.
  if (toInstant(recordStamp(record)) > Date.parse(moment.slice(0, 24))) return record
  const known = momentsOf(record)
  const news = Object.entries(fields).filter(([name]) => moment > String(known[name] ?? ''))
  if (news.length === 0) return record
  const moments = Object.fromEntries(news.map(([name]) => [name, moment]))
  return { ...record, ...Object.fromEntries(news), [momentsKey]: { ...known, ...moments } }
}

/** The copy that a merge keeps, with what later events have set in the other. */
export const withLaterEvents = <R extends object>(kept: R, other: R): R =>
  Object.entries(momentsOf(other)).reduce(
    (record, [name, moment]) =>
      withEventFields(record, { [name]: Reflect.get(other, name) } as Partial<R>, String(moment)),
    kept,
  )

/** Whether this copy knows a later event of the field than the other one, or the very event that has set it there. */
export function hasHeard(record: object, other: object, field: string): boolean {
  const [known, moment] = [record, other].map(copy => String(momentsOf(copy)[field] ?? '')) as [string, string]
  const isFromEvent = toInstant(recordStamp(other)) <= Date.parse(moment.slice(0, 24))
  return known > moment || (isFromEvent && known === moment)
}

/** With the moment of the event that has set the field in the other copy. */
export function withMomentOf<R extends object>(record: R, other: object, field: string): R {
  const moment = momentsOf(other)[field]
  return moment ? { ...record, [momentsKey]: { ...momentsOf(record), [field]: moment } } : record
}
