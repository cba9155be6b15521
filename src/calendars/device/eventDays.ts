import { addDays, dateOfDayNumber, dayNumber, minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { countDays, dayPart } from '../../lib/dayParts'
import type { Task } from '../../tasks'

// An event of the device that lasts past midnight has an item on each of its days. It is moved and edited as a whole.

/** The items of an event, of several days those that are wanted. The first one bears the event's own id. */
export function eventDays(event: Task, isWanted = (_date: string) => true): Task[] {
  const { id, date, startTime, duration, isAllDay, deviceTimes } = event
  const [start, length] = [timeToMinutes(startTime), duration ?? 0]
  const count = countDays(start, length)
  // What has no end is given an hour.
  if (isAllDay || !deviceTimes || count === 1) return [event]
  return Array.from({ length: count }, (_, day) => ({
    ...event,
    ...dayPart(start, length, day),
    id: day > 0 ? `${id}-day${day + 1}` : id,
    date: addDays(date ?? '', day),
    whole: { id, date, startTime, duration },
  })).filter(item => isWanted(item.date))
}

/** The event of which an item shows one day. */
export function wholeEvent(item: Task): Task {
  const { whole, beganEarlier, endsLater, ...event } = item
  return whole ? { ...event, ...(whole as Partial<Task>) } : item
}

/** The tasks with all days of an event as they are now. */
export function withChangedEvent(tasks: Task[], { id }: Task, changes: Partial<Task>): Task[] {
  const [first, ...others] = tasks.filter(task => task._native && wholeEvent(task).id === id)
  return tasks.flatMap(task =>
    task === first ? eventDays({ ...wholeEvent(task), ...changes }) : others.includes(task) ? [] : task,
  )
}

interface Moment {
  date?: string | null
  startTime?: string | null
}

const minuteOf = ({ date, startTime }: Moment) => dayNumber(date ?? '') * 1440 + timeToMinutes(startTime)

/** When the whole event begins, once one of its items has been put somewhere. */
export function startOfWhole(item: Task, moved: Moment) {
  const minute = minuteOf(moved) - (item.whole ? minuteOf(item) - minuteOf(wholeEvent(item)) : 0)
  const day = Math.floor(minute / 1440)
  return { date: dateOfDayNumber(day), startTime: minutesToTime(minute - day * 1440) }
}
