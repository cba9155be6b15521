import { useEffect, useRef, useState } from 'react'
import { useAppContext, useSyncContext } from '../../core'
import { NotesField, NotesText, useDailyNoteEditor } from '../../editing'
import { dailyNoteText } from '../../tasks'
import { useEscape } from '../../ui/escapeStack'
import { useTranslation } from '../../ui/useTranslation'

/** The note of one day, to be read. A press turns it into a field. */
export function RuzaDailyNote({ date }: { date: string }) {
  const { t } = useTranslation()
  const { dailyNotes } = useAppContext()
  const [isEditing, setEditing] = useState(false)
  const editButton = useRef<HTMLButtonElement>(null)
  const text = dailyNoteText(dailyNotes[date])

  // Whoever has ended it by a key goes on from here.
  const [last] = useState({ isEditing })
  useEffect(() => {
    const hasEnded = last.isEditing && !isEditing
    last.isEditing = isEditing
    if (hasEnded && document.activeElement === document.body) editButton.current?.focus()
  }, [last, isEditing])

  if (isEditing) return <RuzaDailyNoteEditor date={date} onDone={() => setEditing(false)} />
  return (
    <NotesText
      ref={editButton}
      label={t('common.dailyNote')}
      text={text.trim() ? text : t('ruza.view.dailyNoteEmpty')}
      onEdit={() => setEditing(true)}
      className={`min-h-full ${text.trim() ? '' : 'text-soft'}`}
    />
  )
}

/** Whichever way it is left, what was typed is stored. */
function RuzaDailyNoteEditor({ date, onDone }: { date: string; onDone(): void }) {
  const { t } = useTranslation()
  const { dailyNotes, updateDailyNote, dailyNoteTemplate } = useAppContext()
  const { loadFreshDailyNote } = useSyncContext()
  const { text, setText, persist, caret } = useDailyNoteEditor({
    dateStr: date,
    note: dailyNotes[date],
    onSave: updateDailyNote,
    template: dailyNoteTemplate,
    loadFresh: loadFreshDailyNote,
  })
  // As it goes, the editor stores what was typed: twice would take back what others have written meanwhile.
  useEscape(true, onDone)
  return (
    <NotesField
      label={t('common.dailyNote')}
      placeholder={t('duzaruz.notesPlaceholder')}
      text={text}
      onChange={setText}
      isEditing
      onEdit={() => {}}
      // Only the window can have been left.
      onLeave={({ target }) => (target === document.activeElement ? persist() : onDone())}
      onFinish={onDone}
      takesFocus
      caret={caret}
      className="min-h-full resize-none"
    />
  )
}
