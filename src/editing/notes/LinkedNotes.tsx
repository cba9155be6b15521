/*
 * Renders one LinkedNote for each different name, first the links of the title, then the notes
 * opened from within. OpenLinkedNote passes `open` down to the markup, so a link pressed in one
 * note adds another below. A name that is in both lists appears once, at its first place.
 */
import { useState } from 'react'
import { useSyncContext } from '../../core'
import type { TaskId } from '../../tasks'
import { OpenLinkedNote } from '../../ui/NotesMarkup'
import { useTranslation } from '../../ui/useTranslation'
import { LinkedNote } from './LinkedNote'

interface LinkedNotesProps {
  owner: TaskId
  wikilinks: string[]
  /** The one that the focus goes to. */
  first: string | undefined
  /**
   * Reaches only the note named by `first`; the others get 0 and so are never asked to take the
   * focus.
   */
  focusNoteRequest: number
  noAutoFocus?: boolean
  className: string
  /**
   * LinkedNote calls its own handler without a name, so it is wrapped below, after the spread,
   * where it replaces this one.
   */
  onUnreadable(name: string): void
  onNoteSaved?(): void
}

/** The notes that a title links to, and those that were opened from within them. */
export function LinkedNotes({ wikilinks, first, focusNoteRequest, noAutoFocus, ...notes }: LinkedNotesProps) {
  const { t } = useTranslation()
  const { loadWikiNote, saveWikiNote } = useSyncContext()
  const [added, setAdded] = useState<string[]>([])
  // For a name already added, the same array comes back and React sees no change. With ["A"],
  // opening "B" gives ["A", "B"], and opening "A" again leaves it so.
  const open = (name: string) => setAdded(names => (names.includes(name) ? names : [...names, name]))
  return (
    <OpenLinkedNote value={open}>
      {[...new Set([...wikilinks, ...added])].map(name => (
        <LinkedNote
          key={name}
          name={name}
          source={{
            load: () => loadWikiNote(name),
            save: (text, options) => saveWikiNote(name, text, options),
          }}
          placeholder={t('task.emptyWikiNotePlaceholder')}
          unreadableText={error => (error ? t('task.wikiNoteLoadFailed', { error }) : t('task.wikiNoteNotFound'))}
          conflictText={t('task.wikiNoteChanged')}
          takesFocus={!noAutoFocus && name === first}
          focusRequest={name === first ? focusNoteRequest : 0}
          {...notes}
          onUnreadable={() => notes.onUnreadable(name)}
        />
      ))}
    </OpenLinkedNote>
  )
}
