import { minuteOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { splitWebLinks } from '../../lib/titleText'
import { usualMinutes } from '../../lib/usualMinutes'
import { isImportedEvent, type Task } from '../../tasks'

// What a row of a task list tells of its task at a moment.

export interface RowFacts {
  /** From an imported calendar: nothing to be done with it here. */
  isEvent: boolean
  isRunning: boolean
  isOverdue: boolean
  isOver: boolean
}

export function rowFacts(task: Task, now: Date): RowFacts {
  const isEvent = isImportedEvent(task)
  const today = toDateKey(now)
  const minute = minuteOfDay(now)
  const isTimed = !task.isAllDay && Boolean(task.startTime)
  const start = timeToMinutes(task.startTime)
  const end = start + (task.duration || (isEvent ? 0 : usualMinutes))
  const isRunning = isTimed && !task.completed && task.date === today && start <= minute && minute < end
  const hasBegun = task.date === today && (isEvent ? end : start) < minute
  const isPast = isTimed && Boolean(task.date) && ((task.date ?? '') < today || hasBegun)
  return {
    isEvent,
    isRunning,
    isOverdue: isPast && !isEvent && !task.completed && !isRunning,
    isOver: Boolean(task.completed) || (isPast && isEvent),
  }
}

/** The first web page that the title or the notes lead to. */
export function webAddressOf({ title, notes = '' }: Pick<Task, 'title' | 'notes'>): string | undefined {
  const links = [title, notes].flatMap(text =>
    splitWebLinks(text).flatMap(piece => ('href' in piece ? piece.href : [])),
  )
  return links.find(href => /^https?:/i.test(href))
}

/** Whether a task is among the few that matter on its day. Moved to another day it no longer is. */
export const isKeyTask = ({ date, starredDate }: Task) => Boolean(date) && starredDate === date
