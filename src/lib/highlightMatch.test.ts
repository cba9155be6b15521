/*
 * Checks what is cut from around a match and that the match keeps the spelling of the text, not of
 * the query.
 */
import { describe, expect, it } from 'vitest'
import { highlightMatch } from './highlightMatch'

describe('a search result', () => {
  it('is cut around the match when it is long', () => {
    const text = `${'a'.repeat(100)}Needle${'b'.repeat(94)}`
    expect(highlightMatch(text, 'needle')).toEqual({
      before: `…${'a'.repeat(30)}`,
      match: 'Needle',
      after: `${'b'.repeat(30)}…`,
    })
  })

  it('stands out with all its letters and marks', () => {
    // Each pair takes three UTF-16 units, so the 30 kept before the match are ten whole pairs.
    const [long, cut] = ['👍 '.repeat(30), `…${'👍 '.repeat(10)}`]
    expect(highlightMatch(`${long}Straße`, 'strasse')).toEqual({ before: cut, match: 'Straße', after: '' })
    const [cafe, open] = ['Café'.normalize('NFD'), ' open']
    expect(highlightMatch(cafe + open, 'cafe')).toEqual({ before: '', match: cafe, after: open })
  })

  // Brackets and question mark count as plain characters, not as pattern syntax.
  it('takes the query as it stands', () => {
    expect(highlightMatch('What (now)?', '(NOW)?')).toEqual({ before: 'What ', match: '(now)?', after: '' })
    expect([highlightMatch('What', ''), highlightMatch('What', 'x')]).toEqual([null, null])
  })
})
