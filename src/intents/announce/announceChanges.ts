import { isFromEvent, isFromSync } from '../../core'
import type { Goal } from '../../goals'
import { changedFields } from '../../lib/changedFields'
import { listFilter } from '../../lib/longLists'
import { sharedEnds } from '../../lib/sharedEnds'
import type { Task } from '../../tasks'
import { newIntentEventId } from '../event/eventIds'
import type { NotifyPayload } from '../event/schemas'
import { intentDueOf, isFromSiblingApp } from '../event/values'
import { goalEntityType, ownAppId, type TaskEvent, taskEntityType } from '../protocol'

// A sibling app hears what the user does with the tasks and goals that came from it. Each record is announced once it has
// rested, and compared with the copy that the sibling knows. What a sync or a sibling has changed is known already.

interface NotifyChange {
  event: TaskEvent
  due?: string
  previous_due?: string
  completed_at?: string
}

/** Ready to be queued. */
interface Announcement {
  event_id: string
  action: 'notify'
  emitted_by: string
  payload: NotifyPayload
}

interface AnnouncingMoment {
  now: Date
  /** Who uses this device, where several share the planner. */
  meUserSyncId?: string | null
}

const dues = (due: string | undefined, previousDue: string | undefined) => ({
  ...(due && { due }),
  ...(previousDue && { previous_due: previousDue }),
})

const instantOf = (text: string | null | undefined, now: Date) => {
  const instant = new Date(text ?? now)
  return (Number.isNaN(instant.getTime()) ? now : instant).toISOString()
}

/** A task that was made to repeat is the same to its sibling, which hears no more of it than that it was deleted. */
const isSeries = (record: Task) => Boolean(record.recurrence)

function classifyTaskChange(before: Task, after: Task, now: Date): NotifyChange | null {
  if (isSeries(before) || isSeries(after)) return null
  if (!before.completed && after.completed) {
    return { event: 'completed', completed_at: instantOf(after.completedAt, now) }
  }
  if (before.completed && !after.completed) return { event: 'uncompleted' }
  const [due, previousDue] = [intentDueOf(after), intentDueOf(before)]
  if (due !== previousDue) return { event: 'rescheduled', ...dues(due, previousDue) }
  const isSame = (['title', 'notes', 'priority', 'projectId'] as const).every(field => before[field] === after[field])
  return isSame ? null : { event: 'updated', ...dues(due, undefined) }
}

const goalDueOf = ({ targetDate }: Goal) => targetDate || undefined

function classifyGoalChange(before: Goal, after: Goal, now: Date): NotifyChange | null {
  const [wasDone, isDone] = [before.status === 'completed', after.status === 'completed']
  if (!wasDone && isDone) return { event: 'completed', completed_at: now.toISOString() }
  if (wasDone && !isDone) return { event: 'uncompleted' }
  const [due, previousDue] = [goalDueOf(after), goalDueOf(before)]
  if (due !== previousDue) return { event: 'rescheduled', ...dues(due, previousDue) }
  const isSame = (['title', 'description', 'color'] as const).every(
    field => (before[field] || '') === (after[field] || ''),
  )
  return isSame ? null : { event: 'updated', ...dues(due, undefined) }
}

interface AnnouncedKind<R> {
  entityType: string
  classify(before: R, after: R, now: Date): NotifyChange | null
  dueOf(record: R): string | undefined
  /** What the events of completion and date tell of a record. */
  doneFields: (keyof R)[]
  dueFields: (keyof R)[]
}

const taskRules: AnnouncedKind<Task> = {
  entityType: taskEntityType,
  classify: classifyTaskChange,
  dueOf: intentDueOf,
  doneFields: ['completed'],
  dueFields: ['date', 'startTime', 'isAllDay'],
}

const goalRules: AnnouncedKind<Goal> = {
  entityType: goalEntityType,
  classify: classifyGoalChange,
  dueOf: goalDueOf,
  doneFields: ['status'],
  dueFields: ['targetDate'],
}

const picked = <R extends object>(record: R, fields: (keyof R)[]) =>
  Object.fromEntries(fields.map(field => [field, record[field]])) as Partial<R>

/** One for each thing that an event can tell: what was renamed and ticked while it rested is both. */
function changesOf<R extends object>(known: R, current: R, kind: AnnouncedKind<R>, now: Date): NotifyChange[] {
  const change = kind.classify(known, current, now)
  if (!change) return []
  if (change.event === 'updated') return [change]
  const told = picked(current, change.event === 'rescheduled' ? kind.dueFields : kind.doneFields)
  return [change, ...changesOf({ ...known, ...told }, current, kind, now)]
}

type Sourced = Task | Goal

