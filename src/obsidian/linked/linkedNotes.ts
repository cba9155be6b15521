import type { NoteOperation } from '../../vaultText/notes/applyNoteOperation'
import type { NotePlace } from '../../vaultText/notes/notePlace'
import { noteTextHash, readNoteDescription } from '../../vaultText/notes/sections'
import type { WholeTextType } from '../waitingList'

// Notes that are read and written from the planner's own screens: whole, or the description of a goal or project in them.

export interface ReadableNote {
  text: string
  /** An instant. */
  lastModified: string | null
}

/** Null when there is no vault to read; `unreadable` says why a note can't be read. */
export type LoadedNote = ReadableNote | { notFound: true } | { unreadable: string } | null

/** What the vault has now, when that is not what the edit began with. */
export type Refusal = { refused: 'changed' } & ReadableNote

export interface SaveOptions {
  /** The text that the edit began with. */
  origin: string
  /** Its hash. Without it, the edit is kept at once and joined with whatever the vault has. */
  base?: string
}

/** A wiki link can lead to a heading of the note. */
const noteNameOf = (link: string) => (link.split('#')[0] ?? '').trim()

const refusalOf = (note: LoadedNote, base: string): Refusal | undefined =>
  note && 'text' in note && noteTextHash(note.text) !== base ? { refused: 'changed', ...note } : undefined

const placeOfPath = (path: string) => ({ name: path.replace(/\.md$/, '') })

interface VaultDoor {
  load(place: NotePlace): Promise<LoadedNote>
  /** What was last typed into a note here, while it waits. */
  typed(place: NotePlace, type: WholeTextType): string | null
  write(operation: NoteOperation): void
}

export function linkedNotes({ load, typed, write }: VaultDoor) {
  /** Of a note out of reach, what was typed into it here is known. */
  async function loadOrTyped(place: NotePlace, type: WholeTextType, partOf = (text: string) => text) {
    const note = await load(place)
    if (note && 'text' in note) return { ...note, text: partOf(note.text) }
    const text = note && 'notFound' in note ? null : typed(place, type)
    return text === null ? note : { text, lastModified: null }
  }
  const loadWikiNote = (link: string): Promise<LoadedNote> => loadOrTyped({ name: noteNameOf(link) }, 'wiki_note_write')
  const loadNoteDescription = (path: string): Promise<LoadedNote> =>
    loadOrTyped(placeOfPath(path), 'project_note_description', readNoteDescription)

  return {
    loadWikiNote,
    async saveWikiNote(link: string, content: string, { origin, base }: SaveOptions): Promise<Refusal | undefined> {
      const refusal = base ? refusalOf(await loadWikiNote(link), base) : undefined
      if (!refusal) write({ type: 'wiki_note_write', noteName: noteNameOf(link), content, origin })
      return refusal
    },
    loadNoteDescription,
    async saveNoteDescription(
      path: string,
      content: string,
      { origin, base }: SaveOptions,
    ): Promise<Refusal | undefined> {
      const refusal = base ? refusalOf(await loadNoteDescription(path), base) : undefined
      if (!refusal) write({ type: 'project_note_description', path, content: content.trim(), origin })
      return refusal
    },
  }
}
