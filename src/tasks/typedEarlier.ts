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

const planFields = ['date', 'startTime', 'duration', 'isAllDay', 'deadline'] as const

/**
 * Another day or hour that was chosen for a task holds only while the task stands where it stood then. Some records lack what
 * others name as empty or false: saving the task elsewhere does not move it.
 */
const standingOf = ({ openInInbox }: NewTask, editing: Task) =>
  JSON.stringify([openInInbox, ...planFields.map(name => editing[name] || null)])

const placeOfDraft = (key: string, { newTask, opened }: DraftState, editing: Task | null) =>
  opened ? placeOf(key, opened, editing) : sharesOf(key) + newTask.notesDraftKey

export function keepTyped(key: string, draft: DraftState, editing: Task | null): void {
  const { newTask, opened, dismissed } = draft
  const { title, notes, subtasks, newProject } = newTask
  const changed = opened && changedNames(newTask, opened)
  const typed = Object.entries({ title, notes, subtasks, dismissed }).filter(
    ([name, value]) => value?.length && (!changed || changed.has(name === 'dismissed' ? 'title' : name)),
  )
  const project = newProject?.title ? { projectId: newProjectId, newProject } : {}
  // A task of a project takes a day only once it no longer waits without one.
  const plan = (['keepUnscheduled', ...planFields] as const)
    .filter(name => changed?.has(name))
    .map(name => [name, newTask[name]])
  const planned = opened &&
    editing &&
    plan.length > 0 && { plan: Object.fromEntries(plan), standing: standingOf(opened, editing) }
  const kept = { ...Object.fromEntries(typed), ...project, ...planned }
  writeSession(placeOfDraft(key, draft, editing), Object.keys(kept).length > 0 ? JSON.stringify(kept) : null)
}

export const forgetTyped = (key: string, draft: DraftState, editing: Task | null): void =>
  writeSession(placeOfDraft(key, draft, editing), null)

interface Typed extends Partial<NewTask> {
  /** The chips that were rejected. */
  dismissed?: string[]
}

export function typedEarlier(key: string, opened: NewTask, editing: Task | null): Typed | null {
  const place = placeOf(key, opened, editing)
  const share = sessionKeys().find(name => name.startsWith(sharesOf(key)))
  if (share && place === `${key}:new:` && readSession(place) === null) {
    writeSession(place, readSession(share))
    writeSession(share, null)
  }
  const { plan, standing, ...typed } = JSON.parse(readSession(place) ?? '{}')
  const kept = { ...typed, ...(editing && standing === standingOf(opened, editing) && plan) }
  return Object.keys(kept).length > 0 ? kept : null
}
