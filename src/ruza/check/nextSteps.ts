import i18n from 'i18next'
import { isValidCivilDate, nextCivilDate, timeToMinutes } from '../../lib/civilDate'
import { writtenTags } from '../../lib/titleText'
import {
  continueTomorrowAction,
  type FollowUpOptions,
  followUpTaskDraft,
  isImportedEvent,
  isRecurringItem,
  type NextStep,
  noNextStep,
  plannedSlot,
  remainingDuration,
  type Task,
} from '../../tasks'
import type { DoItem, RuzaDayModel } from '../dayModel'
import { doInterval, untimedDoPoint } from '../doTimes'
import { civilMinutes, type PlanSnapshot, type RuzaRecord } from '../records'

// The evening's look back at one day: what comes next for each of its tasks. "Tomorrow" is always the day after today,
// however long ago the day was.

const compareIds = (a: { id: string }, b: { id: string }) => (a.id < b.id ? -1 : Number(a.id > b.id))

// What was worked on

/** A plan, or a Do without one, with all its sessions. */
export interface CheckEntry extends Pick<DoItem, 'sourceTask' | 'noteKey' | 'labels' | 'latestAttempt'> {
  id: string
  title: string
  task: Pick<Task, 'color' | 'nativeCalendarColor'> | null
  plan: PlanSnapshot | null
  /** The earliest first. */
  sessions: RuzaRecord[]
  comparison: DoItem['comparison']
  comparisonMeta: Pick<DoItem['comparisonMeta'], 'measured'>
}

function startOf(record: RuzaRecord): number {
  if (record.timing === 'timed') return doInterval(record).start
  const point = record.source === 'completion' ? untimedDoPoint(record) : null
  return point ? civilMinutes(point.date, point.time) : Number.POSITIVE_INFINITY
}

const inSessionOrder = (records: RuzaRecord[]) =>
  records
    .map(record => ({ record, id: record.id, start: startOf(record) }))
    .sort((a, b) => (a.start === b.start ? compareIds(a, b) : a.start - b.start))
    .map(({ record }) => record)

/** In the order in which they begin on the date that the model shows. */
export function groupCheckEntries({ plans, timedRecords, untimedRecords }: RuzaDayModel): CheckEntry[] {
  const dos = [...timedRecords, ...untimedRecords]
  const firstOfGroups = dos.filter((item, index) => dos.findIndex(other => other.groupKey === item.groupKey) === index)
  const entries = firstOfGroups.map(first => {
    const id = first.groupKey
    const planned = plans.find(plan => plan.groupKey === id)
    const { attempts, task, sourceTask, noteKey, labels, latestAttempt, comparison, comparisonMeta } = planned ?? first
    const placed = dos.filter(
      ({ groupKey, record }) => groupKey === id && (record.timing === 'timed' || record.source === 'completion'),
    )
    return {
      id,
      title: planned?.task.title ?? first.record.title,
      plan: planned?.plan ?? first.record.planSnapshot,
      sessions: inSessionOrder(attempts),
      order: Math.min(...placed.map(({ startMinute }) => startMinute)),
      ...{ task, sourceTask, noteKey, labels, latestAttempt, comparison, comparisonMeta },
    }
  })
  return entries.sort((a, b) => (a.order === b.order ? compareIds(a, b) : a.order - b.order))
}

interface CheckedDay {
  date: string
  today: string
}

export function followUpAction(
  { sourceTask: task, comparisonMeta }: Pick<CheckEntry, 'sourceTask' | 'comparisonMeta'>,
  { date, today }: CheckedDay,
): NextStep {
  if (!task?.id || task.archived || isRecurringItem(task) || isImportedEvent(task)) return noNextStep
  if (task.completed) return { kind: 'followUp', task }
  const tomorrow = nextCivilDate(today)
  if (!tomorrow) return noNextStep
  const slot = plannedSlot(task)
  if (!slot) return { kind: 'schedule', task, date: tomorrow }
  // A day that is over is no next step.
  if (slot.date > today || (slot.date === today && date !== today)) return { kind: 'moved', task, slot }
  const duration = remainingDuration(task, comparisonMeta.measured.recordedMinutes ?? 0)
  return { kind: 'continue', task, slot: { ...slot, date: tomorrow, duration } }
}

