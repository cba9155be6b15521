import { addMonthsClamped, dayAtNoon, dayNumber, toDateKey } from '../../lib/civilDate'
import { type Count, countUpTo, mostItems } from './countUpTo'
import { zonesOf } from './definedZones'
import { logicalLines, type Property, readProperty, unescapeText } from './properties'
import { type DayRule, daysOfRule, readRule } from './rules'
import { type IcsTime, parseIcsDuration, readTime, readTimes, timeIn, timeInSeries, type ZoneOf } from './times'

// Reads the events and to-dos of an iCalendar text. What can't be read costs no more than the item in which it stands.

/** An event or a to-do, or one day of it when it repeats. */
export interface ParsedIcsEvent {
  summary: string
  dtstart: IcsTime
  dtend?: IcsTime
  durationMinutes?: number
  uid?: string
  description?: string
  /** On one line. */
  location?: string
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
  rdates: IcsTime[]
  exdates: IcsTime[]
  /** Which version of the item this is. */
  sequence: number
}

type Master = ParsedIcsEvent & Item

// Items

/** Longer than any way to a place, or into a call. */
const longestPlace = 1000

const placeIn = (value: string) =>
  unescapeText(value)
    .slice(0, longestPlace)
    .split('\n')
    .map(line => line.trim().replace(/,$/, ''))
    .filter(Boolean)
    .join(', ')

function takeProperty(item: Item, property: Property, zoneOf: ZoneOf): void {
  const { name, value } = property
  if (name === 'SUMMARY') item.summary = unescapeText(value)
  else if (name === 'DESCRIPTION') item.description = unescapeText(value)
  else if (name === 'LOCATION') item.location = placeIn(value)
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
  else if (name === 'RDATE') item.rdates.push(...readTimes(property, zoneOf))
  else if (name === 'SEQUENCE') item.sequence = Number.parseInt(value, 10) || 0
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
      item = { isTodo: line === 'BEGIN:VTODO', rdates: [], exdates: [], sequence: 0 }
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

/**
 * From a year ago to a year ahead. What comes once a year is shown from 1970 on, and three years ahead. Counted from the
 * day in UTC: devices in other time zones must not lack each other's last day.
 */
function windowOf({ frequency, months, monthDays, weekdays }: DayRule, instant: Date): [number, number] {
  const now = dayAtNoon(instant.toISOString().slice(0, 10))
  const isOnceAYear = frequency === 'YEARLY' && months?.length === 1 && (monthDays ?? weekdays)?.length === 1
  if (isOnceAYear) return [0, dayNumber(`${now.getFullYear() + 3}-12-31`)]
  const [from = '', to = ''] = [-12, 12].map(months => toDateKey(addMonthsClamped(now, months)))
  return [dayNumber(from), dayNumber(to)]
}

const movedBy = (time: IcsTime, minutes: number): IcsTime => {
  const moved = time.day * 1440 + (time.minute ?? 0) + minutes
  const day = Math.floor(moved / 1440)
  return { ...time, day, minute: time.minute === null ? null : moved - day * 1440 }
}

function occurrencesOf(
  master: Master,
  changed: IcsTime[],
  now: Date,
  { countItems, countDays }: Counts,
): ParsedIcsEvent[] {
  const { dtstart, dtend, rrule, exdates, isTodo } = master
  const rule = readRule(rrule ?? '', dtstart)
  // A to-do that is ticked moves on by its rule: its server would know nothing of other dates.
  const rdates = isTodo ? [] : master.rdates
  if (!rule && rdates.length === 0) return [master]

  countDays(changed.length + exdates.length + rdates.length)
  const keyOf = ({ day, minute }: Omit<IcsTime, 'zone'>) => day * 1440 + (minute ?? 0)
  const days = rule ? [...daysOfRule(rule, ...windowOf(rule, now), countDays)] : [dtstart.day]
  const byRule = days.map(day => ({ ...dtstart, day }))
  const ownTimes = rdates.map(time => ({ ...dtstart, ...timeInSeries(time, dtstart) }))
  const ownDates = new Map(ownTimes.map(time => [keyOf(time), time]))
  if (ownDates.size > 0) for (const time of byRule) ownDates.delete(keyOf(time))
  // Many exceptions to a rule name the day alone, or another hour of it.
  const excluded = new Set<number>()
  for (const exception of [...changed, ...exdates].map(time => timeInSeries(time, dtstart)))
    if (!ownDates.delete(keyOf(exception))) excluded.add(exception.day)
  const times = [...byRule.filter(({ day }) => !excluded.has(day)), ...ownDates.values()]
  countItems(times.length)
  return times.map(time => {
    const distance = keyOf(time) - keyOf(dtstart)
    const end = dtend && movedBy(dtend, distance)
    return { ...master, dtstart: time, dtend: end, isRecurringSeries: true }
  })
}

const canBeShown = (item: Item): item is Master =>
  Boolean(item.summary && item.dtstart) && (item.isTodo || item.status !== 'CANCELLED')

/** As many as take some seconds. */
const mostDays = 3_000_000

/** Of an event that stands there in several versions, the last one. Those that nobody has numbered are different events. */
function withoutOldVersions(items: Item[]): Item[] {
  const isVersion = (item: Item) => !item.isTodo && (item.status === 'CANCELLED' || canBeShown(item))
  const keyOf = ({ uid, isOverride, recurrenceId }: Item) => {
    const { day, minute } = recurrenceId ? timeIn(recurrenceId) : {}
    return [isOverride, day, minute, uid].join()
  }
  const keys = items.map(item => (item.uid && isVersion(item) ? keyOf(item) : ''))
  const latest = new Map<string, number>()
  for (const [index, key] of keys.entries())
    latest.set(key, Math.max(items[index]?.sequence ?? 0, latest.get(key) ?? 0))
  return items.filter((item, index) => !keys[index] || item.sequence === latest.get(keys[index]))
}

/**
 * Series come as their single days. `masterUids` are those of all that is not cancelled, and no changed day of a series;
 * `lastStart` is the last day on which one of these begins. Fails when it is too large.
 */
export function parseICS(text: string, now: Date) {
  const counts = { countItems: countUpTo(mostItems), countDays: countUpTo(mostDays) }
  const items = withoutOldVersions(readItems(text, counts))
  const masters = items.filter(item => !item.isOverride).filter(canBeShown)
  const changed = items.filter(item => item.recurrenceId && item.uid && !item.isTodo)
  const changedDays = new Map<string | undefined, IcsTime[]>()
  for (const { uid, recurrenceId } of changed)
    if (recurrenceId) {
      const days = changedDays.get(uid) ?? []
      // In place: one series may have tens of thousands.
      days.push(recurrenceId)
      changedDays.set(uid, days)
    }
  return {
    events: [
      ...masters.flatMap(master => occurrencesOf(master, changedDays.get(master.uid) ?? [], now, counts)),
      ...changed.filter(canBeShown),
    ],
    masterUids: new Set(masters.flatMap(({ uid }) => uid ?? [])),
    lastStart: masters.reduce((last, { dtstart }) => Math.max(last, dtstart.day), Number.NEGATIVE_INFINITY),
  }
}
