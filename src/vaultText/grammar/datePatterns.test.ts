/*
 * Writes dates as names of daily notes and reads them back, then tries odd names and folders.
 */
import { expect, it } from 'vitest'
import { compileDatePattern, dailyNoteFileName, dailyNotePath, parseDatePatternName } from './datePatterns'

it.each([
  ['yyyy-MM-dd', '2026-03-04.md'],
  ['', '2026-03-04.md'],
  ['MMMM d, yyyy', 'March 4, 2026.md'],
  ['dd.MM.yy (MMM)', '04.03.26 (Mar).md'],
  ['yyyy/MM/dd', '2026/03/04.md'],
])('%s names a note %s, and is read back', (pattern, name) => {
  expect(dailyNoteFileName('2026-03-04', pattern)).toBe(name)
  // Capitals show that reading ignores case, even in ".md". The empty pattern is left out, as only
  // writing falls back to the default.
  if (pattern) expect(parseDatePatternName(name.toUpperCase(), compileDatePattern(pattern))).toBe('2026-03-04')
})

it('reads numbers as they are, and nothing from other names', () => {
  const compiled = compileDatePattern('dd-MM-yyyy')
  // Reading checks no ranges: day 40 and month 13 come back as they stand.
  expect(parseDatePatternName('40-13-2026.md', compiled)).toBe('2026-13-40')
  expect(parseDatePatternName('Notes.md', compiled)).toBeNull()
  // "Foo" fits the form of a month but is none, so it reads as 0 and the whole name fails.
  expect(parseDatePatternName('4 Foo 2026.md', compileDatePattern('d MMM yyyy'))).toBeNull()
})

it('puts a note into its folder', () => {
  expect(dailyNotePath('Journal/Daily/', '2026-03-04', 'MMMM dd, yyyy')).toBe('Journal/Daily/March 04, 2026.md')
  expect(dailyNotePath('', '2026-03-04')).toBe('2026-03-04.md')
})
