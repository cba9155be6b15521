import { useSyncContext } from '../core'
import { parseTitleNoteLink } from '../obsidian'

interface NoteFields {
  title?: string
  /** Wanted for a new goal or project. */
  createNote?: boolean
}

/**
 * A wiki link in a title tells which note belongs to the goal or project. The title is saved without it. Without a link, a
 * new one can get a note of its own.
 */
export function useTitleNote(kind: 'goal' | 'project') {
  const { obsidianConfig, linkProjectNote, createProjectNote } = useSyncContext()
  return function splitNote<Fields extends NoteFields>({
    createNote,
    ...fields
  }: Fields): [Omit<Fields, 'createNote'>, (id: string) => void] {
    const note = obsidianConfig?.enabled && fields.title ? parseTitleNoteLink(fields.title) : null
    if (note) return [{ ...fields, title: note.title }, id => linkProjectNote(kind, id, note.path)]
    return [fields, id => createNote && createProjectNote(kind, id, fields)]
  }
}
