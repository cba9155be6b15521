import { addDays, minuteOfDay, minutesToTime, toDateKey } from '../../lib/civilDate'
import type { RoutineCompletions } from '../../lib/routineItems'
import { extractTags } from '../../lib/titleText'
import type { Habit, TodayRoutine } from '../../routines'
import { isMovable, type OverdueItem, type Task } from '../../tasks'
import type { AgendaItem, NowMarker } from '../../views'
import { canMoveToInbox } from '../agenda/agendaSections'

// What the day panel shows above and below today's agenda, and when.

// Overdue

/** What has ended today stands in the agenda instead. */
export const overdueRows = (items: OverdueItem[], now: Date) =>
  items.filter(item => item._overdueType === 'deadline' || (item.date ?? '') < toDateKey(now))

export function overdueRowActions(item: OverdueItem) {
  const isScheduled = item._overdueType === 'scheduled'
  return {
    open: isScheduled,
    // A daily task comes again tomorrow anyway.
    postpone: isScheduled && item.recurrenceType !== 'daily' && isMovable(item),
    toInbox: isScheduled && canMoveToInbox(item),
    clearDeadline: !isScheduled,
  }
}

// Tags

/** How many items of the given dates carry each tag; calendar events have none. */
export function countTags(items: Task[], dates: Date[]): Map<string, number> {
  const shown = new Set<string | null | undefined>(dates.map(toDateKey))
  const counts = new Map<string, number>()
  for (const item of items) {
    if (item.imported || !shown.has(item.date)) continue
    for (const tag of new Set(extractTags(item.title))) counts.set(tag, (counts.get(tag) ?? 0) + 1)
  }
  return counts
}

// Tomorrow

/** Once today's agenda is over, and in the evening. */
export const showsTomorrow = (todayAgenda: AgendaItem[], { insideTask, insertAfterIndex }: NowMarker, now: Date) =>
  now.getHours() >= 19 || (!insideTask && insertAfterIndex >= todayAgenda.length - 1)

/** The time of the phone's next alarm, when it rings today or tomorrow. */
export function alarmTime(alarm: number | null, now: Date): string | null {
  if (alarm === null || alarm <= now.getTime()) return null
  const moment = new Date(alarm)
  return toDateKey(moment) <= addDays(toDateKey(now), 1) ? minutesToTime(minuteOfDay(moment)) : null
}

// Routines

/** Those still to be done: for all day first, then by their start. */
export function openRoutines(routines: TodayRoutine[], completions: RoutineCompletions): TodayRoutine[] {
  const startOf = (routine: TodayRoutine) => (!routine.isAllDay && routine.startTime) || ''
  return routines
    .filter(routine => !completions[routine.id])
    .sort((a, b) => startOf(a).localeCompare(startOf(b), 'en', { numeric: true }))
}

// Habits and goals: two pages, where both are in use

type PagerPage = 'habits' | 'goals'
const pages: PagerPage[] = ['habits', 'goals']

/** `page` is null when there is nothing to show. */
export function choosePagerPage(zelvoPage: number, inUse: Record<PagerPage, boolean>) {
  const offered = pages.filter(page => inUse[page])
  const isPaged = offered.length === 2
  return { isPaged, page: (isPaged ? pages[zelvoPage] : undefined) ?? offered[0] ?? null }
}

/** The page that a swipe leads to, if it was long enough. */
export function pageAfterSwipe(distance: number): number | null {
  if (Math.abs(distance) <= 50) return null
  return distance < 0 ? 1 : 0
}

export const habitsOfDay = (habits: Habit[], now: Date) =>
  habits.filter(({ scheduledDays }) => scheduledDays?.includes(now.getDay()) ?? true)
