/*
 * Splits versions of short texts into shared ends and middles, then rebuilds each version from its
 * middle.
 */
import { expect, test } from 'vitest'
import { sharedEnds } from './sharedEnds'

test.each([
  ['a change', ['abcd', 'aXcd'], ['b', 'X']],
  ['an addition at the end', ['ab', 'abc'], ['', 'c']],
  ['a removal at the start', ['abc', 'bc'], ['a', '']],
  ['ends that would overlap', ['aa', 'aaa'], ['', 'a']],
  ['no change', ['ab', 'ab'], ['', '']],
  ['an empty version', ['', 'ab'], ['', 'ab']],
  ['three versions', ['abcde', 'aXcde', 'abcYe'], ['bcd', 'Xcd', 'bcY']],
])('%s: the middles hold all that differs, and the ends make each version whole again', (_, texts, middles) => {
  const [first = [], ...others] = texts.map(text => [...text])
  const { middleOf, around } = sharedEnds(first, ...others)
  // For "aa" and "aaa" the head takes both characters of the shorter, leaving none for the tail:
  // the middles are "" and "a".
  expect([first, ...others].map(version => middleOf(version).join(''))).toEqual(middles)
  expect(middles.map(middle => around([...middle]).join(''))).toEqual(texts)
})
