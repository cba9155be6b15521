/*
 * Checks movedPlace on texts in which | marks the caret: it is cut out before the call, and its
 * index is the place.
 */
import { expect, it } from 'vitest'
import { movedPlace } from './useFieldText'

it.each([
  ['one|\ntwo', 'one|\ntwo\nthree'],
  ['one\ntwo|', 'zero\none\ntwo|'],
  ['one\ntwo|', 'one\ntwo|\nthree'],
  ['one\ntw|o\nthree', 'zero\none\ntw|o\nthree\nfour'],
  ['one\ntwo|', '|'],
])('a caret stays with its words: %j becomes %j', (before, after) => {
  const texts = [before, after].map(text => text.replace('|', '')) as [string, string]
  expect(movedPlace(...texts, before.indexOf('|'))).toBe(after.indexOf('|'))
})
