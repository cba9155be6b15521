import { readSession, sessionKeys, writeSession } from '../platform/sessionStore'
import { firstId } from './newIds'
import { newProjectId } from './projectOfTask'
import { changedNames, type DraftState, type NewTask } from './quickEntry/draft'
import { standsInTitle } from './quickEntry/storedTitle'
import { isSame, setByTitle } from './quickEntry/titleMemory'
import type { Task } from './records'

// On March 11, somebody presses "+", types "Lunch @friday", chooses one o'clock, and closes the form by a slip. Then the
// session holds:
//
//   …:taskForm:new:      { "title": "Lunch @friday", "nlFragments": ["@friday"], "day": "2026-03-13", "begun": {} }
//   …:taskForm:new::plan { "plan": { "startTime": "13:00", "isAllDay": false, "recurrence": null },
//                          "standing": "[null,\"2026-03-11\",false]", "openedOn": "2026-03-11" }
//
// What was typed into the task form outlasts a slip that closes it, and a reload. The window keeps it until the form is
// saved or called off: for each task in a place of its own, and for new ones by the words that their form began with. A
// shared text has one of its own, too. What leads to the form of a follow-up or of a shared text is gone by then: an empty
// form takes up their words.

const placeOf = (key: string, opened: NewTask, editing: Task | null) =>
  `${key}:${(editing && firstId(editing)) ?? opened.schedulingFromInboxId ?? `new:${opened.title}${opened.notes ?? ''}`}`
/** The way to the form in which an inbox task gets its day leads by its own, which is saved then. */
const planPlaceOf = (place: string, { schedulingFromInboxId }: NewTask) =>
  `${place}:${schedulingFromInboxId === undefined ? 'plan' : 'scheduling'}`

const read = (place: string) => JSON.parse(readSession(place) ?? '{}')
const write = (place: string, kept: object) =>
  writeSession(place, Object.keys(kept).length > 0 ? JSON.stringify(kept) : null)

const planFields = ['date', 'startTime', 'duration', 'isAllDay', 'deadline'] as const
const startFields = ['date', 'startTime', 'isAllDay', 'recurrence'] as const
/** Without these, a new task that has its day back would seem complete. */
const newTaskFields = ['recurrence', 'projectId', 'color', 'priority', 'assignedUserSyncIds'] as const

/**
 * Another day or hour that was chosen for a task holds only while the task stands where it stood then, and for a new one
 * where the form opens for the same day, and as then for all of it or an hour; the inbox is the same on all days. Some
 * records lack what others name as empty or false: saving the task elsewhere does not move it.
 */
const standingOf = ({ openInInbox, date, isAllDay }: NewTask, editing: Task | null) =>
  JSON.stringify([
    openInInbox,
    ...(editing ? planFields.map(name => editing[name] || null) : openInInbox ? [] : [date, isAllDay]),
  ])

/** Whether a plan was chosen in this form. Today's form is the same one the next morning. */
const isOfForm = (
  { standing, openedOn }: { standing?: string; openedOn?: string },
  opened: NewTask,
  editing: Task | null,
) =>
  standing === standingOf(opened, editing) ||
  (opened.date === opened.openedOn && standing === standingOf({ ...opened, date: openedOn }, editing))

const placeOfDraft = (key: string, { newTask, opened, isUnsaved }: DraftState, editing: Task | null) =>
  isUnsaved ? `${key}:shared:${newTask.notesDraftKey}` : placeOf(key, opened, editing)

/** What was chosen beside the title of a new task: what that has set isn't kept, as it is read anew. */
function chosenPlan({ newTask, opened, memory }: DraftState, editing: Task | null): Partial<NewTask> {
  if (!editing && !newTask.title.trim()) return {}
  const ofTitle = editing ? new Set() : setByTitle(newTask, memory)
  const changed = changedNames(newTask, opened)
  // For a new task, the day, the hour and "All Day" are one answer: who chooses one of them has seen the others.
  const isStartChosen =
    !editing && (opened.isPlaced || startFields.some(name => changed.has(name) && !ofTitle.has(name)))
  const chosen = new Set([...changed, ...(isStartChosen ? startFields : [])])
  // A task of a project takes a day only once it no longer waits without one.
  const names = (['keepUnscheduled', ...planFields, ...(editing ? [] : newTaskFields)] as const).filter(
    name => chosen.has(name) && !ofTitle.has(name),
  )
  return Object.fromEntries(names.map(name => [name, newTask[name]]))
}

/** What goes with the words of a new task, whichever way it was closed: else everybody would see those of a private one. */
const begunOf = ({ color, projectId, assignedUserSyncIds }: NewTask, chosen: NewTask) => ({
  color,
  projectId,
  assignedUserSyncIds: chosen.assignedUserSyncIds?.length ? chosen.assignedUserSyncIds : assignedUserSyncIds,
})

/** The words of the form: all, and those that were typed since it opened. */
function wordsOf({ newTask, opened, dismissed, memory }: DraftState, editing: Task | null) {
  const { title, notes, subtasks, newProject } = newTask
  // The inbox can't read "@friday", nor a day "$friday".
  const unread = opened.nlFragments?.filter(text => standsInTitle(title, text)) ?? []
  const nlFragments = [...new Set([...unread, ...(newTask.nlFragments ?? [])])]
  const ofTitle = { title, dismissed, ...(!editing && { nlFragments, day: memory.day?.day }) }
  const words = Object.entries({ ...ofTitle, notes, subtasks }).filter(([, value]) => value?.length)
  const changed = changedNames(newTask, opened)
  const typed = words.filter(([name]) => changed.has(name in ofTitle ? 'title' : name))
  const project = newProject?.title ? { projectId: newProjectId, newProject } : {}
  return { all: { ...Object.fromEntries(words), ...project }, typed: { ...Object.fromEntries(typed), ...project } }
}

