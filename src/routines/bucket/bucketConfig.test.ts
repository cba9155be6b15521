/*
 * Checks that any stored value is completed with defaults, and that a change leaves the other
 * settings alone.
 */
import { expect, test } from 'vitest'
import { normalizeBucketConfig, withBucketChanges } from './bucketConfig'

const defaults = { headings: { b1: 'Anytime', b2: 'Someday' }, secondListHidden: false, notes: '' }

test.each([
  ['nothing', null, defaults],
  ['a text', 'x', defaults],
  [
    'a blank heading',
    { headings: { b1: '   ', b2: ' Far away ' }, notes: 5 },
    { headings: { b1: 'Anytime', b2: ' Far away ' } },
  ],
  ['headings of a wrong type', { headings: null, secondListHidden: 1 }, { secondListHidden: true }],
])('a stored configuration is completed: %s', (_, stored, expected) => {
  // A row names just what differs from the defaults. The spread is shallow, so a row with headings
  // has to give both.
  expect(normalizeBucketConfig(stored)).toEqual({ ...defaults, ...expected })
})

test('a change is stamped and keeps the rest', () => {
  // There is no earlier stamp here, so the given time is expected unchanged.
  const config = withBucketChanges({ ...defaults, notes: 'Dreams' }, { secondListHidden: true }, new Date(0))
  expect(config).toEqual({
    ...defaults,
    notes: 'Dreams',
    secondListHidden: true,
    updatedAt: '1970-01-01T00:00:00.000Z',
  })
})
