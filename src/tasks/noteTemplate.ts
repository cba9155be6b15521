import type { TFunction } from 'i18next'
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
