import { sameData } from '../../lib/canonicalJson'
import { lazily } from '../../lib/lazily'
import { justAfter, stampAfter } from '../../lib/mergeStamp'
import { stripTagFromTitle, titleWikiLinks } from '../../lib/titleText'
import { isObsidianTombstoned } from '../../sync'
import type { RecycleBinEntry, Task, TaskLists, TombstoneMap } from '../../tasks'
import { codeLines } from '../../vaultText/grammar/codeLines'
import { type LineFormat, setProjectField, setScheduledDate } from '../../vaultText/grammar/lineMetadata'
import { blockIdSuffix } from '../../vaultText/grammar/lineSuffixes'
import { formatTaskLine, onOneLine } from '../../vaultText/grammar/taskLines'
import { blockTaskId, computeBlockId } from '../../vaultText/grammar/vaultTaskIds'
import { lineStateOf } from '../../vaultText/lines/lineState'
import { noteLine } from '../../vaultText/lines/noteLines'
import type { NoteOperation } from '../../vaultText/notes/applyNoteOperation'
import { asLine } from '../../vaultText/notes/lineOfTask'
import { planTaskNote } from './taskNotes'

// The open tasks of a project stand in its note, and what is written about them in notes beside it. The vault's plugin writes
// all of this.

const mostAtOnce = 25

export interface ProjectTasksInput extends Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recycleBin'> {
  /** The path of a project's note, if it is there. */
  noteOf(projectId: string): string | undefined
  /** A note from which tasks are read, or a day's by its date, as the vault is to have it; null when there is none. */
  textOf(note: string): string | null
  /** The notes that goals and projects link to. */
  linkedNotes: string[]
  deletedObsidianKeys: TombstoneMap
  isVisible(task: Task): boolean
  dateFormat: LineFormat
  now: Date
}

export interface MovedTasks {
  changed: Map<Task, Task>
  /** Those that are known by their lines from now on. */
  retirements: { id: string; successor: string; retiredAt: string }[]
  /** What gives the words their new place. */
  additions: NoteOperation[]
  /** What takes lines from their former place. */
  removals: NoteOperation[]
  sent: { id: string; target: string; body: string }[]
}

/** The vault's side of it. */
export interface ProjectNotes {
  projectTasks(wanted: Omit<ProjectTasksInput, 'textOf'>): MovedTasks
  write(...operations: NoteOperation[]): void
}

/** As it was before the planner gave it a line. */
export function withoutLine({ importSource: _, ...task }: Task): Task {
  const own = Object.entries(task).filter(([field]) => !field.startsWith('obsidian'))
  return { ...(Object.fromEntries(own) as unknown as Task), title: stripTagFromTitle(task.title, 'obsidian') }
}

/** One that comes from elsewhere stays what it is. */
const isOwn = ({ imported, importSource, todoist, source_app, isExample }: Task) =>
  !imported && !importSource && !todoist && !source_app && !isExample

const referenceOf = (task: Task) => ` ^tl-${task.obsidianBlockId}`

/** The task's line, and whether deeper ones below it would be left behind. Null when it isn't there. */
export function lineIn(text: string | null, task: Task): { line: string; hasMoreBelow: boolean } | null {
  const lines = text?.split('\n') ?? []
  const index = lines.findIndex(
    (line, place) => line.trimEnd().endsWith(referenceOf(task)) && !codeLines(lines).has(place),
  )
  const [line, next = ''] = lines.slice(index, index + 2)
  if (index < 0 || line === undefined) return null
  const depthOf = (other: string) => other.match(/^\s*/)?.[0].length ?? 0
  return { line, hasMoreBelow: Boolean(next.trim()) && depthOf(next) > depthOf(line) }
}

export const addition = (path: string, task: ReturnType<typeof asLine>): NoteOperation => ({
  type: 'task_append',
  path,
  date: null,
  noteTask: true,
  heading: '## Tasks',
  task,
})

export const removal = (task: Task, line: string): NoteOperation => ({
  ...{
    type: 'task_remove',
    blockId: String(task.obsidianBlockId),
    obsidianRawTitle: String(task.obsidianRawTitle),
    line,
  },
  ...(task.obsidianNotePath
    ? { date: null, path: String(task.obsidianNotePath) }
    : { date: String(task.obsidianFileDate) }),
})

