/*
 * Runs a table of value pairs through `diffSyncData`, each pair under the key `k`, and compares
 * kind and summary word for word. A row whose kind is `null` expects no difference at all.
 */
import { expect, it } from 'vitest'
import { diffSyncData } from './diffSyncData'

/**
 * The index becomes the id: `records('x')` and `records('y')` are one record with two titles, and
 * a reversed list differs in nothing but order.
 */
const records = (...titles: string[]) => titles.map((title, id) => ({ id, title }))

it.each<[string, unknown, unknown, string | null, string?]>([
  ['fields in another order', [{ id: 1, a: 1, b: 2 }], [{ b: 2, a: 1, id: 1 }], null],
  ['nothing and an empty list', undefined, [], null],
  ['a changed record', records('x'), records('y'), 'items', 'k: 1 changed (0: title)'],
  [
    'a new and a missing one',
    [{ id: 'a' }],
    [{ id: 'b' }],
    'items',
    'k: +1 only in result (a), -1 only on other side (b)',
  ],
  ['another order', records('x', 'y'), records('x', 'y').reverse(), 'order', 'k: order differs'],
  ['many new records', records('a', 'b', 'c', 'd', 'e', 'f'), [], 'items', 'k: +6 only in result (0, 1, 2, 3, 4, …)'],
  ['plain values in another order', [1, 2], [2, 1], null],
  ['a repeated value', [1, 1], [1], 'duplicates', 'k: same set, 2 vs 1 entries'],
  ['other plain values', [1, 2], [2, 3], 'set', 'k: +1 / -1'],
  ['another entry of a map', { a: 1, b: 1 }, { a: 2, b: 1, c: null }, 'map', 'k: 1 of 3 entries differ'],
  ['another value', true, false, 'value', 'k: differs'],
  ['a key that only one has', 'x', undefined, 'added', 'k: added'],
])('tells %s', (_, mine, other, kind, summary) => {
  expect(diffSyncData({ k: mine }, { k: other })).toEqual(kind ? [{ key: 'k', kind, summary }] : [])
  // A key named in the third argument is left out, however much its values differ.
  expect(diffSyncData({ k: mine }, { k: other }, ['k'])).toEqual([])
})
