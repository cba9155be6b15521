/*
 * Turns the payload of a create event into a task, a series or a goal, and returns only the lists
 * that change. A payload with a source app and entity gets a key, and a record with that key is
 * updated instead of added again. Otherwise an id derived from the key or the event shows whether
 * the task is here already or was deleted. What is left becomes a new record: a repetition goes to
 * the series, a due date to the planned tasks, the rest to the inbox.
 */
import { parse } from 'valibot'
import { addDays, toDateKey } from '../../lib/civilDate'
import { expandRecurrence, type RecurrenceRule, type RecurringTask, type Task } from '../../tasks'
import { intentDedupKey, uuidFromText } from '../event/eventIds'
import type { EventMoment } from '../event/eventMoment'
import { recurringToRrule, rruleToRecurrence } from '../event/repetition'
import { type CreatePayload, CreateSchema } from '../event/schemas'
import { dueToSchedule, normaliseIntentPriority, parseIntentDue, splitTitleTags } from '../event/values'
import { goalEntityType } from '../protocol'
import { createGoal } from './createGoal'
import { type Handled, type IntentLists, keptLater, replaced, succeeded } from './handled'

/**
 * An id wins over a title, and titles are compared without regard to case. A project that is not
 * found gives undefined, and the task is still made.
 */
const projectIdOf = (project: string | undefined, { projects }: IntentLists) =>
  project
    ? (
        projects.find(({ id }) => id === project) ??
        projects.find(({ title }) => title.toLowerCase() === project.toLowerCase())
      )?.id
    : undefined

function titleOf(payload: CreatePayload): string {
  const { title, tags } = splitTitleTags(payload)
  return [title, ...tags.map(tag => `#${tag}`)].filter(Boolean).join(' ')
}

/** As the sibling has it. It always sends all of this, also what the user has changed here and it knows nothing of. */
const sentOf = (payload: CreatePayload) => ({
  title: titleOf(payload),
  notes: payload.notes,
  priority: normaliseIntentPriority(payload.priority),
  project: payload.project,
})
type Sent = ReturnType<typeof sentOf>

/** What the sibling has changed since it sent the task before. When it is due stays as the user has planned it. */
function newsIn(payload: CreatePayload, before: Partial<Sent>, lists: IntentLists) {
  const _sent = sentOf(payload)
  // Compared with what was sent before, not with the record. If the sibling sent the notes "two",
  // the user wrote "three" and "two" comes again, nothing is new and "three" stays. A field left
  // out of the payload is no news either.
  const news = (['title', 'notes', 'priority'] as const).filter(
    field => _sent[field] !== undefined && _sent[field] !== before[field],
  )
  // The project is compared as it was sent, before it is looked up, so a project that the user has
  // changed here survives a repeated event.
  const projectId = _sent.project === before.project ? undefined : projectIdOf(_sent.project, lists)
  return { _sent, ...Object.fromEntries(news.map(field => [field, _sent[field]])), ...(projectId && { projectId }) }
}

function updateKnown(key: string, payload: CreatePayload, lists: IntentLists, moment: EventMoment): Handled | null {
  const isKnown = (record: Task | RecurringTask) => record._intentKey === key
  for (const name of ['tasks', 'unscheduledTasks', 'recurringTasks'] as const) {
    const list: (Task | RecurringTask)[] = lists[name]
    // Completed records are skipped here, so that an open one in a later list is still found. They
    // are looked at only after the loop.
    const record = list.find(other => isKnown(other) && !other.completed)
    if (!record) continue
    const before = (record._sent ?? {}) as Partial<Sent>
    const changed = moment.change(record, newsIn(payload, before, lists), 'lastModified')
    if (!changed) return keptLater(record.id)
    const result = succeeded({ task_id: String(record.id), warning: 'Updated existing task' })
    return { lists: { [name]: replaced(list, record, changed) }, result }
  }
  const done = [...lists.tasks, ...lists.unscheduledTasks].find(isKnown)
  const warning = 'Task already completed; ignored re-delivered create'
  return done ? { result: succeeded({ task_id: String(done.id), warning }) } : null
}

