import { isValidCivilDate, localTimestampWithOffset, toDateKey } from '../../lib/civilDate'
import { collapseSpaces, extractTags, stripTagWords } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { priorityWords } from '../protocol'

// The values of events, and what the planner makes of them.

interface Sourced {
  source_app?: unknown
  source_entity_id?: unknown
  [field: string]: unknown
}

/** Only changes of these are announced. */
export const isFromSiblingApp = ({ source_app, source_entity_id }: Sourced) => Boolean(source_app && source_entity_id)

/** Takes the tags out of a title, and puts them before those of a list such as "home, #errands". */
export function splitTitleTags({ title = '', tags = '' }: { title?: string; tags?: string }) {
  const listed = tags.split(',').map(tag => tag.trim().replace(/^#/, '').toLowerCase())
  return {
    title: collapseSpaces(stripTagWords(title)),
    tags: [...new Set([...extractTags(title), ...listed.filter(Boolean)])],
  }
}

const dayMs = 24 * 60 * 60_000
const zonedMoment = /^(\d{4}-\d\d-\d\d)T([01]\d|2[0-3]):[0-5]\d:[0-5]\d(\.\d+)?(Z|[+-]([01]\d|2[0-3]):?[0-5]\d)$/

/** Not every browser reads a zone without its colon. */
export const momentOf = (text: string) => new Date(text.replace(/([+-]\d\d)(\d\d)$/, '$1:$2'))

/** A date and time with its zone: a moment that exists, and has a date with a year of four digits wherever it is read. */
export const isZonedMoment = (text: string) =>
  isValidCivilDate(text.match(zonedMoment)?.[1]) &&
  [-dayMs, dayMs].every(ms => isValidCivilDate(new Date(momentOf(text).getTime() + ms).toISOString().slice(0, 10)))

interface IntentDue {
  due?: string
  all_day?: boolean
}

export function parseIntentDue(due?: string): IntentDue {
  if (due === undefined) return {}
  if (isValidCivilDate(due)) return { due, all_day: true }
  if (isZonedMoment(due)) return { due, all_day: false }
  throw new Error(`invalid due: ${due}`)
}

/** Where a due value stands in the days of this device. */
export function dueToSchedule(due: string | undefined, allDay: boolean | undefined) {
  if (!due) return null
  if (allDay || !due.includes('T')) return { date: due.slice(0, 10), startTime: null, isAllDay: true }
  const moment = momentOf(due)
  return { date: toDateKey(moment), startTime: localTimestampWithOffset(moment).slice(11, 16), isAllDay: false }
}

/** The due value of a task. A time bears the offset of its own day, which a change of the clocks may divide from today. */
export function intentDueOf({ date, startTime, isAllDay }: Pick<Task, 'date' | 'startTime' | 'isAllDay'>) {
  if (!date) return undefined
  const moment = new Date(`${date}T${startTime}:00`)
  return isAllDay || Number.isNaN(moment.getTime())
    ? date
    : `${date}T${startTime}:00${localTimestampWithOffset(moment).slice(19)}`
}

export function normaliseIntentPriority(value?: number | string | null): 0 | 1 | 2 | 3 | undefined {
  if (value == null) return undefined
  const words: readonly string[] = priorityWords
  const priority = typeof value === 'number' ? value : words.indexOf(value.toLowerCase())
  if (priority === 0 || priority === 1 || priority === 2 || priority === 3) return priority
  throw new Error(`invalid priority: ${value}`)
}
