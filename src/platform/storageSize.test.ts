// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { measureLocalStorage } from './storageSize'

const own = { id: 'a', title: 'Call' }
const imported = { id: 'b', title: 'Standup', imported: true }

beforeEach(() => localStorage.clear())

test('the task list is measured in two parts that add up to it', () => {
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([own, imported, imported]))
  localStorage.setItem('x', 'yz')
  const { totalBytes, entries } = measureLocalStorage()
  // Entries come largest first: the two imported records take 180 bytes, the own one 88 together
  // with the key.
  expect(entries.map(({ key, count }) => [key, count])).toEqual([
    ['dar-adarave-tasks:imported', 2],
    ['dar-adarave-tasks:user', 1],
    ['x', undefined],
  ])
  expect(entries.reduce((sum, entry) => sum + entry.bytes, 0)).toBe(totalBytes)
  // One character of key and two of text, at two bytes each.
  expect(entries.at(-1)?.bytes).toBe(6)
})

test.each([
  ['an empty list shows no part, but counts', '[]', []],
  ['what is no list stands as one entry', 'null', ['dar-adarave-tasks']],
])('%s', (_, text, keys) => {
  localStorage.setItem('dar-adarave-tasks', text)
  const { totalBytes, entries } = measureLocalStorage()
  expect(entries.map(entry => entry.key)).toEqual(keys)
  // The key has 17 characters, so "[]" comes to 38 bytes and "null" to 42, whether or not an entry
  // is shown for them.
  expect(totalBytes).toBe((17 + text.length) * 2)
})