/** A series that never comes would be found on no screen. */
const hasDays = (recurrence: RecurrenceRule) =>
  expandRecurrence({ recurrence }, recurrence.startDate, addDays(recurrence.startDate, 3660), 1).length > 0

/**
 * The longest duration a record gets: 2000 minutes sent become 1440.
 */
const minutesOfDay = 24 * 60

/**
 * The fields that a planned task, a series and an inbox task share. The key and what was sent are
 * stored together, since updateKnown finds the record by the one and compares with the other.
 * lastModified is the moment of the event, so an edit made after it counts as later.
 */
function newRecord(id: string, key: string | null, payload: CreatePayload, lists: IntentLists, moment: EventMoment) {
  const { source_app, source_entity_id, assigned_user_ids } = payload
  const projectId = projectIdOf(payload.project, lists)
  return {
    id,
    title: titleOf(payload),
    duration: Math.min(payload.duration ?? 30, minutesOfDay),
    color: 'bg-blue-500',
    notes: payload.notes ?? '',
    subtasks: [],
    transitionId: key ?? moment.id,
    ...(projectId && { projectId }),
    ...(source_app && { source_app }),
    ...(source_entity_id && { source_entity_id }),
    ...(key && { _intentKey: key, _sent: sentOf(payload) }),
    ...(assigned_user_ids?.length && { assignedUserSyncIds: assigned_user_ids }),
    lastModified: moment.at.toISOString(),
  }
}

export function handleCreateIntent(value: unknown, lists: IntentLists, moment: EventMoment): Handled {
  const payload = parse(CreateSchema, value)
  if (payload.entity_type === goalEntityType) return createGoal(payload, lists, moment)
  const { due, all_day } = parseIntentDue(payload.due)
  const rrule = recurringToRrule(payload.recurring)

  const { source_app, source_entity_id } = payload
  // The due date is part of the key: the same entity sent with another date is a new task.
  const key = source_app && source_entity_id ? intentDedupKey(source_app, source_entity_id, due) : null
  // Has to come before the check for a taken id. The known record usually has the id made from
  // this same key, and would be reported as existing without being updated.
  const known = key && updateKnown(key, payload, lists, moment)
  if (known) return known

  const id = uuidFromText(key ?? moment.id)
  const { tasks, unscheduledTasks, recurringTasks, recycleBin, deletedTaskIds } = lists
  // The recycle bin and the ids of deleted tasks count too, or an event delivered again would
  // bring back what the user has removed.
  const isTaken = [tasks, unscheduledTasks, recurringTasks, recycleBin].some(list => list.some(task => task.id === id))
  if (isTaken || Object.hasOwn(deletedTaskIds, id)) {
    const warning = 'Task already exists or was deleted; ignored re-delivered create'
    return { result: succeeded({ task_id: id, warning }) }
  }

  const record = newRecord(id, key, payload, lists, moment)
  const plan = dueToSchedule(due, payload.all_day ?? all_day)
  if (rrule) {
    // Without a due date the series begins on the day of the event and has no time.
    const first = plan ?? { date: toDateKey(moment.at), startTime: null, isAllDay: true }
    const { date, isAllDay, startTime } = first
    const recurrence = rruleToRecurrence(rrule, date)
    if (recurrence && hasDays(recurrence)) {
      const days = { recurrence, completedDates: [], exceptions: {} }
      const series = { ...record, isAllDay, startTime: startTime ?? '00:00', ...days }
      return { lists: { recurringTasks: [...recurringTasks, series] }, result: succeeded({ task_id: id }) }
    }
    const warning = `Repetition not supported, added once: ${payload.recurring}`
    const once = { ...record, completed: false, ...first }
    return { lists: { tasks: [...tasks, once] }, result: succeeded({ task_id: id, warning, isPartial: true }) }
  }
  const result = succeeded({ task_id: id })
  if (plan) return { lists: { tasks: [...tasks, { ...record, completed: false, ...plan }] }, result }
  // An inbox task gets a priority in any case, 0 when none was sent.
  const priority = normaliseIntentPriority(payload.priority) ?? 0
  const waiting = { ...record, completed: false, priority, ...(payload.deadline && { deadline: payload.deadline }) }
  return { lists: { unscheduledTasks: [...unscheduledTasks, waiting] }, result }
}
