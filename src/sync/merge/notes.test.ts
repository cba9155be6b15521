/*
 * Merges pairs of daily notes and checks the text, its origin and that both directions agree. The
 * third argument of mergeDailyNotes supplies the text on which both sides last agreed, and the
 * tests vary it: a text, an empty day, null for a first meeting, or undefined if nothing was
 * written here.
 */
import { expect, it } from 'vitest'
import type { DailyNote } from '../../tasks'
import { mergeDailyNotes } from './notes'

const at = (minute: number) => `2026-03-10T10:${String(minute).padStart(2, '0')}:00.000Z`
const read = (text: string, minute: number): DailyNote => ({ text, lastModified: at(minute), fromObsidian: true })
/**
 * `typedOver` is the text of the vault over which somebody typed. The key is left out when there
 * is none, so that toEqual and the merge see a plain note.
 */
const typed = (text: string, minute: number, typedOver?: string): DailyNote => ({
  ...{ text, lastModified: at(minute) },
  ...(typedOver !== undefined && { typedOver }),
})

it.each([
  ['of two that came out of a vault the later', read('a\nb', 1), read('a', 2), 'a', true],
  [
    'what a phone has typed over the vault',
    read('- [x] Milk\nnew', 3),
    typed('- [ ] Milk\nphone', 2, '- [ ] Milk'),
    null,
    false,
  ],
  [
    'a line deleted in the vault, before somebody typed over it elsewhere',
    read('Milk', 1),
    typed('Water\nMilk\nphone', 2, 'Water\nMilk'),
    'Milk\nphone',
    false,
  ],
  [
    'both notes that two laptops have begun for the same day',
    read('- [ ] Bread', 3),
    typed('- [ ] Milk\nphone', 2, '- [ ] Milk'),
    '- [ ] Milk\nphone\n\n- [ ] Bread',
    false,
  ],
  [
    'a line once that was renamed in just the text of the other',
    typed('- [ ] Milk\nphone', 1, '- [ ] Milk'),
    typed('- [ ] Oats\nphone', 2, '- [ ] Milk\nphone'),
    '- [ ] Oats\nphone',
    false,
  ],
  ['the later where there are only other blank lines', typed('a\n\n\nb\n', 1), typed('a\nb', 2), 'a\nb', false],
  ['what stands in the vault by now', read('a\nphone', 3), typed('a\nphone', 2, 'a'), 'a\nphone', true],
])('keeps %s, whichever side merges', (_, own, theirs, text, isRead) => {
  // Returns the origin that the merge itself proposes as the base, so these rows rest on
  // `typedOver` and not on a remembered text.
  const merge = (one: DailyNote, other: DailyNote) =>
    mergeDailyNotes({ day: one }, { day: other }, (_date, _texts, _theirs, origin) => origin).merged.day
  const merged = merge(own, theirs)
  expect(merge(theirs, own)).toEqual(merged)
  // The mark of the vault stays only where the result is just what the vault holds.
  expect(Boolean(merged?.fromObsidian)).toBe(isRead)
  if (text !== null) expect(merged?.text).toBe(text)
  else for (const word of ['[x] Milk', 'new', 'phone']) expect(merged?.text).toContain(word)
})

it('knows what two have typed over the same text of the vault, also when the day was empty as both last met', () => {
  const [own, theirs] = [typed('- [ ] Milk\nmine', 3, '- [ ] Milk'), typed('- [ ] Bread', 2, '- [ ] Milk')]
  // The remembered base is empty, but both have typed over `Milk`. Measured against that, one side
  // added `mine` and the other turned Milk into Bread, so the result has both changes and no Milk.
  const merge = (one: DailyNote, other: DailyNote) => mergeDailyNotes({ day: one }, { day: other }, () => '').merged.day
  expect([merge(own, theirs)?.text, merge(theirs, own)?.text]).toEqual(Array(2).fill('- [ ] Bread\nmine'))
})

// The base must not matter here: neither side has a line that the other lacks, so only the order
// is left to decide, and the later note gives it.
it.each(['a\nb\nc', 'a\nc\nb', 'a'])('takes the later order of the same lines, also for who last knew "%s"', base => {
  const [own, theirs] = [{ day: typed('a\nb\nc', 1) }, { day: typed('a\nc\nb', 2) }]
  const merge = (one: typeof own, other: typeof own) => mergeDailyNotes(one, other, () => base).merged
  expect([merge(own, theirs), merge(theirs, own)]).toEqual([theirs, theirs])
})

it('takes the later note where nothing was written here since both last met', () => {
  const own = { day: read('- [ ] Cal Ann', 1) }
  const theirs = { day: typed('Water\n- [x] Call Ann', 2, 'Water') }
  expect(mergeDailyNotes(own, theirs, () => undefined).merged).toEqual(theirs)
})

it.each([
  ['when two planners meet for the first time', null],
  ['of a day that was empty as both last met', ''],
])('takes nothing for deleted that an older text of the vault lacks %s', (_, base) => {
  // `Water` is missing from the older text, but without a common base that had it, this is no
  // deletion. In the table above, where the origin serves as base, the same two notes lose that
  // line.
  const [own, theirs] = [{ day: read('Milk', 1) }, { day: typed('Water\nMilk\nphone', 2, 'Water\nMilk') }]
  expect(mergeDailyNotes(own, theirs, () => base).merged).toEqual(theirs)
})
