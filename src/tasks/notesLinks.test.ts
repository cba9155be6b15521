/*
 * Tests when notes act as a link and which section gets the focus. Whether a number leads anywhere
 * depends on the user agent, so each case starts as an iPhone and the stub is removed afterwards.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  firstNotesSection,
  isPhoneNumber,
  notesAreLink,
  notesLinkTarget,
  phoneHref,
  titleOnlyWikiLink,
} from './notesLinks'

beforeEach(() => {
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (iPhone)' })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

// The first date has eight digits and only permitted characters, so the date pattern alone keeps
// it out. Six digits are too few and seventeen too many, as 7 to 15 are allowed.
it.each([
  ['+1 (555) 010-2030', true],
  ['555.010.2030', true],
  ['2024-05-06', false],
  ['6/5/2024', false],
  ['123456', false],
  ['12345678901234567', false],
  ['call 5550102030', false],
])('%s as a phone number: %s', (text, expected) => {
  expect(isPhoneNumber(text)).toBe(expected)
})

it('leads from the notes to an address or a number, where the device can call', () => {
  const task = { title: 'Call', notes: ' +1 (555) 010-2030 ' }
  expect(notesLinkTarget(task)).toBe('tel:+15550102030')
  expect(phoneHref('555 0102')).toBe('tel:5550102')
  // The notes are still a phone number, but this device cannot call.
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (X11; Linux)' })
  expect(notesLinkTarget(task)).toBeNull()
  expect(notesAreLink({ title: 'Read', notes: 'https://example.org' })).toBe(true)
  const subtasks = [{ id: 's', title: 'Chapter 1', completed: false }]
  expect(notesAreLink({ title: 'Read', notes: 'https://example.org', subtasks })).toBe(false)
  expect(notesLinkTarget({ title: 'Read', notes: 'javascript:alert(1)' })).toBeNull()
  expect(titleOnlyWikiLink({ title: 'Read [[Book]]', notes: ' ' })).toBe(true)
})

it('leads to the first linked note that can be read, else to own notes', () => {
  const section = (failed: string[], hasLocalNotes: boolean) =>
    firstNotesSection({
      wikilinks: ['a', 'b'],
      showLinked: true,
      linkedNoteStates: Object.fromEntries(failed.map(name => [name, { error: true }])),
      hasLocalNotes,
    })
  // A link whose note failed is skipped; own notes count only when no link is left.
  expect([section(['a'], true), section(['a', 'b'], true), section(['a', 'b'], false)]).toEqual([
    { link: 'b' },
    'own',
    null,
  ])
})
