/*
 * Checks that one task's line is recognised across all four texts of a note.
 */
import { expect, it } from 'vitest'
import { matchLines } from './matchLines'
import { noteLines } from './noteLines'

const read = (text: string) => noteLines(text, '2026-03-10')

it('knows a renamed line in every text, though another one was added beside it', () => {
  const before = read('- [ ] Cal Ann')
  const typed = read('- [ ] Milk\n- [ ] Call Ann')
  // One line became two in the typed text, so place can't decide there: the typed and file lines
  // pair by title first, then the file's one-for-one change ties both to the agreed line.
  const known = matchLines({ agreed: before, planned: before, typed, file: read('- [ ] Call Ann') }, id => id)
  const [milk, ann] = typed.map(line => Object.keys(known.typed.get(line) ?? {}).sort())
  expect([milk, ann]).toEqual([['typed'], ['agreed', 'file', 'planned', 'typed']])
})