// What wasn't started on its day

export interface NotStartedItem {
  id: string
  task: Task
  allDay: boolean
  /** Before all others for an all-day task. */
  startMinute: number
  recurring: boolean
  action: NextStep
}

export const compareNotStarted = (a: NotStartedItem, b: NotStartedItem) =>
  a.startMinute - b.startMinute || a.task.title.localeCompare(b.task.title, i18n.resolvedLanguage) || compareIds(a, b)

export function notStartedItems(
  { plans }: RuzaDayModel,
  { date, today, entries, dayTasks }: CheckedDay & { entries: CheckEntry[]; dayTasks: Task[] },
): NotStartedItem[] {
  const workedOn = new Set(entries.map(({ sourceTask }) => String(sourceTask?.id)))
  const isOpen = (task: Task) =>
    task.date === date && !task.completed && !task.archived && !isImportedEvent(task) && !workedOn.has(String(task.id))
  const timed = plans.flatMap(({ currentTask, attempts, isOver, comparison, comparisonMeta }) => {
    // A Do of another day, such as a tick that was taken back, settles nothing.
    const isLeft = attempts.length > 0 ? isOver : comparison?.notStarted
    return currentTask && isLeft ? { task: currentTask, recorded: comparisonMeta.measured.recordedMinutes ?? 0 } : []
  })
  // Today's all-day tasks may still be done.
  const allDay =
    isValidCivilDate(today) && date < today
      ? dayTasks.filter(task => task.isAllDay).map(task => ({ task, recorded: 0 }))
      : []
  const items = new Map<string, NotStartedItem>()
  for (const { task, recorded } of [...timed, ...allDay]) {
    if (!isOpen(task)) continue
    const id = String(task.id)
    const isAllDay = Boolean(task.isAllDay)
    items.set(id, {
      id,
      task,
      allDay: isAllDay,
      startMinute: isAllDay ? -1 : timeToMinutes(task.startTime),
      recurring: isRecurringItem(task),
      action: continueTomorrowAction(task, { today, recorded }),
    })
  }
  return [...items.values()].sort(compareNotStarted)
}

/** How many tasks still wait for a decision; null for a day that held nothing to decide. */
export function pendingFollowUps(
  { plans }: RuzaDayModel,
  { entries, notStarted, ...day }: CheckedDay & { entries: CheckEntry[]; notStarted: NotStartedItem[] },
): number | null {
  const hasOwnPlan = plans.some(({ currentTask }) => currentTask && !isImportedEvent(currentTask))
  if (entries.length === 0 && notStarted.length === 0 && !hasOwnPlan) return null
  const waiting = entries.flatMap(entry => {
    const step = followUpAction(entry, day)
    return step.kind === 'continue' ? String(step.task.id) : []
  })
  return new Set([...waiting, ...notStarted.flatMap(({ id, recurring }) => (recurring ? [] : id))]).size
}

// A new task beside one that is done

/** Only what the next task has in common with it: its own words are yet to be typed, before the tags. */
export function carryTaskDraft(task: Task, { projects }: Pick<FollowUpOptions, 'projects'> = {}) {
  const tags = writtenTags(task.title).map(tag => `#${tag}`)
  const { title, color, projectId, assignedUserSyncIds } = followUpTaskDraft(
    { ...task, title: tags.join(' ') },
    { projects },
  )
  const place = projectId
    ? { projectId, keepUnscheduled: true }
    : { openInInbox: true, deadline: null, priority: 0 as const }
  return {
    title: title && ` ${title}`,
    cursor: 0,
    ...(color && { color }),
    ...(assignedUserSyncIds && { assignedUserSyncIds }),
    ...place,
  }
}
