import { recordStamp, stampAfter, toInstant } from '../lib/mergeStamp'
import type { Task, TodoistLink } from './records'
import { outOfArchive } from './taskTransforms'

// Every device imports from Todoist, in a time of its own. An import is no edit: it gives a task no later stamp, and holds
// only with the edit to which it was added. So it takes back nothing that another device has yet to tell of. What a merge
// has lost of it, the next one brings.

const imported = [
  ...['title', 'notes', 'priority', 'deadline', 'completed', 'completedAt'],
  ...['date', 'startTime', 'isAllDay', 'duration', 'todoist'],
]

export function withTodoistNews(task: Task, news: Partial<Task> & { todoist: TodoistLink }, now: Date): Task {
  const edit = stampAfter(new Date(0), recordStamp(task), 0)
  const at = stampAfter(now, task.todoist?.newsFor?.split('~')[1])
  return { ...task, ...news, todoist: { ...news.todoist, newsFor: `${edit}~${at}` } }
}

/** The copy that a merge keeps, with what a later import has added to the other. */
export function withLaterTodoistNews(kept: Task, other: Task): Task {
  const [own = '', theirs = ''] = [kept.todoist?.newsFor, other.todoist?.newsFor]
  if (theirs <= own || toInstant(recordStamp(kept)) > toInstant(theirs.split('~')[0])) return kept
  const news = Object.fromEntries(imported.map(name => [name, other[name]]))
  return { ...kept, ...news, ...(!other.completed && outOfArchive(kept)) }
}
