import { isValidCivilDate } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import type { TodoistDue } from '../todoistTypes'

interface DateTime {
  /** "YYYY-MM-DD" */
  date: string | null
  /** "HH:MM" */
  time: string | null
}

const none: DateTime = { date: null, time: null }

const clock = { dateStyle: 'short', timeStyle: 'short', hourCycle: 'h23' } as const

/** The clock of a time zone; of the device where nobody knows the zone. */
export function dateTimeInZone(instant: Date, zone = ''): DateTime {
  if (Number.isNaN(instant.getTime())) return none
  // Swedish dates have the form of ours.
  const written = (timeZone?: string) => formatDateForLocale(instant, { ...clock, timeZone }, 'sv')
  let text: string
  try {
    text = written(zone || undefined)
  } catch {
    text = written()
  }
  const [date = null, time = null] = text.split(' ')
  return { date, time }
}

const dueText = /^(\d{4}-\d\d-\d\d)(?:T(([01]\d|2[0-3]):[0-5]\d)(?::\d\d(?:\.\d+)?)?(Z|[+-]\d\d:\d\d)?)?$/

/** A time without a zone is the same on every clock. */
export function parseTodoistDue(due: TodoistDue | null | undefined, zone?: string): DateTime {
  const text = due?.datetime ?? due?.date
  const [, date, time = null, , offset] = dueText.exec(typeof text === 'string' ? text : '') ?? []
  if (!isValidCivilDate(date)) return none
  return offset ? dateTimeInZone(new Date(String(text)), zone) : { date, time }
}
