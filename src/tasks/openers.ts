/*
 * Builds the values with which the task form opens. The draft for a day is the base: the others
 * spread it first and then lay their own fields over it, so the order of the spreads decides which
 * value wins. Nothing here reads the clock; the moment and the chosen day are handed in.
 */
import type { TFunction } from 'i18next'
import { dayAtNoon, nextQuarterHour, toDateKey } from '../lib/civilDate'
import { formatDateForLocale, withOneStop } from '../lib/localeText'
import { defaultTaskColor } from '../lib/taskColors'
import { taskMarkdownLink } from '../lib/taskLinks'
import { usualMinutes } from '../lib/usualMinutes'
import { completionDateOf, type FollowUpOptions, followUpTaskDraft } from './followUp'
import type { NewTask } from './quickEntry/draft'
import type { Task, TaskLists } from './records'
import { parseRecurringId } from './recurrence'
import { ruleSeenFrom } from './ruleChanges'
import { hasId } from './taskChanges'

// What the task form holds when it opens.

interface OpenedAt {
  now: Date
  selectedDate: string
}

/** Late in the evening, the next free quarter hour of today lies on tomorrow. */
export const dayDraft = ({ now, selectedDate }: OpenedAt): NewTask => ({
  title: '',
  ...nextQuarterHour(now, selectedDate),
  duration: usualMinutes,
  isAllDay: false,
  recurrence: null,
})

/** For a task that gets an hour, but stays on its day. */
function hourWithinDay(now: Date): string {
  // At 23:50 the next quarter hour is 00:00 of tomorrow. Taken without its date, it would put the
  // task at the start of its day, hence the last quarter instead.
  const { date, startTime } = nextQuarterHour(now)
  return date === toDateKey(now) ? startTime : '23:45'
}

export const allDayDraft = (date: string, at: OpenedAt): NewTask => ({
  ...dayDraft(at),
  date,
  startTime: hourWithinDay(at.now),
  isAllDay: true,
})

export const inboxDraft = (at: OpenedAt): NewTask => ({
  ...dayDraft(at),
  openInInbox: true,
  deadline: null,
  priority: 0,
})

/**
 * A duration of 0 and an empty colour are replaced by the defaults as well, not just missing ones.
 */
const lookOf = ({ title, duration, color, projectId }: Task): NewTask => ({
  title,
  duration: duration || usualMinutes,
  color: color || defaultTaskColor,
  projectId: projectId ?? null,
})

/** An existing task, to be changed. */
export function editingDraft(task: Task, isInbox: boolean, { recurringTasks }: TaskLists, at: OpenedAt): NewTask {
  // The task's values must come after the inbox draft, or its empty title would replace the real
  // one.
  if (isInbox) {
    return { ...inboxDraft(at), ...lookOf(task), deadline: task.deadline ?? null, priority: task.priority ?? 0 }
  }
  const occurrence = parseRecurringId(task.id)
  const template = recurringTasks.find(hasId(occurrence?.templateId))
  const next = dayDraft(at)
  // Hour and date belong together: a task without a date takes both from the next quarter hour,
  // which may be tomorrow's. One with a date keeps it and needs an hour within that day.
  const proposed = task.date ? hourWithinDay(at.now) : next.startTime
  // The rule is filled in only when the id names an occurrence and its series still exists;
  // otherwise it is null.
  return {
    ...lookOf(task),
    startTime: (!task.isAllDay && task.startTime) || proposed,
    date: task.date || next.date,
    isAllDay: task.isAllDay ?? false,
    recurrence: occurrence && template ? ruleSeenFrom(occurrence.dateStr, template.recurrence) : null,
    keepUnscheduled: Boolean(task.projectId) && !task.date,
  }
}

interface FollowUpContext extends OpenedAt {
  projects: FollowUpOptions['projects']
  tag: string
  t: TFunction
  language: string
}

/** A task that follows up on a finished one, and the part of its title that typing replaces. */
export function followUpDraft(task: Task, { projects, tag, t, language, ...at }: FollowUpContext) {
  const doneOn = dayAtNoon(completionDateOf(task, toDateKey(at.now)))
  const date = formatDateForLocale(doneOn, { weekday: 'short', month: 'short', day: 'numeric' }, language)
  const { selection, ...draft } = followUpTaskDraft(task, {
    projects,
    tag,
    prefix: t('followUp.titlePrefix'),
    note: withOneStop(t('followUp.noteLine', { link: taskMarkdownLink(task), date })),
  })
  // The follow-up's fields win over those of the day draft. The selection stays outside, as it
  // belongs to the title field and not to the task.
  return { selection, newTask: { ...dayDraft(at), ...draft } }
}
