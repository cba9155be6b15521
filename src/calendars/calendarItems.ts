import { dateOfDayNumber, dayNumber, minutesToTime, toDateKey } from '../lib/civilDate'
import { countDays, type DayPart, dayPart } from '../lib/dayParts'
import type { primaryFeedId, Task } from '../tasks'
import { countCalendar } from './calendarSize'
import { descriptionText } from './descriptionText'
import { type ParsedIcsEvent, parseICS } from './ical/parseICS'
import { instantOf, timeIn } from './ical/times'
import type { ClockTime } from './ical/zones'
import { idApart, nameOfTitle, tickOf } from './itemNames'

// What calendars hold, as tasks that nobody edits.

export interface CalendarEvent extends Task {
  id: string
  date: string
  startTime: string
  /** When a changed day of a series would have been. */
  originalDate?: string
}

export interface CalendarSource {
  now: Date
  asTaskCalendar?: boolean
  /** Named by `tickOf`. */
  freshCompletedUids?: ReadonlySet<string>
  color?: string
  importSource?: 'sync' | 'file'
  feedId?: string
}

/** A year. What seems to last for ever is shown around today, or ends. */
const longest = 366 * 1440

/** Minutes on the device's clocks, so that the end is shown when it is, on days on which they change as well. */
function lengthOf({ dtstart, dtend, durationMinutes }: ParsedIcsEvent, start: ClockTime): number {
  // Without an end, nobody knows.
  if (!dtend) return durationMinutes ?? 0
  const end = timeIn(dtend.zone ? dtend : { ...dtend, zone: dtstart.zone })
  return (end.day - start.day) * 1440 + end.minute - start.minute
}

/** By type alone: a worker reads calendars, and must not fetch the planner for it. */
const primary: typeof primaryFeedId = 'primary'

/** One calendar may be a feed, a task calendar and an imported file at once: its entries then differ by where they are from. */
const originOf = ({ importSource, asTaskCalendar, feedId }: CalendarSource) =>
  [importSource === 'file' && 'file:', asTaskCalendar && 'todo:', feedId && feedId !== primary && `${feedId}:`]
    .filter(Boolean)
    .join('')

/** On the clock of the calendar itself. */
const ownTime = ({ dtstart }: ParsedIcsEvent) => minutesToTime(dtstart.minute ?? 0)

/** Thousands of items share their days, and those of a series its description. */
function madeOnce<From>(make: (from: From) => string) {
  const known = new Map<From, string>()
  return (from: From) => {
    const made = known.get(from) ?? make(from)
    known.set(from, made)
    return made
  }
}

interface Texts {
  dateOf(day: number): string
  descriptionOf(description: string): string
}

function itemsOfEntry(event: ParsedIcsEvent, source: CalendarSource, texts: Texts): CalendarEvent[] {
  const { dateOf, descriptionOf } = texts
  const { now, asTaskCalendar = false, color = 'bg-gray-600', importSource = 'sync', feedId } = source
  const { summary, uid, description, recurrenceId, isRecurringSeries = false } = event
  const start = timeIn(event.dtstart)
  const length = lengthOf(event, start)
  // To-dos of a server are read in several time zones, and travel: whatever each clock shows, they have to come out alike.
  const icalInstant = asTaskCalendar && importSource === 'sync' ? instantOf(event.dtstart) : undefined
  const nameDay = icalInstant ? event.dtstart.day : start.day
  const isAllDay = event.dtstart.minute === null || (!icalInstant && start.minute === 0 && length >= 1440)
  // A to-do is due at its time, however long it takes; what has no end takes an hour.
  const isCut = !isAllDay && !asTaskCalendar && length > 0
  const days = isCut ? countDays(start.minute, length) : isAllDay ? Math.max(1, Math.ceil(length / 1440)) : 1
  const firstShown = length > longest ? Math.max(0, dayNumber(toDateKey(now)) - 366 - start.day) : 0
  // Hours that repeat and yet last for months have a wrong end.
  const shown = Math.min(days - firstShown, isCut && isRecurringSeries ? 31 : 732)
  const originalDate = recurrenceId && dateOf(timeIn(recurrenceId).day)
  // Else a daily meeting that was moved onto its neighbour's day would share its id.
  const moved = originalDate && originalDate !== dateOf(start.day) ? `~${originalDate}` : ''
  // To-dos travel: a device of an earlier version would change them back, each in turn.
  const notes = description && (asTaskCalendar ? description : descriptionOf(description))
  const name = `${originOf(source)}${uid || nameOfTitle(ownTime(event), summary)}`
  return Array.from({ length: shown }, (_, index) => {
    const part = firstShown + index + 1
    // The first day of hours bears the id of the whole: notes hang on it.
    const isNumbered = isAllDay ? days > 1 : part > 1
    const { startTime, duration, beganEarlier, endsLater }: DayPart = isCut
      ? dayPart(start.minute, length, part - 1)
      : { startTime: minutesToTime(start.minute), duration: asTaskCalendar && !isAllDay ? 15 : 60 }
    const date = dateOf(start.day + part - 1)
    const namedDate = nameDay === start.day ? date : dateOf(nameDay + part - 1)
    return {
      id: `${name}-${namedDate}${isNumbered ? `-day${part}` : ''}${moved}`,
      title: isAllDay && days > 1 ? `${summary} (Day ${part}/${days})` : summary,
      date,
      startTime,
      duration,
      isAllDay,
      beganEarlier,
      endsLater,
      color: asTaskCalendar ? 'task-calendar' : color,
      completed: false,
      imported: true,
      importSource,
      isTaskCalendar: asTaskCalendar,
      isRecurringSeries,
      icalUid: uid,
      icalInstant,
      feedId,
      notes,
      location: feedId && event.location,
      originalDate,
    }
  })
}

const isOther = (known: CalendarEvent | undefined, { startTime, title }: CalendarEvent) =>
  known !== undefined && (known.startTime !== startTime || known.title !== title)

/**
 * The items that a calendar shows, each id once, the UIDs of what it still has, and the last day on which any of that
 * begins. Fails when it is too large.
 */
export function calendarItems(text: string, source: CalendarSource) {
  const { events, masterUids, lastStart } = parseICS(text, source.now)
  const counted = countCalendar()
  const texts = { dateOf: madeOnce(dateOfDayNumber), descriptionOf: madeOnce(descriptionText) }
  const items = new Map<string, CalendarEvent>()
  for (const event of events) {
    for (const item of counted(itemsOfEntry(event, source, texts))) {
      while (isOther(items.get(item.id), item)) item.id = idApart(item.id, ownTime(event), item.title)
      item.completed = Boolean(item.isTaskCalendar && source.freshCompletedUids?.has(tickOf(item)))
      items.set(item.id, item)
    }
  }
  return { items: [...items.values()], masterUids, lastStart }
}
