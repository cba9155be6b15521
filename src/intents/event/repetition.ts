import { isValidCivilDate, toDateKey } from '../../lib/civilDate'
import type { RecurrenceRule } from '../../tasks'

// How an event says that a task repeats: a word, or a rule of RFC 5545.

const ruleOfWord: Record<string, string> = {
  daily: 'FREQ=DAILY',
  weekdays: 'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR',
  weekly: 'FREQ=WEEKLY',
  monthly: 'FREQ=MONTHLY',
  yearly: 'FREQ=YEARLY',
}

export function recurringToRrule(value?: string): string | undefined {
  if (value === undefined) return undefined
  const word = value.toLowerCase()
  if (Object.hasOwn(ruleOfWord, word)) return ruleOfWord[word]
  if (value.startsWith('FREQ=')) return value
  throw new Error(`Invalid recurring value: ${value}`)
}

const weekdayNames = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA']

type Pattern = Pick<RecurrenceRule, 'type' | 'daysOfWeek' | 'monthDay' | 'monthWeekday'>

/** What the planner calls a frequency with its interval. */
const typeOfPeriod: Record<string, RecurrenceRule['type']> = {
  'DAILY 1': 'daily',
  'DAILY 7': 'weekly',
  'DAILY 14': 'biweekly',
  'WEEKLY 1': 'weekly',
  'WEEKLY 2': 'biweekly',
  'MONTHLY 1': 'monthly',
  'MONTHLY 12': 'yearly',
  'YEARLY 1': 'yearly',
}

/** The days of a period. Null for those that the planner's own rule can't name. */
function patternOf(type: RecurrenceRule['type'], days: Map<string, string>, startDate: string): Pattern | null {
  const [names, dates, month] = ['BYDAY', 'BYMONTHDAY', 'BYMONTH'].map(part => days.get(part))
  if (!names && !dates && !month) return { type }
  if (type === 'yearly') {
    const isStart = Number(month ?? startDate.slice(5, 7)) === Number(startDate.slice(5, 7))
    return !names && isStart && Number(dates ?? startDate.slice(8)) === Number(startDate.slice(8)) ? { type } : null
  }
  if (month) return null
  if (type !== 'monthly') {
    const daysOfWeek = names?.split(',').map(name => weekdayNames.indexOf(name)) ?? []
    if (dates || daysOfWeek.includes(-1)) return null
    return { type: type === 'daily' ? 'weekly' : type, daysOfWeek }
  }
  if (names) {
    const [, week, name = ''] = names.match(/^\+?([1-5])([A-Z]{2})$/) ?? []
    const day = weekdayNames.indexOf(name)
    return dates || day < 0 ? null : { type, monthWeekday: { week: Number(week), day } }
  }
  // A month without such a day has its last one in place of it.
  const monthDay = dates === '-1' ? 31 : Number(dates)
  return monthDay >= 1 && monthDay <= 31 ? { type, monthDay } : null
}

/** "20260401" is a date, "20260401T215959Z" a moment, which belongs to a day here. */
function lastDate(until: string): string | undefined {
  const [, year, month, day, time] = until.match(/^(\d{4})(\d\d)(\d\d)(T\d{6}Z?)?$/) ?? []
  const date = `${year}-${month}-${day}`
  if (!isValidCivilDate(date)) return undefined
  if (!time?.endsWith('Z')) return date
  return toDateKey(new Date(`${date}${time.replace(/(\d\d)(\d\d)(\d\d)/, '$1:$2:$3')}`))
}

const understood = new Set(['FREQ', 'INTERVAL', 'COUNT', 'UNTIL', 'BYDAY', 'BYMONTHDAY', 'BYMONTH', 'WKST'])

/** Null for a rule that the planner's own can't say, such as every third week. */
export function rruleToRecurrence(rrule: string, startDate: string): RecurrenceRule | null {
  const parts = new Map(
    rrule
      .toUpperCase()
      .split(';')
      .filter(Boolean)
      .map(part => part.split(/=(.*)/s).map(side => side.trim()) as [string, string]),
  )
  const type = typeOfPeriod[`${parts.get('FREQ')} ${Number(parts.get('INTERVAL') ?? 1)}`]
  if (!type || [...parts.keys()].some(name => !understood.has(name))) return null
  const pattern = patternOf(type, parts, startDate)
  const [count, until] = [parts.get('COUNT'), parts.get('UNTIL')]
  const [maxOccurrences, endDate] = [Number(count), until && lastDate(until)]
  if (!pattern || (count && !(maxOccurrences >= 1)) || (until && !endDate)) return null
  return { ...pattern, startDate, ...(endDate && { endDate }), ...(count && { maxOccurrences }) }
}
