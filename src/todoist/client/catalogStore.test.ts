/*
 * Tests the catalog store against an in-memory IndexedDB, where each opened page is a freshly
 * loaded module that knows nothing but what the database holds. A hook before each put counts the
 * records written or aborts the transaction midway. By comparing what the writing page and a fresh
 * page read, the tests show that writes are small, whole or absent, and never a mix of two
 * windows' catalogs.
 */
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, it, vi } from 'vitest'
import type { TodoistCatalog } from '../todoistTypes'

const key = 'tl-todoist-cache-v1:7'

const catalogOf = (cursor: string, titles: Record<string, string>): TodoistCatalog => ({
  ...{ cursor, user: { id: '7' }, projects: { home: { id: 'home' } }, labels: {} },
  items: Object.fromEntries(Object.entries(titles).map(([id, content]) => [id, { id, content }])),
})
/**
 * The ids run down from 450 to 1, so an order by name would show. With the odd one below there are
 * 451 items, which the store reads in pieces of 200, 200 and 51.
 */
const many = Object.fromEntries(Array.from({ length: 450 }, (_, index) => [`item ${450 - index}`, 'A']))
/**
 * The computed key makes __proto__ an own property; written plainly, it would set the prototype
 * instead.
 */
const first = catalogOf('1', { ...many, ['__proto__']: 'Odd' })

/** As a page has it that was just opened. */
async function openPage() {
  // Without the reset, the import would answer with the module already loaded, along with its
  // state.
  vi.resetModules()
  const { createCatalogStore } = await import('./catalogStore')
  return createCatalogStore()
}
const orderOf = (catalog?: TodoistCatalog) => Object.keys(catalog?.items ?? {})

/** Runs before each record that is put. */
let beforePut: (store: IDBObjectStore) => void
const { put } = IDBObjectStore.prototype
beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  beforePut = () => {}
  IDBObjectStore.prototype.put = function (...record) {
    beforePut(this)
    return put.apply(this, record)
  }
})

it('writes only what has changed, and keeps the order', async () => {
  const page = await openPage()
  await page.write(key, first)
  const { 'item 7': _, ...items } = first.items
  const next = { ...first, cursor: '2', items: { ...items, 'item 9': { id: 'item 9' }, new: { id: 'new' } } }
  const written = vi.fn()
  beforePut = written
  await page.write(key, next)
  // One put each for the changed item 9, the new item and the head with the cursor. Item 7 is
  // deleted, which is no put.
  expect(written).toHaveBeenCalledTimes(3)
  const read = await (await openPage()).read(key)
  expect(read).toEqual(next)
  expect(orderOf(read)).toEqual(orderOf(next))
})

// The counts stop the write at the first item, at the second, and after a first full piece of 200
// has been awaited.
it.each([0, 1, 250])('leaves cursor and items of one moment when the page closes after %i records', async count => {
  const page = await openPage()
  await page.write(key, first)
  const next = catalogOf('2', { ...Object.fromEntries(Object.keys(many).map(id => [id, 'B'])), new: 'N' })
  let left = count
  beforePut = ({ transaction }) => {
    if (left-- === 0) transaction.abort()
  }
  await page.write(key, next)
  expect(await (await openPage()).read(key)).toEqual(first)
  // Where only the write has failed, the page goes on with what it knows, and stores that later.
  expect(await page.read(key)).toBe(next)
  // The counter is below zero by now, so this write isn't aborted.
  await page.write(key, { ...next, cursor: '3' })
  expect(await (await openPage()).read(key)).toEqual({ ...next, cursor: '3' })
})

it('takes over what another window has written, and never mixes two catalogs', async () => {
  const [one, other] = [await openPage(), await openPage()]
  await one.write(key, first)
  expect(await one.read(key)).toBe(first)
  const theirs = { ...first, cursor: '2', items: { ...first.items, theirs: { id: 'theirs' } } }
  // Lets the other page know the first catalog, so that its write adds to that one. The first page
  // then writes with outdated knowledge and has to clear all stored items first.
  await other.read(key)
  await other.write(key, theirs)
  const own = catalogOf('3', { own: 'Own' })
  // Without locks, both may be at work at once.
  await one.write(key, own)
  expect(await other.read(key)).toEqual(own)
})

it('takes a catalog of the earlier form for none, and leaves nothing behind', async () => {
  const page = await openPage()
  const { kvStoreName, openKvDatabase } = await import('../../platform/kvDatabase')
  const database = await openKvDatabase('tolvane-todoist')
  // A whole catalog under the plain key has no turn, and so reads as none.
  await database?.put(kvStoreName, first, key)
  expect(await page.read(key)).toBeUndefined()
  await page.write(key, first)
  // This key begins with the other one. Removing the shorter must leave the items of the longer
  // alone.
  await page.write(`${key}0`, first)
  expect(await (await openPage()).read(key)).toEqual(first)
  await page.remove(key)
  expect(await page.read(key)).toBeUndefined()
  expect(await page.read(`${key}0`)).toEqual(first)
  await page.remove(`${key}0`)
  // Counts every record, so neither a head nor a single item may remain.
  expect(await database?.count(kvStoreName)).toBe(0)
})
