import { parse } from 'valibot'
import { localTimestampWithOffset } from '../../lib/civilDate'
import { toInstant } from '../../lib/mergeStamp'
import { isMovable, type RecycleBinEntry, type Task, withoutShownEvents } from '../../tasks'
import type { EventMoment } from '../event/eventMoment'
import { CompleteSchema } from '../event/schemas'
import { momentOf } from '../event/values'
import { failed, type Handled, type IntentLists, keptLater, replaced, succeeded } from './handled'

const lowered = (title: string) => title.trim().toLowerCase()

const dueKeyOf = ({ date, deadline }: Task) => date || deadline || ''

/** Tasks with a date come first, the soonest before the others. */
function byDue(one: Task, other: Task): number {
  const [key, otherKey] = [dueKeyOf(one) || '~', dueKeyOf(other) || '~']
  return key < otherKey ? -1 : key > otherKey ? 1 : 0
}

/**
 * What an event has ticked may be opened again, moved or deleted for good before another device receives it, which would
 * then tick another task. Every way of syncing carries the ids of deleted tasks: the event leaves its own among them.
 */
function marksOf({ names, now }: EventMoment, { deletedTaskIds }: IntentLists): Partial<IntentLists> {
  const marks = Object.fromEntries(names.map(name => [name, now.toISOString()]))
  return names.length > 0 ? { deletedTaskIds: { ...deletedTaskIds, ...marks } } : {}
}

/** Completes the task that the title means, as the lists stood when the event was made. */
export function handleCompleteIntent(value: unknown, lists: IntentLists, moment: EventMoment): Handled {
  const { title, completed_at } = parse(CompleteSchema, value)
  const tasks: (Task | RecycleBinEntry)[] = [
    ...withoutShownEvents(lists.tasks),
    ...lists.unscheduledTasks,
    ...lists.recycleBin,
  ]
  const known = tasks.find(task => task.transitionId === moment.id)
  const isMarked = moment.names.some(name => Object.hasOwn(lists.deletedTaskIds, name))
  if (known || isMarked) {
    const result = succeeded({ task_id: String(known?.id ?? ''), warning: 'Task already completed' })
    return isMarked ? { result } : { lists: marksOf(moment, lists), result }
  }

  const completedAt = completed_at ? momentOf(completed_at) : moment.at
  const wasOpen = (task: Task | RecycleBinEntry) =>
    (!task.completed || toInstant(task.completedAt) >= completedAt.getTime()) &&
    (!task.deletedAt || toInstant(task.deletedAt) > moment.at.getTime())
  // Nobody ticks an event, and the next refresh would open a server's to-do again.
  const open = tasks.filter(task => isMovable(task) && moment.isMeant(task) && wasOpen(task))
  const wanted = lowered(title)
  const same = open.filter(task => lowered(task.title) === wanted)
  const matches = same.length > 0 ? same : open.filter(task => lowered(task.title).includes(wanted))
  const [chosen] = matches.toSorted(byDue)
  if (!chosen) return { result: { ...failed('no matching task'), isEarly: true } }

  const warning =
    matches.length > 1
      ? `${matches.length} tasks matched "${title}"; completed soonest-due (${dueKeyOf(chosen) || 'no date'})`
      : ''
  const done = {
    completed: true,
    completedAt: localTimestampWithOffset(completedAt),
    transitionId: moment.id,
  }
  const changed = chosen.completed || chosen.deletedAt ? null : moment.change<Task>(chosen, done, 'lastModified')
  if (!changed) return { ...keptLater(chosen.id), lists: marksOf(moment, lists) }
  const name = lists.tasks.includes(chosen) ? 'tasks' : 'unscheduledTasks'
  return {
    lists: { [name]: replaced(lists[name], chosen, changed), ...marksOf(moment, lists) },
    result: succeeded({ task_id: String(chosen.id), warning }),
  }
}
