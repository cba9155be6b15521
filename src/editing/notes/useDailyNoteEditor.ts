import { useState } from 'react'
import { type DailyNote, dailyNoteText, localizeNoteText } from '../../tasks'
import { useBeforeGone } from '../../ui/useBeforeGone'

/** `template` with the date in its placeholders; those of goals and projects stay empty. */
const filledTemplate = (template: string, date: string) =>
  template.replace(/\{\{\s*(?:title|date)\s*\}\}/gi, date).replace(/\{\{\s*(?:goal|description)\s*\}\}/gi, '')

interface DailyNoteInput {
  dateStr: string
  note: DailyNote | undefined
  /** `base` is the stored text that `text` began with. Answers what it has stored, with others' changes to it. */
  onSave(date: string, text: string, base: string): string
  template: string
}

/** The text of a day while it is written. An untouched template is never stored. */
export function useDailyNoteEditor({ dateStr, note, onSave, template }: DailyNoteInput) {
  const stored = dailyNoteText(note)
  const [text, setText] = useState(() => {
    const filled = filledTemplate(template, dateStr)
    return localizeNoteText(stored, filled) || filled
  })
  const [isEditing, setIsEditing] = useState(!stored)
  const [last] = useState(() => ({ shown: text, stored, hadContent: Boolean(stored.trim()) }))

  function persist() {
    const isBlank = !text.trim()
    if (text === last.shown || (isBlank && !last.hadContent)) return
    last.stored = onSave(dateStr, text, last.stored)
    last.shown = last.stored
    last.hadContent ||= !isBlank
    setText(last.shown)
  }
  useBeforeGone(persist)

  return { text, setText, isEditing, setIsEditing, persist }
}
