import { useSyncContext } from '../core'
import { parseTitleNoteLink } from '../obsidian'

/** A wiki link in a title tells which note belongs to the goal or project. The title is saved without it. */
export function useTitleNote(kind: 'goal' | 'project') {
  const { obsidianConfig, linkProjectNote } = useSyncContext()
  return function splitNote<Fields extends { title?: string }>(fields: Fields): [Fields, (id: string) => void] {
    const note = obsidianConfig?.enabled && fields.title ? parseTitleNoteLink(fields.title) : null
    return note ? [{ ...fields, title: note.title }, id => linkProjectNote(kind, id, note.path)] : [fields, () => {}]
  }
}
