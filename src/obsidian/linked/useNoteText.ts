import { useEffect, useEffectEvent, useState } from 'react'
import { useCrashCopy, useSharedState } from '../../core'
import { mergeText } from '../../lib/mergeText'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useTypingPause } from '../../ui/useTypingPause'
import { noteTextHash } from '../../vaultText/notes/sections'
import type { LoadedNote, ReadableNote, Refusal, SaveOptions } from './linkedNotes'

export interface NoteSource {
  load(): Promise<LoadedNote>
  save(text: string, options: SaveOptions): Promise<Refusal | undefined>
}

interface NoteState {
  status: 'loading' | 'ready' | 'unreadable' | 'notFound'
  text: string
  /** The text that the typing began with. */
  origin: string
  lastModified: string | null
  /** Why it can't be read, as far as that is known. */
  reason?: string
  /** The vault had another text when this one was to be saved: both are joined, to be looked at. */
  hasConflict: boolean
}

type Typed = Pick<NoteState, 'text' | 'origin'>

const first: NoteState = { status: 'loading', text: '', origin: '', lastModified: null, hasConflict: false }

const unsaved = ({ text, origin }: NoteState) => (text === origin ? null : { text, origin })

/** Whether the field that this one replaces has stored its words. A new note is given more than those. */
const isStoredIn = (present: string, { text, origin }: Typed) =>
  origin ? present.trim() === text.trim() : present.includes(text.trim())

/** What was typed since `text`, with the note as the vault has it now. */
const joinedWith = (now: NoteState, text: string, { text: present, lastModified }: ReadableNote): NoteState => ({
  status: 'ready',
  text: mergeText(text, now.text, present),
  origin: present,
  lastModified,
  hasConflict: false,
})

/** The vault tells why. The text stays to be saved again. */
const keepTyped = () => {}

/**
 * The text of a note in the vault, to be read and written. What is typed goes there with `save`, and at the latest when the
 * field or the page goes. The source stays the same as long as the component lives; `name` tells whose text it is.
 */
export function useNoteText(name: string, { load, save }: NoteSource) {
  const copy = useCrashCopy<Typed>(`note:${name}`)
  const { left } = copy
  const [note, setNote] = useSharedState<NoteState>(left ? { ...first, ...left, status: 'ready' } : first)
  const [turn] = useState({ last: Promise.resolve() })

  const loadFirst = useEffectEvent(async () => {
    const loaded = await load().catch((error: Error) => ({ unreadable: error.message }))
    if (loaded && 'text' in loaded) {
      const base = left && (isStoredIn(loaded.text, left) ? left.text : left.origin)
      setNote(now => joinedWith(now, base ?? '', loaded))
    } else if (left) return
    else if (loaded && 'notFound' in loaded) setNote({ ...first, status: 'notFound' })
    else setNote({ ...first, status: 'unreadable', reason: loaded?.unreadable })
  })
  useEffect(() => {
    turn.last = loadFirst()
  }, [turn])

  /** A new note is given more than what was typed. */
  async function takeSaved(text: string): Promise<void> {
    const loaded = await load()
    const saved = loaded && 'text' in loaded ? loaded : { text, lastModified: new Date().toISOString() }
    setNote(now => joinedWith(now, text, saved))
  }

  async function saveInTurn(): Promise<void> {
    const { text, origin } = setNote.now()
    if (text === origin) return
    const refusal = await save(text, { origin, base: noteTextHash(origin) })
    if (refusal) {
      const { text: theirs, lastModified } = refusal
      setNote(now => {
        const joined = mergeText(now.origin, now.text, theirs)
        return { status: 'ready', text: joined, origin: theirs, lastModified, hasConflict: joined !== theirs }
      })
      return
    }
    await takeSaved(text)
  }

  // No answer can be waited for.
  useBeforeGone(() => {
    const { text, origin } = setNote.now()
    copy.keep(null)
    if (text !== origin) save(text, { origin }).then(() => takeSaved(text), keepTyped)
  })
  useEffect(() => copy.hold(unsaved(note)), [note])
  useTypingPause(() => copy.keep(unsaved(setNote.now())))

  return {
    ...note,
    setText: (text: string) => setNote(now => ({ ...now, text })),
    /** Answers whether there is nothing left to be looked at. */
    async save(): Promise<boolean> {
      turn.last = turn.last.then(saveInTurn).catch(keepTyped)
      await turn.last
      return !setNote.now().hasConflict
    },
    drop: () => setNote(now => ({ ...now, text: now.origin })),
  }
}
