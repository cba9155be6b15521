/*
 * Counts open tasks and picks the current and the next one, without changing any list. The payload
 * is only validated: a bad one throws, which dispatchIntent turns into a failed result. All
 * answers rest on the same filtered lists and one reading of the clock.
 */
import { parse } from 'valibot'
import { addDays, minuteOfDay, minutesToTime, timeToMinutes, toDateKey } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import type { EventMoment } from '../event/eventMoment'
import { QuerySchema } from '../event/schemas'
import { type Handled, type IntentLists, succeeded } from './handled'

const isCounted = (task: Task) => !task._native && !task.archived && !task.completed

const startOf = (task: Task) => timeToMinutes(task.startTime)
/**
 * May pass midnight: 23:45 with the default 30 minutes gives 1455, which the answer wraps to
 * minute 15.
 */
const endOf = (task: Task) => startOf(task) + (task.duration ?? 30)

/** How the day stands, for a widget or an automation. */
export function handleQueryIntent(value: unknown, lists: IntentLists, { now, isMeant }: EventMoment): Handled {
  parse(QuerySchema, value)
  const [today, minute] = [toDateKey(now), minuteOfDay(now)]
  // Seven days with today: from 2026-03-12 up to and including 2026-03-18.
  const weekEnd = addDays(today, 6)
  const planned = lists.tasks.filter(task => isCounted(task) && isMeant(task))
  const waiting = lists.unscheduledTasks.filter(task => isCounted(task) && isMeant(task))
  // Dates are compared as strings, which follows the calendar only for zero-padded year-month-day
  // keys.
  const countOf = (isWanted: (date: string) => boolean) => planned.filter(({ date }) => date && isWanted(date)).length

  const timed = planned.filter(task => task.date === today && !task.isAllDay && task.startTime)
  // The start belongs to the task, the end doesn't: 09:00 for 30 minutes covers minutes 540 to
  // 569.
  const current = timed.find(task => startOf(task) <= minute && endOf(task) > minute)
  const next = timed.filter(task => startOf(task) > minute).toSorted((one, other) => startOf(one) - startOf(other))[0]
  return {
    result: succeeded({
      COUNT_TODAY: countOf(date => date === today),
      COUNT_OVERDUE: countOf(date => date < today),
      COUNT_WEEK: countOf(date => date >= today && date <= weekEnd),
      COUNT_TOTAL: planned.length + waiting.length,
      COUNT_INBOX: waiting.length,
      IN_PROGRESS_TITLE: current?.title ?? '',
      IN_PROGRESS_END: current ? minutesToTime(endOf(current) % 1440) : '',
      IN_PROGRESS_REMAINING_MIN: current ? endOf(current) - minute : 0,
      NEXT_TITLE: next?.title ?? '',
      NEXT_TIME: next?.startTime ?? '',
    }),
  }
}
