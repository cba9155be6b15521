import { addDays, dateOfDayNumber, dayNumber, minutesToTime, toDateKey } from '../lib/civilDate'
import type { primaryFeedId, Task } from '../tasks'
import { countCalendar } from './calendarSize'
import { type ParsedIcsEvent, parseICS } from './ical/parseICS'
import { timeIn } from './ical/times'
import type { ClockTime } from './ical/zones'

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
  /** Each a UID, "::" and a date. */
  freshCompletedUids?: ReadonlySet<string>
  color?: string
  importSource?: 'sync' | 'file'
  feedId?: string
}

/** A year. What seems to last for ever is shown around today, or ends. */
const longest = 366 * 1440

/** Minutes on the device's clocks, so that the end is shown when it is, on days on which they change as well. */
function lengthOf({ dtstart, dtend, durationMinutes }: ParsedIcsEvent, start: ClockTime): number {
  if (!dtend) return durationMinutes ?? 60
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

function itemsOfEntry(event: ParsedIcsEvent, source: CalendarSource): CalendarEvent[] {
  const {
    now,
    asTaskCalendar = false,
    freshCompletedUids,
    color = 'bg-gray-600',
    importSource = 'sync',
    feedId,
  } = source
  const { summary, uid, description, recurrenceId, isRecurringSeries = false } = event
  const start = timeIn(event.dtstart)
  const startTime = minutesToTime(start.minute)
  const length = lengthOf(event, start)
  const isAllDay = event.dtstart.minute === null || (start.minute === 0 && length >= 1440)
  const days = isAllDay ? Math.max(1, Math.floor(length / 1440)) : 1
  const firstShown = length > longest ? Math.max(0, dayNumber(toDateKey(now)) - 366 - start.day) : 0
  const shown = Math.min(days - firstShown, 732)

  const originalDate = recurrenceId && dateOfDayNumber(timeIn(recurrenceId).day)
  // Else a daily meeting that was moved onto its neighbour's day would share its id.
  const moved = originalDate && originalDate !== dateOfDayNumber(start.day) ? `~${originalDate}` : ''
  const name = `${originOf(source)}${uid ?? `imported-${startTime}-${summary}`}`
  return Array.from({ length: shown }, (_, index) => {
    const part = firstShown + index + 1
    const date = dateOfDayNumber(start.day + part - 1)
    return {
      id: `${name}-${date}${days > 1 ? `-day${part}` : ''}${moved}`,
      title: days > 1 ? `${summary} (Day ${part}/${days})` : summary,
      date,
      startTime,
      duration: isAllDay ? 60 : asTaskCalendar ? 15 : length > 0 ? Math.min(length, longest) : 60,
      isAllDay,
      color: asTaskCalendar ? 'task-calendar' : color,
      completed: asTaskCalendar && Boolean(freshCompletedUids?.has(`${uid}::${date}`)),
      imported: true,
      importSource,
      isTaskCalendar: asTaskCalendar,
      isRecurringSeries,
      icalUid: uid,
      feedId,
      notes: description,
      originalDate,
    }
  })
}

/** From a text that begins and ends as a calendar. Half of one would pass for the whole, and the rest for deleted. */
export const isWholeCalendar = (text: string) =>
  /^\s*BEGIN:VCALENDAR\s/.test(text) && /\sEND:VCALENDAR$/.test(text.trimEnd().slice(-20))

/** The items that a calendar shows, each id once, and the UIDs of what it still has. Fails when it is too large. */
export function calendarItems(text: string, source: CalendarSource) {
  const { events, masterUids } = parseICS(text, source.now)
  const counted = countCalendar()
  const items = new Map<string, CalendarEvent>()
  for (const item of events.flatMap(event => counted(itemsOfEntry(event, source)))) {
    const known = items.get(item.id)
    // Some programs give one UID to many events.
    const isOther = known && (known.startTime !== item.startTime || known.title !== item.title)
    const id = isOther ? `${item.id}-${item.startTime}-${item.title}` : item.id
    items.set(id, isOther ? { ...item, id } : item)
  }
  return { items: [...items.values()], masterUids }
}

/** Those of the last `days` days and all later ones; without a number of days all. */
export function filterByDateWindow<T extends { date: string }>(items: T[], days: number, now: Date): T[] {
  const first = addDays(toDateKey(now), -days)
  return days > 0 ? items.filter(({ date }) => date >= first) : items
}
