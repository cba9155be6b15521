import { fromSync, type SharedSetter } from '../core'
import { listFilter } from '../lib/longLists'
import { stampAfter } from '../lib/mergeStamp'
import { noteRetirements, redirectRetiredTasks } from '../sync'
import type { Task, TaskId, TaskLists } from '../tasks'
import { digestOf, ending, tickOf } from './itemNames'

// Earlier versions put time and title into the ids of items without a UID, or with that of another item.

const titleAsName = new RegExp(String.raw`^(.*?imported-)(\d\d:\d\d-.*)(${ending})$`, 's')
const titleAtEnd = new RegExp(String.raw`^(.*?)(${ending})-(\d\d:\d\d-.*)$`, 's')

/** The id that the record has from now on. */
export function wordlessId({ id, icalUid }: Pick<Task, 'id' | 'icalUid'>): TaskId {
  const text = String(id)
  // Most tasks are the user's own.
  if (!/-\d\d:\d\d-/.test(text)) return id
  const [, start, name = '', end] = (!icalUid && text.match(titleAsName)) || []
  if (name) return `${start}${digestOf(name)}${end}`
  const uidEnd = icalUid ? text.indexOf(icalUid) + icalUid.length : 0
  const [, between, day, title = ''] = text.slice(uidEnd).match(titleAtEnd) ?? []
  return title ? `${text.slice(0, uidEnd)}${between}-${digestOf(title)}${day}` : id
}

const digestInId = new RegExp(`^(.*)-[0-9a-f]{16}(${ending})$`, 's')

/** The id that an item had in earlier versions: its note may still stand under it. */
export function formerId({ id, icalUid, title, startTime }: Task): string | undefined {
  const [, name, end] = String(id).match(digestInId) ?? []
  if (!name) return undefined
  if (icalUid) return `${name}${end}-${startTime}-${title}`
  return `${name}-${startTime}-${title.replace(/ \(Day \d+\/\d+\)$/, '')}${end}`
}

const hasWords = (task: Task) => wordlessId(task) !== task.id
const wordyOf = listFilter(hasWords)

const monthMs = 30 * 86_400_000

/** A deletion of the old copy must not outdo what another device has changed in it; after months it would be forgotten. */
const retirementOf = (task: Task, now: Date) => ({
  id: String(task.id),
  successor: String(wordlessId(task)),
  retiredAt: stampAfter(new Date(now.getTime() - monthMs), task.lastModified, 1000),
})

export interface StoredItems {
  setTasks: SharedSetter<Task[]>
  setUnscheduledTasks: SharedSetter<Task[]>
  setRecycleBin: SharedSetter<TaskLists['recycleBin']>
  noteTick(tick: string, completed: boolean): void
}

/** Gives stored items their new ids, for freshly loaded lists. Whoever syncs hears what has taken the place of what. */
export function renameStoredItems({ setTasks, setUnscheduledTasks, setRecycleBin, noteTick }: StoredItems): void {
  const lists = [setTasks, setUnscheduledTasks, setRecycleBin] as SharedSetter<Task[]>[]
  const wordy = lists.flatMap(list => wordyOf(list.now()))
  if (wordy.length === 0) return
  const retirements = wordy.map(task => retirementOf(task, new Date()))
  noteRetirements(retirements)
  const successors = Object.fromEntries(retirements.map(retirement => [retirement.id, retirement]))
  const present = new Set(lists.flatMap(list => list.now().map(({ id }) => String(id))))
  const renamed = (task: Task) => (hasWords(task) ? { ...task, id: wordlessId(task) } : task)
  for (const list of lists) {
    if (wordyOf(list.now()).length > 0)
      list(fromSync(redirectRetiredTasks(list.now(), successors, present).map(renamed)))
  }
  for (const todo of wordy.map(renamed)) if (todo.isTaskCalendar && todo.completed) noteTick(tickOf(todo), true)
}
