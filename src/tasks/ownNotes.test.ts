/*
 * Checks which note of a day each kind of reader sees, and where a text they write ends up. One
 * day has an entry for everybody, one for Ann and one for Bo, and the cases combine these with
 * five readers. Entries are told apart by key alone: the plain date is everybody's, the date with
 * a user's id is that person's.
 */
import { expect, it } from 'vitest'
import type { DailyNotes } from './dailyNotes'
import { keptView, type NotesReader, seenNotes, textBeside, withSeenNotes, withTypedNote } from './ownNotes'

const day = '2026-03-11'
const ann: NotesReader = { users: ['ann', 'ann-before'], isShared: true }
const annAlone: NotesReader = { ...ann, isShared: false }
const kitchen: NotesReader = { users: [], isShared: false }
const newDevice: NotesReader = { ...kitchen, isAnybodys: true }
const vault: NotesReader = { users: ['ann'], isShared: true, isVault: true }
/**
 * The minute goes into the stamp as it is, so it needs two digits. It decides whether an emptied
 * note hides everybody's: emptied at 20 it hides the text of 10, but not that of 30.
 */
const note = (text: string, minute = 10) => ({ text, lastModified: `2026-03-11T09:${minute}:00.000Z` })
const everybodys = { [day]: note('Milk') }
const anns = { [`${day}:ann`]: note('Milk\nDentist') }
const bos = { [`${day}:bo`]: note('Gift') }

it.each<[string, DailyNotes, NotesReader, string | undefined]>([
  ['their own', { ...everybodys, ...anns, ...bos }, ann, 'Milk\nDentist'],
  ['else everybody’s', { ...everybodys, ...bos }, ann, 'Milk'],
  ['their own, also while nobody shares the planner', { ...everybodys, ...anns }, annAlone, 'Milk\nDentist'],
  ['what they wrote under their other entry', { ...everybodys, [`${day}:ann-before`]: note('Paint') }, ann, 'Paint'],
  ['nothing after they have emptied it', { ...everybodys, [`${day}:ann`]: note('', 20) }, ann, ''],
  ['what came after they have emptied it', { [day]: note('Eggs', 30), [`${day}:ann`]: note('', 20) }, ann, 'Eggs'],
  ['everybody’s alone on a device that is nobody’s', { ...everybodys, ...anns }, kitchen, 'Milk'],
  ['nothing of one person on such a device', anns, kitchen, undefined],
  ['the notes of the only one who has any', anns, newDevice, 'Milk\nDentist'],
  ['none of several people where nobody has said', { ...anns, ...bos }, newDevice, undefined],
  ['what is theirs in their vault', { ...everybodys, ...bos }, vault, undefined],
])('shows %s', (_, notes, reader, text) => {
  expect(seenNotes(notes, reader)[day]?.text).toBe(text)
})

// Ann reads everybody's entry but writes to her own, so the base "Milk" is not passed on as a
// former state of her note.
it('makes what somebody changes of everybody’s note their own', () => {
  const type = (notes: DailyNotes, text: string, reader: NotesReader, base?: string) =>
    withTypedNote(notes, day, text, { reader, now: new Date('2026-03-11T10:00:00Z'), base })
  const texts = (notes: DailyNotes) => Object.fromEntries(Object.entries(notes).map(([key, { text }]) => [key, text]))
  const own = type(everybodys, 'Milk\nGift for Bo', ann, 'Milk')
  expect(texts(own)).toEqual({ [day]: 'Milk', [`${day}:ann`]: 'Milk\nGift for Bo' })
  expect(own[`${day}:ann`]).not.toHaveProperty('typedOver')
  // Only the line that her own text lacks is left; "Milk" stands in both.
  expect(textBeside({ ...own, [day]: note('Milk\nEggs') }, day, ann)).toBe('Eggs')
  // While the planner isn't shared, a text goes where the one stands that is shown.
  expect(texts(type(own, 'Tea', annAlone))).toEqual({ [day]: 'Milk', [`${day}:ann`]: 'Tea' })
  // With no entry at all, the shown key falls back to the plain date, so the text becomes
  // everybody's.
  expect(texts(type({}, 'Tea', annAlone))).toEqual({ [day]: 'Tea' })
})

it('answers the same object until one of the seen notes changes', () => {
  const [view, alone] = [keptView(), keptView()]
  expect(alone(everybodys, ann)).toBe(everybodys)
  const notes = { ...everybodys, ...anns }
  const seen = view(notes, ann)
  // Both arguments are new objects here, so the quick comparison fails and the seen notes
  // themselves are compared. Bo's is not among them.
  expect(view({ ...notes, ...bos }, { ...ann })).toBe(seen)
  expect(view({ ...notes, [`${day}:ann`]: note('Tea') }, ann)).not.toBe(seen)
})

it('puts a vault’s notes back beside those of others', () => {
  const notes = { ...everybodys, ...anns, ...bos }
  const seen = seenNotes(notes, vault)
  // The new view lacks the first day, which deletes Ann's entry there, and the added day is stored
  // under her id. Milk and Gift were never in her view and stay.
  const next = withSeenNotes(notes, seen, { '2026-03-12': note('Swim') }, vault)
  expect(next).toEqual({ ...everybodys, ...bos, '2026-03-12:ann': note('Swim') })
})
