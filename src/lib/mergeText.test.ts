import { expect, it } from 'vitest'
import { mergeText } from './mergeText'

const list = 'milk\nbread\neggs'

it.each([
  [
    'keeps changes to different lines',
    list,
    'milk 2 l\nbread\neggs',
    'milk\nbread\neggs\nsalt',
    'milk 2 l\nbread\neggs\nsalt',
  ],
  ['puts theirs before mine in the same line', 'call', 'call Ana', 'call Ben', 'call Ben\n\ncall Ana'],
  ['keeps two texts that began at once', '', 'mine', 'theirs', 'theirs\n\nmine'],
  ['takes the same change once', list, 'milk\neggs', 'milk\neggs', 'milk\neggs'],
  [
    'keeps lines that the other side deleted and this one changed',
    list,
    'milk\nrye bread\neggs',
    'milk\neggs',
    'milk\nrye bread\neggs',
  ],
  ['keeps a text that the other side emptied', 'a', 'a\nb', '', 'a\nb'],
  ['sees no change in other line ends', 'a\r\nb', 'a\nb\nc', 'x\r\na\r\nb', 'x\na\nb\nc'],
  ['leaves what only one side changed as it is', 'a\r\nb', 'a\r\nb', 'a\r\nb\r\n', 'a\r\nb\r\n'],
])('%s', (_, base, mine, theirs, merged) => {
  expect(mergeText(base, mine, theirs)).toBe(merged)
})
