/*
 * Turns an item's due date and length into planner fields, with the destination deciding the day.
 */
import { usualMinutes } from '../../lib/usualMinutes'
import type { TodoistItem, TodoistSettings } from '../todoistTypes'
import { dateTimeInZone, parseTodoistDue } from './dates'

export type TodoistSchedule = {
  date: string | null
  startTime: string
  isAllDay: boolean
  /** In minutes. */
  duration: number
}

const longestMinutes = 7 * 1440

/**
 * An unknown unit counts as 0 and a missing amount gives NaN; neither is above 0, so both get the
 * usual length.
 */
function durationOf({ duration }: TodoistItem): number {
  const unit = { minute: 1, day: 1440 }[String(duration?.unit)] ?? 0
  const minutes = Number(duration?.amount) * unit
  return minutes > 0 ? Math.min(minutes, longestMinutes) : usualMinutes
}

/** Where an item stands in the planner. */
export function todoistScheduleFields(
  item: TodoistItem,
  { destination }: Pick<TodoistSettings, 'destination'>,
  now: Date,
  zone?: string,
): TodoistSchedule {
  const due = parseTodoistDue(item.due, zone)
  // With 'today' just the day is replaced: an item due at 10:15 on another day keeps 10:15.
  const date = { inbox: null, today: dateTimeInZone(now, zone).date, due: due.date }[destination]
  return {
    date,
    startTime: date ? (due.time ?? '00:00') : '09:00',
    isAllDay: date !== null && due.time === null,
    duration: durationOf(item),
  }
}
