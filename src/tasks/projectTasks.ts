/*
 * Works out what projects, their tasks and their vault notes mean for each other: whether a
 * project has stalled, which project a reference names, which note links change, and how tasks and
 * projects are ordered or grouped. Nothing is remembered between calls, and the current time is
 * passed in where it matters. Changes come back as update objects or copied tasks, which leaves
 * storing them to the caller.
 */
import { stampAfter } from '../lib/mergeStamp'
import { splitWikiLinks } from '../lib/titleText'
import { type GoalRecord, isActive, sameId } from './projectOfTask'
import type { RecurringTask, Task, TaskId } from './records'

// What tasks and their projects know of each other.

interface ProjectRecord {
  id: TaskId
  title?: string
  status?: string
  goalId?: TaskId | null
  createdAt?: string
  obsidianNotePath?: string | null
}

// Progress

const weekMs = 7 * 86_400_000

/** Whether a project with open tasks has seen nothing done for a week. */
export function isProjectStalled(
  projectId: TaskId,
  tasks: Task[],
  project: ProjectRecord | undefined,
  recurringTasks: RecurringTask[],
  now: Date,
): boolean {
  const weekAgo = now.getTime() - weekMs
  // A project younger than a week gets time to start. Without a createdAt, or with one that can't
  // be parsed, the tasks alone decide.
  if (project?.createdAt && Date.parse(project.createdAt) > weekAgo) return false
  const isOfProject = (item: Task | RecurringTask) => sameId(item.projectId, projectId) && !item.archived
  const projectTasks = tasks.filter(isOfProject)
  // This is also true of an empty list, so a project without unarchived tasks is never stalled.
  if (projectTasks.every(task => task.completed)) return false
  // Only the UTC day is kept, to compare date keys and full timestamps as strings. At
  // 2026-03-11T10:00Z the cutoff is 2026-03-04, and anything done on that whole day still counts.
  const cutoff = new Date(weekAgo).toISOString().slice(0, 10)
  return !(
    projectTasks.some(task => task.completed && (task.completedAt ?? '') >= cutoff) ||
    recurringTasks.some(item => isOfProject(item) && item.completedDates?.some(date => date >= cutoff))
  )
}

// References and notes

function notePathOf(note: string): string {
  // Brings a link to the form in which it is compared with stored paths: "\Projects\Plan#Next"
  // becomes "Projects/Plan.md".
  const name = (note.split('#')[0] ?? '').trim()
  const path = /\.md$/i.test(name) ? name : `${name}.md`
  return path.normalize('NFC').replaceAll('\\', '/').replace(/^\/+/, '')
}

/** The project that a typed name or a link to its vault note means, if it is just one. */
export function resolveProjectReference(reference: string, projects: ProjectRecord[]): string | null {
  const text = reference.trim()
  if (!text) return null
  const [link, ...more] = splitWikiLinks(text)
  // If there is more than one piece, the whole reference is taken as a title.
  const isLink = link !== undefined && 'note' in link && !more.length
  if (isLink) {
    const path = notePathOf(link.note)
    const linked = projects.find(project => project.obsidianNotePath === path)
    if (linked) return String(linked.id)
  }
  const name = (isLink ? link.label.replace(/\.md$/i, '') : text).toLowerCase()
  // Two unarchived projects with the same title are ambiguous and give null. The lookup by path
  // above finds archived projects too.
  const [named, ...others] = projects.filter(
    project => project.status !== 'archived' && project.title?.trim().toLowerCase() === name,
  )
  return named && !others.length ? String(named.id) : null
}

/** What the vault reports of a note that belongs to a project or goal. */
interface NoteObservation {
  targetId?: unknown
  path?: unknown
  observedAt?: string
  unlinked?: boolean
  deleted?: boolean
}

interface NoteLink {
  obsidianNotePath?: string | null
  obsidianNoteMissingAt?: string | null
  obsidianNoteLinkPending?: unknown
}

type NoteLinkRecord = { id: TaskId } & NoteLink

interface NoteLinkUpdate {
  id: string
  updates: NoteLink
}

/**
 * False means that nothing changes. Unlinking and deletion count only for the note that is linked
 * now, while any other sighting links its path, even in place of another one.
 */
