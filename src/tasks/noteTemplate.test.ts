/*
 * Tests that a template changes language only while it equals the English text or the previous
 * translation.
 */
import { expect, it } from 'vitest'
import { builtInNoteTemplate, localizeNoteText, retranslateTemplate } from './noteTemplate'

it('follows the language until somebody edits it', () => {
  const german = '## Notizen\n'
  const french = '## Notes\n'
  expect(builtInNoteTemplate).toBe('## Quick Notes\n## Thoughts\n## Accomplished\n## Tasks\n')
  expect(retranslateTemplate(builtInNoteTemplate, german, french)).toBe(french)
  expect(retranslateTemplate(german, german, french)).toBe(french)
  // One added word makes it the user's own, so even its German heading stays.
  expect(retranslateTemplate(`${german}Mine`, german, french)).toBe(`${german}Mine`)
  expect(localizeNoteText(builtInNoteTemplate, german)).toBe(german)
})
