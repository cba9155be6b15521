import { sameData } from '../../lib/canonicalJson'
import { localTimestampWithOffset } from '../../lib/civilDate'
import { withEventFields } from '../../lib/eventFields'
import { justAfter, stampAfter, toInstant } from '../../lib/mergeStamp'
import { outOfArchive, type Task } from '../../tasks'
import { parseTaskLineMetadata } from '../../vaultText/grammar/lineMetadata'
import { lineStateOf, type ReadState, type StateField } from '../../vaultText/lines/lineState'
import { isDailyNote, rawTitleOf, type TaskNoteLine } from '../../vaultText/lines/noteLines'
import { titleLinksNote } from '../linked/taskNotes'
import { projectOfLine } from './noteScope'
import type { FoldSettings } from './passTypes'

// The planner's task as its line tells. What a line can't tell stays the planner's own.

const epoch = new Date(0).toISOString()

export interface LineNews {
  line: TaskNoteLine
  id: string
  date: string
  /** When the note was changed. */
  changedAt: Date
  /** When a task of this id was last deleted or changed. */
  lastKnownAt: string | undefined
  settings: FoldSettings
  /** Since when the line says what it says, in ms; none for a line that nobody has looked at. */
  at?: number
  /** What the task knows better than its line. */
  ahead?: ReadonlySet<StateField>
  /** When the vault itself was seen to hold the line, in ms. */
  heldAt?: number
}

/** A note that was made for the task is its own for as long as the line links to it, once it was seen there. */
function noteLinkChanges(task: Task, { line, heldAt }: LineNews): Partial<Task> {
  const { obsidianNoteTarget: target, obsidianNoteLinkSeen: isSeen, obsidianNoteLinkSeenAt: seenAt } = task
  if (!target || heldAt === undefined) return {}
  if (titleLinksNote(rawTitleOf(line), String(target)))
    return isSeen ? {} : { obsidianNoteLinkSeen: true, obsidianNoteLinkSeenAt: new Date(heldAt).toISOString() }
  return isSeen && heldAt > toInstant(seenAt)
    ? { obsidianNoteTarget: null, obsidianNoteLinkSeen: null, obsidianNoteLinkSeenAt: null }
    : {}
}

/** What the title's dates and fields have changed since the planner took them in. */
function metadataChanges(task: Task, line: TaskNoteLine, settings: FoldSettings): Partial<Task> {
  const rawTitle = String(task.obsidianRawTitle ?? rawTitleOf(line))
  const before = parseTaskLineMetadata(rawTitle).fields
  const { fields } = parseTaskLineMetadata(rawTitleOf(line))
  // Taken out here, it gives way to none: that of the note is no news.
  const isTakenOut = !fields.project && !task.projectId && Boolean(before.project && settings.projectOf(before.project))
  const projectId = isTakenOut ? null : projectOfLine(line, settings)
  return {
    ...(fields.due !== before.due && { deadline: fields.due }),
    ...(fields.priority !== before.priority && { priority: fields.priority ?? 0 }),
    ...(fields.project !== before.project && projectId !== null && { projectId }),
    ...(fields.recurrence !== before.recurrence && { obsidianRecurrence: fields.recurrence || undefined }),
  }
}

/** Any edit of a task is newer than its first reading. Who comes back is newer than the deletion. */
const firstStamp = ({ lastKnownAt, changedAt }: LineNews) =>
  lastKnownAt ? stampAfter(changedAt, lastKnownAt, 5001) : epoch

export function newTaskOfLine(lineNews: LineNews): Task {
  const { line, id, settings } = lineNews
  const projectId = projectOfLine(line, settings)
  return {
    ...line.task,
    obsidianRead: readStateOf(lineNews),
    id,
    lastModified: firstStamp(lineNews),
    ...(projectId && { projectId }),
    ...(settings.viewer && { assignedUserSyncIds: [settings.viewer], obsidianPerson: settings.viewer }),
  }
}

function readStateOf({ line, date, at, ahead, settings }: LineNews, known?: ReadState): ReadState | undefined {
  if (at === undefined) return known
  const kept = Object.entries(known ?? {}).filter(([field]) => ahead?.has(field as StateField))
  const state = { ...known, ...lineStateOf(line.task, date), ...Object.fromEntries(kept) }
  return sameData(state, known) ? known : { ...state, at, on: settings.device }
}

function whenInLine({ date, startTime, isAllDay, duration }: Task, task: Task): Partial<Task> {
  return date
    ? { date, startTime, isAllDay, duration, obsidianClearedTime: undefined }
    : { date: null, startTime: null, isAllDay: false, priority: task.priority ?? 0 }
}

const identityOf = ({ task }: TaskNoteLine, id: string, date: string, known?: Task): Partial<Task> => ({
  id,
  importSource: 'obsidian',
  ...(isDailyNote(date)
    ? { obsidianFileDate: date, obsidianNotePath: undefined }
    : { obsidianFileDate: undefined, obsidianNotePath: date }),
  ...(task.obsidianBlockId
    ? { obsidianBlockId: task.obsidianBlockId, obsidianLegacyId: known?.obsidianLegacyId ?? task.obsidianLegacyId }
    : {}),
})

/** In whose vault it stands. One that an earlier version has made may be somebody else's, whose line says the same. */
const personOf = ({ assignedUserSyncIds: people }: Task, { viewer }: FoldSettings) =>
  viewer && (!people?.length || people.includes(viewer)) ? viewer : undefined

/** The very task when its line tells nothing new. */
export function applyLine(task: Task, lineNews: LineNews): Task {
  const { line, id, date, changedAt, lastKnownAt, settings, ahead } = lineNews
  const told = line.task
  const [own, state] = [lineStateOf(task, date), lineStateOf(told, date)]
  const isNews = (field: StateField) => own[field] !== state[field] && !ahead?.has(field)
  const changes: Partial<Task> = {
    ...identityOf(line, id, date, task),
    obsidianPerson: task.obsidianPerson ?? personOf(task, settings),
    ...(!ahead?.has('title') && {
      obsidianRawTitle: told.obsidianRawTitle,
      ...metadataChanges(task, line, settings),
    }),
    ...(isNews('completed') && {
      completed: state.completed,
      completedAt: state.completed ? (told.completedAt ?? localTimestampWithOffset(changedAt)) : null,
      transitionId: undefined,
      ...(!state.completed && outOfArchive(task)),
    }),
    ...(isNews('when') && whenInLine(told, task)),
    ...(isNews('title') && { title: told.title }),
    ...noteLinkChanges(task, lineNews),
  }
  const obsidianRead = readStateOf(lineNews, task.obsidianRead as ReadState | undefined)
  const news = Object.entries(changes).filter(([field, value]) => (task[field] ?? null) !== (value ?? null))
  const isReadAnew = !sameData(obsidianRead, task.obsidianRead)
  if (news.length === 0 && !isReadAnew) return task
  const fields = { ...Object.fromEntries(news), obsidianRead }
  // Just after its last edit: what another device has changed before that, but not sent yet, must not be lost. Nor must
  // such an edit take back what the line said later.
  const changed = { ...withEventFields(task, fields, `${changedAt.toISOString()}-${date}`), ...fields }
  const isBack = lastKnownAt !== undefined && id !== String(task.id)
  const stamp = justAfter(task.lastModified)
  return { ...changed, lastModified: isBack ? stampAfter(new Date(stamp), lastKnownAt, 5001) : stamp }
}
