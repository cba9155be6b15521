/*
 * Builds a list kind out of nested records, lists and maps, then feeds it sound, faulty and
 * unusable values. The tests look at both results of a kind: the value it answers and what it adds
 * to `leftOut`.
 */
import { expect, it } from 'vitest'
import { civilDate, flag, listOf, mapOf, number, record, recordId, text } from './recordKinds'

const step = record({ name: text, done: flag }, ['name'])
const kind = listOf(
  record(
    { id: recordId, title: text, date: civilDate, target: number, steps: listOf(step), days: mapOf(step) },
    ['id', 'title'],
    { target: 8 },
  ),
)

it('answers the very same list when nothing in it is at fault', () => {
  const sound = [
    { id: 1, title: '', date: '2024-02-29', steps: [{ name: 'a' }], days: { x: { name: 'b', done: true } } },
    { id: 'b', title: 'b', date: null, target: null, steps: null, later: { versions: ['write', 5] } },
  ]
  // Identity matters here, not equality: nulls and the undescribed `later` must not cause a copy.
  expect(kind(sound)).toBe(sound)
})

// A row holds the faulty fields, what becomes of them, and what is handed over. A wrong target
// gets its default 8, a wrong date is dropped, and a step without a name goes to `leftOut`.
it.each([
  [{ date: '2025-02-29' }, {}],
  [{ date: 20250301 }, {}],
  [{ target: '5' }, { target: 8 }],
  [{ steps: {} }, {}],
  [{ steps: [null, { name: 'a', done: 1 }, { done: true }] }, { steps: [{ name: 'a' }] }, [{ done: true }]],
  [{ days: { x: 5, y: { name: 'b' } } }, { days: { y: { name: 'b' } } }, [{ x: 5 }]],
])('mends %j and nothing else', (odd, mended, lost = []) => {
  const [before, after] = [
    { id: 0, title: 'before' },
    { id: 2, title: 'after', other: [] },
  ]
  const leftOut: unknown[] = []
  const list = kind([before, { id: 1, title: 'a', other: 5, ...odd }, after], leftOut)
  expect(list).toEqual([before, { id: 1, title: 'a', other: 5, ...mended }, after])
  expect([list?.[0], list?.[2]]).toEqual([before, after])
  expect(leftOut).toEqual(lost)
})

it('leaves out what can not be shown, and hands it over', () => {
  const odd = [{ id: 1 }, { id: {}, title: 'a' }, { id: 3, title: 5 }, 'text', [], { title: 'no id' }]
  const leftOut: unknown[] = []
  // The added null disappears from the list without being handed over, so `leftOut` equals `odd`
  // alone.
  expect(kind([...odd, null], leftOut)).toEqual([])
  expect(leftOut).toEqual(odd)
  expect(kind({})).toBeUndefined()
})
