import type { Project } from '../../goals'
import { displayTitle, splitWikiLinks } from '../../lib/titleText'
import type { TaskId } from '../../tasks'
import { normalizeNotePath } from '../../vaultText/grammar/vaultTaskIds'

// Which note a goal or project has in the vault.

/** The path of a note, as a wiki link or the user names it; empty for none. */
export function notePathOf(target: string): string {
  const bare = target.replace(/^\s*\[\[|\]\]\s*$/g, '').trim()
  const name = bare.replace(/(?<=.)#.*$/su, '').trim()
  return name && normalizeNotePath(/\.md$/i.test(name) ? name : `${name}.md`)
}

export interface NoteLink {
  path: string
  /** The path without its ending. */
  name: string
  missing: boolean
  /** The note doesn't know of the link yet. */
  pending: boolean
}

export function noteLinkOf(plan: Record<string, unknown> | undefined): NoteLink | null {
  const path = plan?.obsidianNotePath
  if (typeof path !== 'string' || !path) return null
  return {
    path,
    name: path.replace(/\.md$/i, ''),
    missing: Boolean(plan?.obsidianNoteMissingAt),
    pending: Boolean(plan?.obsidianNoteLinkPending),
  }
}

/** A title that links to a note, and the title without the link. */
export function parseTitleNoteLink(title: string): { title: string; path: string } | null {
  const link = splitWikiLinks(title).find(piece => 'note' in piece)
  const path = link ? notePathOf(link.note) : ''
  return path ? { title: displayTitle(title), path } : null
}

/** How the line of a task names its project: by its note, if it has one. */
export function projectReferenceOf(projects: Project[], id: TaskId | null | undefined): string | null {
  const project = id == null ? undefined : projects.find(other => String(other.id) === String(id))
  const link = noteLinkOf(project)
  if (!project || !link || link.missing) return project?.title ?? null
  const { name } = link
  return name.split('/').at(-1) === project.title ? `[[${name}]]` : `[[${name}|${project.title}]]`
}
