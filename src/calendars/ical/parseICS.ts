import { addMonthsClamped, dayNumber, toDateKey } from '../../lib/civilDate'
import { type Count, countUpTo, mostItems } from './countUpTo'
import { zonesOf } from './definedZones'
import { logicalLines, type Property, readProperty, unescapeText } from './properties'
import { type DayRule, daysOfRule, readRule } from './rules'
import { dayInSeries, type IcsTime, parseIcsDuration, readTime, readTimes, type ZoneOf } from './times'

// Reads the events and to-dos of an iCalendar text. What can't be read costs no more than the item in which it stands.

/** An event or a to-do, or one day of it when it repeats. */
export interface ParsedIcsEvent {
  summary: string
  dtstart: IcsTime
  dtend?: IcsTime
  durationMinutes?: number
  uid?: string
  description?: string
  /** For a day of a series that was changed: when it would have been. */
  recurrenceId?: IcsTime
  isRecurringSeries?: boolean
}

interface Item extends Partial<ParsedIcsEvent> {
  isTodo: boolean
  isOverride?: boolean
  due?: IcsTime
  status?: string
  rrule?: string
  exdates: IcsTime[]
}

type Master = ParsedIcsEvent & Item

// Items

function takeProperty(item: Item, property: Property, zoneOf: ZoneOf): void {
  const { name, value } = property
  if (name === 'SUMMARY') item.summary = unescapeText(value)
  else if (name === 'DESCRIPTION') item.description = unescapeText(value)
  else if (name === 'UID') item.uid = value
  else if (name === 'STATUS') item.status = value.toUpperCase()
  else if (name === 'RRULE') item.rrule = value
  else if (name === 'DTSTART') item.dtstart = readTime(property, zoneOf)
  else if (name === 'DTEND') item.dtend = readTime(property, zoneOf)
  else if (name === 'DUE') item.due = readTime(property, zoneOf)
  else if (name === 'DURATION') item.durationMinutes = parseIcsDuration(value)
  else if (name === 'RECURRENCE-ID') {
    item.isOverride = true
    item.recurrenceId = readTime(property, zoneOf)
  } else if (name === 'EXDATE') item.exdates.push(...readTimes(property, zoneOf))
}

/** What is counted while a calendar is read. */
interface Counts {
  countItems: Count
  countDays: Count
}

function readItems(text: string, { countItems, countDays }: Counts): Item[] {
  const lines = logicalLines(text)
  const zoneOf = zonesOf(lines, countDays)
  const items: Item[] = []
  let item: Item | null = null
  // Alarms have a description and a duration of their own.
  let isInPart = false
  for (const line of lines) {
    if (line === 'BEGIN:VEVENT' || line === 'BEGIN:VTODO') {
      countItems(1)
      item = { isTodo: line === 'BEGIN:VTODO', exdates: [] }
      isInPart = false
    } else if (!item) continue
    else if (line === 'END:VEVENT' || line === 'END:VTODO') {
      items.push({ ...item, dtstart: item.dtstart ?? (item.isTodo ? item.due : undefined) })
      item = null
    } else if (line.startsWith('BEGIN:')) isInPart = true
    else if (line.startsWith('END:')) isInPart = false
    else if (!isInPart) takeProperty(item, readProperty(line), zoneOf)
  }
  return items
}

// Series

/** From a year ago to a year ahead. What comes once a year is shown from 1970 on, and three years ahead. */
function windowOf({ frequency, months, monthDays, weekdays }: DayRule, now: Date): [number, number] {
  const isOnceAYear = frequency === 'YEARLY' && months?.length === 1 && (monthDays ?? weekdays)?.length === 1
  if (isOnceAYear) return [0, dayNumber(`${now.getFullYear() + 3}-12-31`)]
  const [from = '', to = ''] = [-12, 12].map(months => toDateKey(addMonthsClamped(now, months)))
  return [dayNumber(from), dayNumber(to)]
}

function occurrencesOf(
  master: Master,
  changed: IcsTime[],
  now: Date,
  { countItems, countDays }: Counts,
): ParsedIcsEvent[] {
  const { dtstart, dtend, rrule, exdates } = master
  const rule = readRule(rrule ?? '', dtstart)
  if (!rule) return [master]
  countDays(changed.length + exdates.length)
  const excluded = new Set([...changed, ...exdates].map(time => dayInSeries(time, dtstart)))
  const days = [...daysOfRule(rule, ...windowOf(rule, now), countDays)].filter(day => !excluded.has(day))
  countItems(days.length)
  return days.map(day => ({
    ...master,
    dtstart: { ...dtstart, day },
    dtend: dtend && { ...dtend, day: day + dtend.day - dtstart.day },
    isRecurringSeries: true,
  }))
}

const canBeShown = (item: Item): item is Master =>
  Boolean(item.summary && item.dtstart) && (item.isTodo || item.status !== 'CANCELLED')

/** As many as take some seconds. */
const mostDays = 3_000_000

/**
 * Series come as their single days. `masterUids` are those of all that is not cancelled, and no changed day of a series.
 * Fails when it is too large.
 */
export function parseICS(text: string, now: Date): { events: ParsedIcsEvent[]; masterUids: Set<string> } {
  const counts = { countItems: countUpTo(mostItems), countDays: countUpTo(mostDays) }
  const items = readItems(text, counts)
  const masters = items.filter(item => !item.isOverride).filter(canBeShown)
  const changed = items.filter(item => item.recurrenceId && item.uid && !item.isTodo)
  const changedDays = new Map<string | undefined, IcsTime[]>()
  for (const { uid, recurrenceId } of changed)
    if (recurrenceId) changedDays.set(uid, [...(changedDays.get(uid) ?? []), recurrenceId])
  return {
    events: [
      ...masters.flatMap(master => occurrencesOf(master, changedDays.get(master.uid) ?? [], now, counts)),
      ...changed.filter(canBeShown),
    ],
    masterUids: new Set(masters.flatMap(({ uid }) => uid ?? [])),
  }
}
