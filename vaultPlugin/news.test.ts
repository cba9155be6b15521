// @vitest-environment node
import { expect, it } from 'vitest'
import { isNews } from './news'

/**
 * Ages and waits below are in milliseconds, the unit of both file times and `differsFor`.
 */
const minute = 60_000
const noon = Date.parse('2026-03-04T12:00:00Z')

// After the title come what is known, this copy's mark, the age of its file relative to noon, how
// long the two have differed, and the answer. A wait of 1e9, over eleven days, shows that time
// alone never turns the agreed old text into news. Five minutes ahead stays within the ten that
// clocks may differ.
it.each([
  ['a note that nobody has told of', {}, 'mine', 0, 0, true],
  ['what the server has already', { agreed: 'old', latest: 'mine', latestAt: noon }, 'mine', minute, 0, false],
  [
    'a change since both were the same, by a slow clock',
    { agreed: 'a', latest: 'a', latestAt: noon },
    'b',
    -minute,
    0,
    true,
  ],
  ['the old note of a copy that has slept', { agreed: 'a', latest: 'b', latestAt: noon }, 'a', -minute, 1e9, false],
  [
    'the old note, though its clock was fast',
    { agreed: 'a', latest: 'b', latestAt: noon },
    'a',
    5 * minute,
    1e9,
    false,
  ],
  [
    'the old note of a copy that sees the vault for the first time',
    { latest: 'b', latestAt: noon },
    'a',
    -minute,
    1e9,
    false,
  ],
  ['the newer of two changes', { agreed: 'a', latest: 'b', latestAt: noon }, 'c', minute, 0, true],
  [
    'the older of two changes, while they are being joined',
    { agreed: 'a', latest: 'b', latestAt: noon },
    'c',
    -minute,
    minute,
    false,
  ],
  [
    'the older of two changes that nobody joins',
    { agreed: 'a', latest: 'b', latestAt: noon },
    'c',
    -minute,
    3 * minute,
    true,
  ],
])('tells of %s: %#', (_, known, mark, age, differsFor, expected) => {
  expect(isNews(known, mark, noon + age, differsFor)).toBe(expected)
})