function announcementOf(
  record: Sourced,
  change: NotifyChange,
  entity_type: string,
  { now, meUserSyncId }: AnnouncingMoment,
): Announcement {
  const event_id = newIntentEventId(now)
  const isByUser = entity_type === taskEntityType && change.completed_at && meUserSyncId
  const payload = {
    event_id,
    source_app: String(record.source_app),
    source_entity_id: String(record.source_entity_id),
    task_id: String(record.id),
    title: record.title,
    timestamp: now.toISOString(),
    entity_type,
    ...change,
    ...(isByUser && { completed_by_user_id: meUserSyncId }),
  }
  return { event_id, action: 'notify', emitted_by: ownAppId, payload }
}

const sourcedOf = listFilter<Sourced>(isFromSiblingApp)

/** What a step has done to the records of sibling apps: the copies that went, and those that came. */
function stepOf<R extends Sourced>(before: R[], after: R[]) {
  const [was, is] = [sourcedOf(before), sourcedOf(after)]
  const { middleOf } = sharedEnds(is, was)
  const [known, staying] = [new Set(middleOf(was)), new Set(middleOf(is))]
  return {
    left: [...known].filter(record => !staying.has(record)),
    came: [...staying].filter(record => !known.has(record)),
  }
}

/** Stays the same when a task becomes a series, or one again. */
const identityOf = (record: Sourced) => String(record._intentKey ?? record.id)
const byIdentity = <R extends Sourced>(records: R[]) => new Map(records.map(record => [identityOf(record), record]))

/** For how long a record has to be left alone. One that is gone may be brought back: nobody hears of it then. */
const restMs = 5000
const goneRestMs = 60_000

interface Waiting<R> {
  /** The copy that the sibling knows. */
  known: R
  /** The sibling has heard of its deletion. Its protocol has no word for the return: it hears of a change. */
  isBack: boolean
  /** In ms. */
  restsUntil: number
}

function createAnnouncer<R extends Sourced>(kind: AnnouncedKind<R>) {
  const waiting = new Map<string, Waiting<R>>()

  return {
    /** To be told of every step of the lists, always in the same order. Lists that have not changed cost nothing. */
    note(before: R[][], after: R[][], now: Date): void {
      const changed = after.map((list, index) => ({ list, previous: before[index] ?? [] }))
      const steps = changed
        .filter(({ list, previous }) => list !== previous)
        .map(({ list, previous }) => ({ ...stepOf(previous, list), isKnown: isFromSync(list) || isFromEvent(list) }))
      const [left, came] = [byIdentity(steps.flatMap(step => step.left)), byIdentity(steps.flatMap(step => step.came))]
      const knownIds = new Set(
        steps.flatMap(step => (step.isKnown ? [...step.left, ...step.came].map(identityOf) : [])),
      )
      for (const id of new Set([...left.keys(), ...came.keys()])) {
        const [earlier, later, own] = [left.get(id), came.get(id), waiting.get(id)]
        if (!knownIds.has(id)) {
          const known = own?.known ?? earlier ?? later
          const isBack = own?.isBack ?? !earlier
          if (known) waiting.set(id, { known, isBack, restsUntil: now.getTime() + (later ? restMs : goneRestMs) })
        } else if (own && earlier && later) {
          own.known = { ...own.known, ...changedFields(earlier, later) }
        } else if (own && earlier) {
          waiting.delete(id)
        }
      }
    },

    /** When the next record will have rested, in milliseconds; null while none waits. */
    nextRest(): number | null {
      const times = [...waiting.values()].map(({ restsUntil }) => restsUntil)
      return times.length > 0 ? Math.min(...times) : null
    },

    /** What is to be announced now. `atOnce`, when the page is put away, also of what has not rested. */
    take(lists: R[][], moment: AnnouncingMoment, atOnce = false): Announcement[] {
      const due = [...waiting].filter(([, { restsUntil }]) => atOnce || restsUntil <= moment.now.getTime())
      if (due.length === 0) return []
      const present = byIdentity(lists.flatMap(list => sourcedOf(list)))
      return due.flatMap(([id, { known, isBack }]) => {
        waiting.delete(id)
        const current = present.get(id)
        const changes = current ? changesOf(known, current, kind, moment.now) : [{ event: 'deleted' as const }]
        if (isBack && current && changes.at(-1)?.event !== 'updated')
          changes.push({ event: 'updated', ...dues(kind.dueOf(current), undefined) })
        return (isBack && !current ? [] : changes).map(change =>
          announcementOf(current ?? known, change, kind.entityType, moment),
        )
      })
    },
  }
}

/** For the day list, the inbox and the series together, so that a move between them is no deletion. */
export const createTaskAnnouncer = () => createAnnouncer(taskRules)
export const createGoalAnnouncer = () => createAnnouncer(goalRules)
