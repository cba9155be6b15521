import { collapseSpaces, titleWikiLinks } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { noteNameProblem, sanitizeNoteName } from '../../vaultText/notes/noteNames'
import { binRestoreNoteLine } from '../pass/binRestore'
import { notePathOf } from './noteLinks'

// What is written about a task that stands in its project's note lives in a note of its own beside that one. The task's title
// links to it.

export type TaskNotePlan =
  | { kind: 'create'; target: string; title: string; content: string }
  | { kind: 'append'; target: string; content: string }
  /** The link was dropped before the vault had ever shown it. */
  | { kind: 'reassert'; target: string; title: string }

const longestName = 80
const mostVariants = 99
const tags = /(^|\s)#\p{L}[\p{L}\p{N}_-]*/gu
const vaultTag = /\s*#obsidian(?![\p{L}\p{N}_/-]).*$/isu

const nameOf = (note: string) =>
  note
    .replace(/[#|].*$/s, '')
    .trim()
    .replace(/\.md$/i, '')
    .trim()
    .toLowerCase()
const lastSegment = (path: string) => path.slice(path.lastIndexOf('/') + 1)
const folderOf = (path: string) => path.slice(0, Math.max(0, path.lastIndexOf('/')))

export const titleLinksNote = (title: string, note: string) =>
  titleWikiLinks(title).some(link => nameOf(link) !== '' && nameOf(link) === nameOf(note))

/** Before the tag that stands at the end of the vault's tasks. */
export function addNoteLinkToTitle(title: string, target: string): string {
  const ending = vaultTag.exec(title)?.[0] ?? ''
  return `${title.slice(0, title.length - ending.length).trim()} [[${target}]]${ending}`
}

/** Null when nothing is left of the title that could be a name. */
export function taskNoteBaseName(title: string): string | null {
  const words = collapseSpaces(title.replace(/\[\[[^\]]*\]\]/g, ' ').replace(tags, ' '))
  const name = words && sanitizeNoteName([...words].slice(0, longestName).join('').trim())
  return name && !noteNameProblem(name) ? name : null
}

/** `reserved`: notes that are others'. */
export function allocateTaskNotePath(projectNote: string, title: string, reserved: readonly string[]): string | null {
  const base = taskNoteBaseName(title)
  if (!base) return null
  const folder = folderOf(projectNote)
  const path = folder ? `${folder}/${base}` : base
  const taken = new Set(reserved.map(nameOf).flatMap(name => [name, lastSegment(name)]))
  const isFree = (name: string) => !taken.has(name.toLowerCase()) && !taken.has(lastSegment(name).toLowerCase())
  const variants = Array.from({ length: mostVariants - 1 }, (_, index) => `${path} ${index + 2}`)
  return [path, ...variants].find(isFree) ?? null
}

/** Whether the planner has made that note for the task: it is written into no other. */
export function isTaskOwnNoteLink({ title, obsidianNoteTarget }: Task, projectNote: string, link: string): boolean {
  if (obsidianNoteTarget) return nameOf(link) === nameOf(String(obsidianNoteTarget))
  const [name, base] = [nameOf(link), taskNoteBaseName(title)?.toLowerCase()]
  if (!name || !base || folderOf(name) !== folderOf(projectNote).toLowerCase()) return false
  const own = lastSegment(name)
  return own === base || (own.startsWith(`${base} `) && /^\d+$/.test(own.slice(base.length + 1)))
}

/** For an open task in its project's note. Null when there is nothing to do. */
export function planTaskNote(task: Task, projectNote: string, reserved: () => readonly string[]): TaskNotePlan | null {
  const target = String(task.obsidianNoteTarget ?? '')
  const { title } = task
  if (target && !task.obsidianNoteLinkSeen && !titleLinksNote(title, target))
    return noteNameProblem(target) ? null : { kind: 'reassert', target, title: addNoteLinkToTitle(title, target) }
  // That a task came back is told to its reader here.
  const content = task.notes?.replace(binRestoreNoteLine(null), '').trim()
  if (!content) return null
  const links = titleWikiLinks(title)
  if (links.length === 0) {
    const path = allocateTaskNotePath(projectNote, title, [...reserved(), projectNote])
    return path && !noteNameProblem(path)
      ? { kind: 'create', target: path, title: addNoteLinkToTitle(title, path), content }
      : null
  }
  const own = links.find(link => isTaskOwnNoteLink(task, projectNote, link))
  const name = own && notePathOf(own).replace(/\.md$/i, '')
  return name && !noteNameProblem(name) ? { kind: 'append', target: name, content } : null
}