export function moveToProjectNotes(input: ProjectTasksInput): MovedTasks {
  const { noteOf, deletedObsidianKeys, isVisible, dateFormat, now } = input
  const moved: MovedTasks = { changed: new Map(), retirements: [], additions: [], removals: [], sent: [] }
  const texts = new Map<string, string | null>()
  function textOf(note: string): string | null {
    if (!texts.has(note)) texts.set(note, input.textOf(note))
    return texts.get(note) ?? null
  }
  const all = [...input.tasks, ...input.unscheduledTasks]
  const known = lazily(() => new Set(all.map(({ id }) => String(id))))

  /** The task as it stands in that note; null when its line could have no reference. */
  function placedIn(path: string, task: Task): Task | null {
    const isNew = task.importSource !== 'obsidian'
    const title = isNew ? onOneLine(stripTagFromTitle(task.title, 'obsidian')).trim() : String(task.obsidianRawTitle)
    const rawTitle = setScheduledDate(setProjectField(title, ''), task.date ?? null, dateFormat)
    // Another device may just know the task by another title, and another task by this one.
    const blockId = String(task.obsidianBlockId ?? computeBlockId(path, String(task.id)))
    if (!title || !blockIdSuffix(blockId, rawTitle)) return null
    const id = blockTaskId(blockId)
    // Another device has placed it, and its line came first: that it is the same task comes with the sync. Or the line is a
    // copy of another task's, with its reference.
    if (id !== String(task.id) && known().has(id)) return null
    const next: Task = {
      ...task,
      ...{ id, importSource: 'obsidian', obsidianBlockId: blockId, obsidianRawTitle: rawTitle },
      ...{ obsidianNotePath: path, obsidianFileDate: undefined },
      ...(isNew ? { obsidianLegacyId: String(task.id), obsidianPlaced: true } : { obsidianMoved: true }),
      title: isNew ? `${title} #obsidian` : task.title,
      lastModified: justAfter(task.lastModified),
    }
    const state = lineStateOf(next, path)
    // Some titles would be read as something else.
    const line = noteLine(formatTaskLine(asLine(next, dateFormat), null), path)
    if (!line.task || !sameData(lineStateOf(line.task, path), state)) return null
    // What differs from now on was changed there.
    return { ...next, obsidianRawTitle: line.task.obsidianRawTitle, obsidianRead: { ...state, at: now.getTime() } }
  }

  function place(path: string, task: Task): void {
    const isNew = task.importSource !== 'obsidian'
    const note = String(task.obsidianNotePath ?? task.obsidianFileDate ?? '')
    // Without a reference, its line can't be taken away for sure.
    const found = isNew || !task.obsidianBlockId ? null : lineIn(textOf(note), task)
    if (isNew ? !isOwn(task) : !found || found.hasMoreBelow) return
    const next = placedIn(path, task)
    if (!next) return
    moved.changed.set(task, next)
    if (isNew) {
      const retiredAt = stampAfter(now, next.lastModified)
      moved.retirements.push({ id: String(task.id), successor: String(next.id), retiredAt })
    }
    moved.additions.push(addition(path, asLine(next, dateFormat)))
    if (found) moved.removals.push(removal(task, found.line))
  }

  const reserved = lazily(() => [...input.linkedNotes, ...all.flatMap(({ title }) => titleWikiLinks(title))])
  function moveNotes(path: string, task: Task): void {
    const plan = planTaskNote(task, path, () => [...reserved(), ...moved.sent.map(({ target }) => target)])
    if (!plan) return
    const next: Task = { ...task, lastModified: justAfter(task.lastModified) }
    if (plan.kind !== 'append') next.title = plan.title
    if (plan.kind !== 'reassert') {
      const { target, content } = plan
      next.notes = ''
      moved.additions.push({ type: 'wiki_note_write', noteName: target, content, mode: 'create_or_append' })
      moved.sent.push({ id: String(task.id), target, body: content })
    }
    if (plan.kind === 'create') Object.assign(next, { obsidianNoteTarget: plan.target, obsidianNoteLinkSeen: null })
    moved.changed.set(task, next)
  }

  /** Such a task comes back with its line, which may just be on its way from another copy of the vault. */
  const wentWithLine = ({ id, deletedAt }: RecycleBinEntry) =>
    isObsidianTombstoned(deletedObsidianKeys, String(id), deletedAt)
  // Nobody has written these lines in the vault, so they go with their tasks.
  for (const entry of input.recycleBin) {
    const isOwnLine = entry.obsidianPlaced && !wentWithLine(entry)
    const found = isOwnLine ? lineIn(textOf(String(entry.obsidianNotePath)), entry) : null
    if (!found) continue
    // With somebody's own lines below it, it stays, and brings the task back like any other.
    const next = found.hasMoreBelow ? { ...entry, obsidianPlaced: undefined } : withoutLine(entry)
    moved.changed.set(entry, { ...next, lastModified: justAfter(entry.lastModified) })
    if (!found.hasMoreBelow) moved.removals.push(removal(entry, found.line))
  }
  for (const task of all) {
    if (moved.changed.size >= mostAtOnce) break
    if (!task.projectId || task.completed || task.archived || task.recurringTemplateId || !isVisible(task)) continue
    const path = noteOf(task.projectId)
    const text = path ? textOf(path) : null
    if (!path || text === null) continue
    if (task.importSource !== 'obsidian' || task.obsidianNotePath !== path) place(path, task)
    else if (!task.obsidianBlockId) continue
    else if (text.includes(referenceOf(task)) && lineIn(text, task)) moveNotes(path, task)
    // Its line has gone, but the task is newer: it came out of the recycle bin.
    else if ((task.lastModified ?? '') > (deletedObsidianKeys[String(task.id)] ?? '\uffff'))
      moved.additions.push(addition(path, asLine(task, dateFormat)))
  }
  return moved
}
