/*
 * Checks how a link target becomes the path of a note, and how a title is split into its words and
 * that path.
 */
import { expect, it } from 'vitest'
import { noteLinkOf, notePathOf, parseTitleNoteLink } from './noteLinks'

// A heading is cut only after at least one character, so `#1 House` keeps its hash.
it.each([
  ['[[Plans/House]]', 'Plans/House.md'],
  [' House.md ', 'House.md'],
  ['/Plans\\House#Log', 'Plans/House.md'],
  ['Cafe\u0301', 'Caf\u00e9.md'],
  ['#1 House', '#1 House.md'],
  [' ', ''],
])('reads %j as the path %j', (target, path) => expect(notePathOf(target)).toBe(path))

it('takes the link out of a title', () => {
  expect(parseTitleNoteLink('Build [[Plans/House|it]] #home')).toEqual({ title: 'Build #home', path: 'Plans/House.md' })
  expect(parseTitleNoteLink('[[Plans/House]]')).toEqual({ title: 'House', path: 'Plans/House.md' })
  expect(parseTitleNoteLink('Build')).toBeNull()
  expect(noteLinkOf({ obsidianNotePath: '', obsidianNoteMissingAt: 'x' })).toBeNull()
})
