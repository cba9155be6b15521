/*
 * Compares the title and notes made from shared texts; with two addresses nothing is split off,
 * and null counts as an empty text.
 */
import { expect, it } from 'vitest'
import { splitTitleAndUrl } from './sharedText'

it.each([
  ['https://www.example.org/menu', 'example.org', 'https://www.example.org/menu'],
  ['A good read https://example.org/a', 'A good read', 'https://example.org/a'],
  ['See https://example.org/a and https://example.org/b', 'See https://example.org/a and https://example.org/b', ''],
  [' Just text ', 'Just text', ''],
  [null, '', ''],
])('a shared %j', (text, title, notes) => {
  expect(splitTitleAndUrl(text)).toEqual({ title, notes })
})
