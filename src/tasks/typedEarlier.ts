import { readSession, writeSession } from '../platform/sessionStore'
import { changedNames, type DraftState, type NewTask } from './quickEntry/draft'
import type { Task } from './records'

// What was typed into the task form outlasts a slip that closes it, and a reload. The window keeps it until the form is
// saved or called off: for each task in a place of its own, and for new ones by the title that their form began with.

const placeOf = (key: string, opened: NewTask | null, editing: Task | null) =>
  `${key}:${editing?.id ?? opened?.schedulingFromInboxId ?? `new:${opened?.title ?? ''}`}`

export function keepTyped(key: string, { newTask, opened }: DraftState, editing: Task | null): void {
  const { title, notes, subtasks } = newTask
  const typed = Object.entries({ title, notes, subtasks }).filter(
    ([name, value]) => value?.length && (!opened || changedNames(newTask, opened).has(name)),
  )
  const text = typed.length > 0 ? JSON.stringify(Object.fromEntries(typed)) : null
  writeSession(placeOf(key, opened, editing), text)
}

/** A form that opened with something unsaved, such as a shared text, has no earlier one. */
export function forgetTyped(key: string, { opened }: DraftState, editing: Task | null): void {
  if (opened) writeSession(placeOf(key, opened, editing), null)
}

export const typedEarlier = (
  key: string,
  opened: NewTask,
  editing: Task | null,
): Partial<Pick<NewTask, 'title' | 'notes' | 'subtasks'>> | null =>
  JSON.parse(readSession(placeOf(key, opened, editing)) ?? 'null')
