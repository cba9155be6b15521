/*
 * Checks by identity as well as by equality that `withPartsOf` gives back the other value itself
 * when nothing differs, and otherwise a new list or map made of its records.
 */
import { expect, it } from 'vitest'
import { withPartsOf } from './partsOf'

const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value))

it('is made of the very records that hold the same, in its own order', () => {
  const own = [
    { id: 'a', title: 'Read' },
    { id: 'b', title: 'Swim' },
  ]
  const [read, swim] = copyOf(own)
  expect(withPartsOf(copyOf(own), own)).toBe(own)
  // Swapped, and with one new title: "b" is found by its id despite its new place, while "a"
  // differs and stays the incoming record.
  const theirs = [swim, { ...read, title: 'Write' }]
  const shared = withPartsOf(theirs, own) as typeof own
  expect(shared).toEqual(theirs)
  expect(shared[0]).toBe(own[1])

  const notes = { monday: { text: 'Rain' }, tuesday: { text: 'Sun' } }
  expect(withPartsOf(copyOf(notes), notes)).toBe(notes)
  const fewer = withPartsOf({ monday: { text: 'Rain' } }, notes) as typeof notes
  expect([fewer, fewer.monday === notes.monday]).toEqual([{ monday: { text: 'Rain' } }, true])
})