function noteLinkChange(record: NoteLink, { path, observedAt, unlinked, deleted }: NoteObservation, now: Date) {
  const isLinkedNote = record.obsidianNotePath === path
  if (unlinked) return isLinkedNote && { obsidianNotePath: null, obsidianNoteMissingAt: null }
  if (deleted) {
    // The path stays, so that a later sighting can clear the mark. A repeated deletion keeps the
    // first time.
    return isLinkedNote && !record.obsidianNoteMissingAt && { obsidianNoteMissingAt: observedAt ?? now.toISOString() }
  }
  const isKnown = isLinkedNote && !record.obsidianNoteMissingAt && !record.obsidianNoteLinkPending
  return !isKnown && { obsidianNotePath: String(path), obsidianNoteMissingAt: null }
}

/** The changes that observed notes bring to projects and goals, the oldest observation first. */
export function collectNoteLinkUpdates(
  observations: NoteObservation[],
  { projects, goals }: { projects: NoteLinkRecord[]; goals: NoteLinkRecord[] },
  now: Date,
): { projects: NoteLinkUpdate[]; goals: NoteLinkUpdate[] } {
  const updates = new Map<NoteLinkRecord, NoteLink>()
  // Observations without a time sort first, so dated ones can override them.
  const inOrder = observations
    .filter(({ targetId, path }) => typeof targetId === 'string' && typeof path === 'string')
    .toSorted((a, b) => (a.observedAt ?? '').localeCompare(b.observedAt ?? ''))
  for (const observation of inOrder) {
    // Projects are searched first: if a goal has the same id, only the project is updated.
    const target = [...projects, ...goals].find(record => sameId(record.id, observation.targetId))
    if (!target) continue
    // Each observation has to see what earlier ones changed. A linked note deleted at 10:00 and
    // seen again at 10:05 ends without a missing mark.
    const current = { ...target, ...updates.get(target) }
    const change = noteLinkChange(current, observation, now)
    if (!change) continue
    const settled = current.obsidianNoteLinkPending ? { obsidianNoteLinkPending: null } : {}
    updates.set(target, { ...updates.get(target), ...change, ...settled })
  }
  const updatesOf = (records: NoteLinkRecord[]) =>
    records.flatMap(record => {
      const changed = updates.get(record)
      return changed ? { id: String(record.id), updates: changed } : []
    })
  return { projects: updatesOf(projects), goals: updatesOf(goals) }
}

// Order and groups

/** Puts a project's inbox tasks in a new order, on the places that they hold in the list. */
export function reorderProjectTasks(tasks: Task[], orderedIds: TaskId[], now: Date): Task[] {
  const taskById = new Map(tasks.map(task => [String(task.id), task]))
  // A repeated id counts once, at its first place. Unknown ids are dropped but use up their
  // position: if x is unknown, a, x, b gives a 0 and b 20.
  const ranked = [...new Set(orderedIds.map(String))].flatMap((id, position) => {
    const task = taskById.get(id)
    return task ? { task, projectOrder: position * 10 } : []
  })
  // When the numbers already fit, the same array comes back and no task gets a new stamp.
  if (ranked.every(({ task, projectOrder }) => task.projectOrder === projectOrder)) return tasks
  const moved = new Set(ranked.map(({ task }) => task))
  const inOrder = ranked.map(({ task, projectOrder }) => ({
    ...task,
    projectOrder,
    lastModified: stampAfter(now, task.lastModified),
  }))
  // Only the places of ranked tasks are refilled: a, x, b with the order b, a becomes b, x, a.
  return tasks.map(task => (moved.has(task) ? (inOrder.shift() ?? task) : task))
}

interface ProjectGroup<Project> {
  label: string
  projects: Project[]
  isStandalone?: true
}

/** The active projects under their goals, for pickers. */
export function groupProjectsByGoal<Project extends ProjectRecord>(
  projects: Project[],
  goals: GoalRecord[],
): ProjectGroup<Project>[] {
  const active = projects.filter(isActive)
  const shownGoals = goals.filter(goal => goal.status !== 'archived')
  const isOfGoal = (project: Project, goal: GoalRecord) => project.goalId != null && sameId(project.goalId, goal.id)
  // Projects whose goal is archived or not in the list land here too, so that no active project
  // drops out.
  const standalone = active.filter(project => !shownGoals.some(goal => isOfGoal(project, goal)))
  const groups: ProjectGroup<Project>[] = shownGoals.map(goal => ({
    label: goal.title ?? '',
    projects: active.filter(project => isOfGoal(project, goal)),
  }))
  return [...groups, { label: '', isStandalone: true as const, projects: standalone }].filter(
    group => group.projects.length,
  )
}
