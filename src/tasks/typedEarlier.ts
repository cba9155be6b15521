import { readSession, sessionKeys, writeSession } from '../platform/sessionStore'
import { firstId } from './newIds'
import { newProjectId } from './projectOfTask'
import { changedNames, type DraftState, type NewTask } from './quickEntry/draft'
import type { Task } from './records'

// What was typed into the task form outlasts a slip that closes it, and a reload. The window keeps it until the form is
// saved or called off: for each task in a place of its own, and for new ones by the title that their form began with. A
// shared text has one of its own, too, until an empty form takes it up.

const placeOf = (key: string, opened: NewTask, editing: Task | null) =>
  `${key}:${(editing && firstId(editing)) ?? opened.schedulingFromInboxId ?? `new:${opened.title}`}`
const sharesOf = (key: string) => `${key}:shared:`

const placeOfDraft = (key: string, { newTask, opened }: DraftState, editing: Task | null) =>
  opened ? placeOf(key, opened, editing) : sharesOf(key) + newTask.notesDraftKey

export function keepTyped(key: string, draft: DraftState, editing: Task | null): void {
  const { newTask, opened } = draft
  const { title, notes, subtasks, newProject } = newTask
  const typed = Object.entries({ title, notes, subtasks }).filter(
    ([name, value]) => value?.length && (!opened || changedNames(newTask, opened).has(name)),
  )
  const project = newProject?.title ? { projectId: newProjectId, newProject } : {}
  const kept = { ...Object.fromEntries(typed), ...project }
  writeSession(placeOfDraft(key, draft, editing), Object.keys(kept).length > 0 ? JSON.stringify(kept) : null)
}

export const forgetTyped = (key: string, draft: DraftState, editing: Task | null): void =>
  writeSession(placeOfDraft(key, draft, editing), null)

export function typedEarlier(key: string, opened: NewTask, editing: Task | null): Partial<NewTask> | null {
  const place = placeOf(key, opened, editing)
  const share = sessionKeys().find(name => name.startsWith(sharesOf(key)))
  if (share && place === `${key}:new:` && readSession(place) === null) {
    writeSession(place, readSession(share))
    writeSession(share, null)
  }
  return JSON.parse(readSession(place) ?? 'null')
}
