import { same } from '../../core'
import { daysUntil } from '../../lib/civilDate'
import type { DeviceTimes } from '../../lib/deviceEventTimes'
import { listFilter } from '../../lib/longLists'
import { flag, listOf, orNull, record, recordId, text, type ValueOf } from '../../lib/recordKinds'
import { sameEntries } from '../../lib/sameEntries'
import type { Task } from '../../tasks'
import { type DeviceOverrides, withOverride } from './deviceOverrides'
import { eventDays } from './eventDays'

// The events of the device's own calendars, as tasks that are shown and never stored.

const eventKind = record(
  {
    id: recordId,
    title: orNull(text),
    /** A date, or a local date-time; of an event that lasts whole days it may be an instant. */
    start: text,
    end: orNull(text),
    allDay: flag,
    color: orNull(text),
    notes: orNull(text),
    location: orNull(text),
    calendarName: orNull(text),
    calendarId: orNull(recordId),
  },
  ['id', 'start'],
)
export type DeviceEvent = ValueOf<typeof eventKind>

/** What the device holds, by date. A date without an entry was not answered. */
export type DeviceDays = ReadonlyMap<string, DeviceEvent[]>

/** Undefined for an answer that is no list. */
export const soundEvents = (answer: unknown) => (Array.isArray(answer) ? listOf(eventKind)(answer) : undefined)

const defaultMinutes = 60
/** White text stands on it. */
const colorless = '#6b7280'
const shortestMinutes = 15

const dateIn = (moment: string) => moment.slice(0, 10)
const firstDateOf = ({ start, allDay }: DeviceEvent) =>
  allDay && start.length > 10 && !Number.isNaN(Date.parse(start))
    ? new Date(start).toISOString().slice(0, 10)
    : dateIn(start)

function minutesBetween(start: string, end: string): number {
  const minuteOf = (moment: string) => Date.parse(`${moment.slice(0, 16)}Z`) / 60_000
  return minuteOf(end) - minuteOf(start) || defaultMinutes
}

/** The event on a date for which the device has answered it. One that lasts several whole days has an item on each. */
function nativeEventToTask(event: DeviceEvent, answeredFor: string): Task {
  const { id, start, end, allDay = false } = event
  const [first, last] = [firstDateOf(event), end ? dateIn(end) : firstDateOf(event)]
  const isLong = allDay && last > first
  const date = !isLong || answeredFor < first ? first : answeredFor > last ? last : answeredFor
  const isTimed = !allDay && end != null && end.length >= 16
  const deviceTimes: DeviceTimes | undefined = allDay
    ? { start: first, end: isLong ? last : first, allDay }
    : end
      ? { start, end, allDay }
      : undefined
  return {
    id: `native-cal-${id}-${date}`,
    nativeEventId: String(id),
    nativeCalendarColor: event.color || colorless,
    color: undefined,
    title: event.title ?? '',
    date,
    startTime: allDay ? null : start.slice(11, 16),
    duration: isTimed ? Math.max(shortestMinutes, minutesBetween(start, end)) : defaultMinutes,
    isAllDay: allDay,
    deviceTimes,
    imported: true,
    isTaskCalendar: String(id).startsWith('task-'),
    notes: event.notes ?? '',
    location: event.location ?? '',
    calendarName: event.calendarName ?? '',
    completed: false,
    _native: true,
  }
}

const isChosen = (filter: string[]) => (event: DeviceEvent) =>
  filter.length === 0 || filter.map(String).includes(String(event.calendarId))

/** The items of the chosen calendars (none chosen are all), each once, as the user has left them. */
export function nativeEventsToTasks(days: DeviceDays, calendarFilter: string[], overrides: DeviceOverrides): Task[] {
  const items = new Map<unknown, Task>()
  for (const [date, events] of days) {
    for (const event of events.filter(isChosen(calendarFilter))) {
      const item = nativeEventToTask(event, date)
      if (!items.has(item.id)) items.set(item.id, withOverride(item, overrides))
    }
  }
  return [...items.values()].flatMap(item => eventDays(item, date => days.has(date)))
}

const deviceEventsOf = listFilter((task: Task) => task._native)
const withoutDeviceEvents = listFilter((task: Task) => !task._native)

/**
 * Puts what the device has answered for some dates in place of what was there. Events of the other dates stay while
 * `isWanted` says so. What has not changed stays the same object; the list, too.
 */
export function withDeviceItems(
  tasks: Task[],
  fresh: Task[],
  { dates, isWanted }: { dates: ReadonlyMap<string, unknown>; isWanted(date: string): boolean },
): Task[] {
  const known = new Map(deviceEventsOf(tasks).map(item => [item.id, item]))
  const isUnchanged = (item: Task, other: Task) =>
    Object.entries(item).every(([name, value]) => same(other[name], value))
  const settled = fresh.map(item => {
    const present = known.get(item.id)
    return present && isUnchanged(item, present) ? present : item
  })
  const freshIds = new Set(fresh.map(({ id }) => id))
  const kept = [...known.values()].filter(
    ({ id, date }) => date && !dates.has(date) && isWanted(date) && !freshIds.has(id),
  )
  const shown = [...kept, ...settled].sort((one, other) => (String(one.id) < String(other.id) ? -1 : 1))
  const changed = [...withoutDeviceEvents(tasks), ...shown]
  return sameEntries(changed, tasks) ? tasks : changed
}

/** Of a series and of what stands in several calendars once, the one day that is closest to today. */
export function closestOfEach(items: Task[], today: string): Task[] {
  const distance = ({ date }: Task) => Math.abs(daysUntil(date ?? today, today) ?? 0)
  const closest = new Map<string, Task>()
  for (const item of items) {
    const name = `${item.title.toLowerCase()}\n${item.calendarName}`
    const other = closest.get(name)
    if (!other || distance(item) < distance(other)) closest.set(name, item)
  }
  return [...closest.values()]
}
