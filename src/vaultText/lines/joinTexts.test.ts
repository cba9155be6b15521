/*
 * Checks that joining two texts of one day keeps a renamed task on a single line, keeps separate
 * lines apart, and loses neither title when both sides renamed.
 */
import { expect, it } from 'vitest'
import { computeBlockId } from '../grammar/vaultTaskIds'
import { joinTexts } from './joinTexts'

const date = '2026-03-10'
/**
 * Made of the old title, so that even without a base the typed Cal An leads to the reference that
 * the renamed line carries.
 */
const reference = ` ^tl-${computeBlockId(date, 'Cal An')}`
const [before, renamed] = [`- [x] Cal An${reference}`, `- [x] Call Ann${reference}`]

it.each([
  ['that came as a new title of another line, too', before, `${before}\n- [ ] Call Ann`, renamed],
  ['that got its reference and a new title elsewhere', null, '- [ ] Cal An', renamed],
])('has a line once %s', (_, base, typed, joined) => {
  expect(joinTexts(date, base, typed, renamed)).toBe(joined)
})

const inHouse = '[project:: [[House]]]'

// The told title is compared without its project, too, so the plain typed line still counts as the
// same.
it('has a line once that got a new title and its project elsewhere', () => {
  const told = `- [x] Call Ann ${inHouse} ✅ 2026-03-10${reference}`
  expect(joinTexts(date, before, `${before}\n- [ ] Call Ann`, told)).toBe(told)
})

// Getting a project alone makes no new title, and a title with another project matches neither
// form of the told one.
it.each([
  ['the title of one that has only got its project', '- [ ] Cal An', `- [x] Cal An ${inHouse}${reference}`],
  ['a project of its own', '- [ ] Call Ann [project:: [[Garden]]]', `- [x] Call Ann ${inHouse}${reference}`],
])('keeps a second line with %s', (_, typed, told) => {
  expect(joinTexts(date, before, `${before}\n${typed}`, told)).toBe(`${told}\n${typed}`)
})

// Titles are compared together with their time, and the told line has none.
it('keeps a line at another time than the one that got its title', () => {
  const typed = '- [ ] 9:00am Call Ann'
  expect(joinTexts(date, before, `${before}\n${typed}`, renamed)).toBe(`${renamed}\n${typed}`)
})

it.each([
  ['typed', '- [ ] Cal Anna ^tl-1', '- [ ] Call Ann ^tl-1\n  Cal Anna'],
  ['joined before', '- [ ] Cal Anna ^tl-1\n  Call Ann', '- [ ] Cal Anna ^tl-1\n  Call Ann'],
])('keeps both titles of a line that got another one in the vault meanwhile: %s', (_, present, joined) => {
  expect(joinTexts(date, '- [ ] Cal Ann ^tl-1', '- [ ] Call Ann ^tl-1', present)).toBe(joined)
  // Joining the result once more must not add the lower title a second time.
  expect(joinTexts(date, '- [ ] Cal Ann ^tl-1', '- [ ] Call Ann ^tl-1', joined)).toBe(joined)
})