/** What was chosen for a new task in another form: it waits there while one only looks into this one. */
function planElsewhere(place: string, { newTask, opened }: DraftState) {
  const kept = read(planPlaceOf(place, newTask))
  const isWaiting = kept.plan && read(place).title === newTask.title && !isOfForm(kept, opened, null)
  // The people are those seen last.
  return isWaiting ? { ...kept, plan: { ...kept.plan, assignedUserSyncIds: undefined } } : {}
}

/** `isCalledOff`: the words are kept, with the day that they name, but no day or hour that was chosen. */
export function keepTyped(key: string, draft: DraftState, editing: Task | null, isCalledOff = false): void {
  const { newTask, opened, isUnsaved } = draft
  const isNew = !editing && newTask.schedulingFromInboxId === undefined
  const place = placeOfDraft(key, draft, editing)

  const plan = isCalledOff ? {} : chosenPlan(draft, editing)
  const isPlanned = Object.keys(plan).length > 0
  const chosen = { plan, standing: standingOf(opened, editing), openedOn: opened.openedOn }
  // Before the new words are written: it is known by the title that was kept with it.
  const waiting = isNew ? planElsewhere(place, draft) : {}
  write(planPlaceOf(place, newTask), isPlanned ? chosen : waiting)

  const { all, typed } = wordsOf(draft, editing)
  const isBegun = isUnsaved || isPlanned || Object.keys(typed).length > 0
  write(place, isNew && isBegun ? { ...all, begun: begunOf(opened, newTask) } : typed)
}

export function forgetTyped(key: string, draft: DraftState, editing: Task | null): void {
  const place = placeOfDraft(key, draft, editing)
  write(place, {})
  write(planPlaceOf(place, draft.newTask), {})
}

export interface Typed extends Partial<NewTask> {
  /** The chips that were rejected. */
  dismissed?: string[]
  /** The day that the title meant when it was typed. */
  day?: string
  /** What a form begins with, too, that takes up the words. */
  begun?: Partial<ReturnType<typeof begunOf>>
}

const withoutStart = ({ date, startTime, isAllDay, recurrence, ...plan }: Partial<NewTask>) => plan

export const hasPlan = (typed: Typed) => planFields.some(name => name in typed)

function move(from: string, to: string) {
  writeSession(to, readSession(from))
  writeSession(from, null)
}

export function typedEarlier(key: string, opened: NewTask, editing: Task | null): Typed | null {
  const place = placeOf(key, opened, editing)
  if (place === `${key}:new:` && readSession(place) === null) {
    // Only the words of new tasks have it.
    const waiting = sessionKeys().find(name => name.startsWith(`${key}:`) && 'begun' in read(name))
    if (waiting) {
      move(waiting, place)
      move(planPlaceOf(waiting, opened), planPlaceOf(place, opened))
    }
  }
  const { plan, standing, openedOn, begun, ...typed } = { ...read(place), ...read(planPlaceOf(place, opened)) }
  // A day that is over on another morning was no choice for that one.
  const isOver = standing !== standingOf(opened, editing) && plan?.date < (opened.openedOn ?? '')
  // A free hour that was pressed just now comes first.
  const isStartOut = isOver || opened.isPlaced
  const chosen = isOfForm({ standing, openedOn }, opened, editing) && (isStartOut ? withoutStart(plan) : plan)
  const kept = { ...typed, ...chosen }
  // A follow-up's own form begins with most of its words.
  const isOther = Object.entries(kept).some(([name, value]) => !isSame(value, opened[name as keyof NewTask]))
  return isOther ? { ...kept, begun } : null
}

/** Notes without what stood there earlier, unless that was rewritten: "Red" is no part of "Redo the taxes". */
function withoutNotes(notes: string, earlier: string, instead: string): string {
  const text = earlier.trim()
  const start = notes.indexOf(text)
  const [before, after] = [notes.slice(0, start), notes.slice(start + text.length)]
  const isRewritten = start < 0 || /[\p{L}\p{N}]$/u.test(before) || /^[\p{L}\p{N}]/u.test(after)
  return isRewritten ? notes : (before + instead + after).trim()
}

/**
 * What stays in the form of a new task when the words with which it opened are dropped: another title, which is read anew,
 * and all that was typed and chosen since. The people stay, too, as the title may be private.
 */
export function writtenOver(draft: DraftState, { newTask: earlier, dismissed }: DraftState): Typed | null {
  const { newTask, opened, memory } = draft
  const { title, notes = '', subtasks = [], nlFragments = [], assignedUserSyncIds } = newTask
  if (!title.trim() || title.trim() === earlier.title.trim()) return null
  const since = changedNames(newTask, earlier)
  const ofTitle = setByTitle(newTask, memory)
  // An earlier rule may only have followed its day, and an earlier project has got another name.
  const isEarlier = (name: string) =>
    name === 'recurrence'
      ? newTask.recurrence?.type === earlier.recurrence?.type
      : name === 'newProject' && Boolean(earlier.newProject)
  const isOwn = (name: string) => since.has(name) && !ofTitle.has(name) && !isEarlier(name)
  const names = [...changedNames(newTask, opened)].filter(isOwn) as (keyof NewTask)[]
  return {
    ...Object.fromEntries(names.map(name => [name, newTask[name]])),
    notes: withoutNotes(notes, earlier.notes ?? '', opened.notes ?? ''),
    subtasks: subtasks.filter(({ title }) => !earlier.subtasks?.some(subtask => subtask.title === title)),
    nlFragments,
    dismissed: draft.dismissed.filter(chip => !dismissed.includes(chip)),
    begun: { assignedUserSyncIds },
  }
}
