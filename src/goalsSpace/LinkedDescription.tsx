/*
 * Binds the note field to one note of the vault: loading and saving go through the sync context by
 * the note's path, and the messages for each state are translated here. The remaining props pass
 * straight on to the field.
 */
import type { Ref } from 'react'
import { useSyncContext } from '../core'
import { LinkedNote, type LinkedNoteHandle } from '../editing'
import type { NoteLink } from '../obsidian'
import { useTranslation } from '../ui/useTranslation'

interface LinkedDescriptionProps {
  link: NoteLink
  placeholder: string
  className: string
  /** After Shift+Enter. */
  onNoteSaved?(): void
  ref?: Ref<LinkedNoteHandle>
}

/** What there is to know about a goal or project, when that lives in its note. */
export function LinkedDescription({ link, ...field }: LinkedDescriptionProps) {
  const { t } = useTranslation()
  const { loadNoteDescription, saveNoteDescription } = useSyncContext()
  // The path is the key, so a link to another note mounts a fresh field. Otherwise the state of
  // the field for the first note would carry over to the second.
  return (
    <LinkedNote
      key={link.path}
      name={link.name}
      source={{
        load: () => loadNoteDescription(link.path),
        save: (text, options) => saveNoteDescription(link.path, text, options),
      }}
      loadingText={t('duzaruz.notesLoading')}
      missingText={t('duzaruz.notesNoteMissing')}
      unreadableText={error => (error ? t('duzaruz.notesLoadFailed', { error }) : t('duzaruz.notesInVault'))}
      conflictText={t('duzaruz.notesChanged')}
      {...field}
    />
  )
}
