import type { TFunction } from 'i18next'
import { diffComm } from 'node-diff3'
import { translateWithFallback } from '../lib/localeText'

// The four headings with which a new daily note begins.

const tasksHeading = (translate?: TFunction) =>
  `## ${translateWithFallback(translate, 'dailyNotes.tasks', {}, 'Tasks')}`

export function translatedNoteTemplate(translate?: TFunction): string {
  const headings = [
    translateWithFallback(translate, 'dailyNotes.quickNotes', {}, 'Quick Notes'),
    translateWithFallback(translate, 'dailyNotes.thoughts', {}, 'Thoughts'),
    translateWithFallback(translate, 'dailyNotes.accomplished', {}, 'Accomplished'),
  ]
  return [...headings.map(heading => `## ${heading}`), tasksHeading(translate), ''].join('\n')
}

export const builtInNoteTemplate = translatedNoteTemplate()

/** After a change of language, a template that nobody has edited speaks the new one. */
export const retranslateTemplate = (text: string, previousTranslated: string, newTranslated: string) =>
  text === builtInNoteTemplate || text === previousTranslated ? newTranslated : text

/** A note that is still the English template is shown in the user's language. */
export const localizeNoteText = (text: string, translated: string) => (text === builtInNoteTemplate ? translated : text)

/** What was typed into a template before anybody knew of the day's note: its untouched lines stay only where the note has them. */
export function withoutTemplate(typed: string, template: string, note: string): string {
  if (!template || !note.trim()) return typed
  const standing = new Set(note.split('\n'))
  let isKept = false
  // A blank line belongs to the one before it.
  const isInNote = (line: string) => {
    isKept = line ? standing.has(line) : isKept
    return isKept
  }
  return diffComm(template.split('\n'), typed.split('\n'))
    .flatMap(({ common, buffer2 }) => common?.filter(isInNote) ?? buffer2 ?? [])
    .join('\n')
}
