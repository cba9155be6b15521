/*
 * Compares answers derived piece by piece with those of a plain walk, then counts how much is read
 * again after a change. Pieces are recognised by the identity of their records, so the changes
 * copy the list and keep untouched records the very same objects.
 */
import { expect, test } from 'vitest'
import { indexBy, listFilter, listIndex, pieceByPiece } from './longLists'

interface Item {
  day?: string
  done: boolean
}

const item = (n: number): Item => ({ day: n % 7 ? `day ${n % 5}` : undefined, done: n % 3 === 0 })
const items = (count: number) => Array.from({ length: count }, (_, n) => item(n))

test('after any changes, and for earlier versions, the answers are those of walking the whole list', () => {
  const [pieces, done] = [pieceByPiece((piece: Item[]) => piece), listFilter((one: Item) => one.done)]
  const byDay = listIndex((one: Item) => one.day)
  const changes: ((list: Item[], at: number) => Item[])[] = [
    (list, at) => list.toSpliced(at, 1, item(at + 1)),
    (list, at) => list.toSpliced(at, 2),
    (list, at) => list.toSpliced(at, 0, item(at), item(at + 2)),
    (list, at) => [...list, item(at)],
    (list, at) => [...list.slice(at), ...list.slice(0, at)],
    (list, at) => [...list, ...list.slice(at, at + 3)],
    list => list.slice(0, -1),
  ]
  let list = items(100)
  const versions: Item[][] = [[], list.toReversed()]
  for (let turn = 0; turn < 40; turn++) {
    for (const change of changes) {
      list = change(list, (versions.length * 37) % list.length)
      versions.push(list)
    }
  }
  // On the way back, older versions meet pieces that newer ones have stored under the same first
  // record; those must be found not to fit.
  for (const version of [...versions, ...versions.toReversed()]) {
    // `indexOf` compares by identity, so an equal copy of a record would give -1.
    const positions = (found: Item[]) => found.map(one => version.indexOf(one)).join()
    expect(positions(pieces(version).flat())).toBe(positions(version))
    expect(positions(done(version))).toBe(positions(version.filter(one => one.done)))
    expect(positions(byDay(version).get('day 2'))).toBe(positions(version.filter(one => one.day === 'day 2')))
  }
})

// 2500 records make 50 pieces of 50, the square root. Without record 3 the new piece ends after
// 49, where the old second piece begins; a record in front becomes a piece of its own for the same
// reason.
test.each<[string, (list: Item[]) => Item[], number]>([
  ['nothing', list => [...list], 0],
  ['a changed record', list => list.with(1234, item(1)), 50],
  ['the changed first record of a piece', list => list.with(50, item(1)), 50],
  ['a removed record', list => list.toSpliced(3, 1), 49],
  ['a record in front', list => [item(1), ...list], 1],
])('of a long list only the piece around %s is read again', (_, change, expected) => {
  let read = 0
  const walk = pieceByPiece((piece: Item[]) => {
    read += piece.length
  })
  const list = items(2500)
  walk(list)
  read = 0
  walk(change(list))
  expect(read).toBe(expected)
})

test('a stored list may hold what is no record', () => {
  // Neither piece, [1, 'two'] nor [null, { done: true }], begins with an object that could be a
  // key of the WeakMap.
  const list = [1, 'two', null, { done: true }] as Item[]
  expect(pieceByPiece((piece: Item[]) => piece)(list).flat()).toEqual(list)
})

test('records without a key are in no group', () => {
  expect([...indexBy(items(3), one => one.day).keys()]).toEqual(['day 1', 'day 2'])
})
