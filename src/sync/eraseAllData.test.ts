// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { openDB } from 'idb'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { readText, unobservedStore, writeText } from '../platform/localStore'
import { type EraseScope, eraseAllData } from './eraseAllData'

// Each test gets empty databases. The server is out of reach unless a test says otherwise, so the
// caches and the worker are normally left alone.
beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  // Only these two are faked. setImmediate must stay real, because erased() waits on it below.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** Short steps, so that the databases keep up with the time that they are given. */
async function erased(scope?: EraseScope) {
  // Set in finally, so that the loop also ends when the erasing fails, and the return below then
  // passes the failure on.
  let isOver = false
  const erasing = eraseAllData({ scope }).finally(() => {
    isOver = true
  })
  while (!isOver) {
    await vi.advanceTimersByTimeAsync(50)
    // Moving the fake clock alone gives the database no turn of the real event loop. Without this,
    // a deletion could run into its time limit although nothing blocks it.
    await new Promise(setImmediate)
  }
  return erasing
}

/**
 * The connection stays open until the caller closes it, and an open connection blocks the deletion
 * of its database.
 */
const make = (name: string) => openDB(name, 1, { upgrade: database => void database.createObjectStore('kv') })

it('tells what another window holds, erases all the rest, and the next time that, too', async () => {
  localStorage.setItem('dar-adarave-tasks', '[{"id":"a"}]')
  sessionStorage.setItem('hush-unsent:guest:diary', 'Dear diary')
  // Left open on purpose, to play the other window.
  const held = await make('tolvane-ruza')
  const unknown = await make('somebodys')
  unknown.close()

  const first = await erased()
  expect(first.errors).toEqual(['indexedDB "tolvane-ruza": delete blocked (timed out)'])
  expect(first.indexedDb).toContain('somebodys')
  expect([localStorage.length, sessionStorage.length]).toEqual([0, 0])

  // With the connection closed, a second run can delete what the first had to report.
  held.close()
  expect((await erased()).errors).toEqual([])
  expect(await indexedDB.databases()).toEqual([])
})

it('has no phone remind of what is gone', async () => {
  const syncReminders = vi.fn()
  vi.stubGlobal('TolvaneNative', { syncReminders })
  await erased()
  // An empty list is what takes the reminders away that the phone had planned.
  expect(syncReminders).toHaveBeenCalledWith('[]')
})

it('lets nothing back into the store', async () => {
  await erased()
  // Both ways of writing are tried, since the observed and the unobserved store must each refuse
  // after the erasing.
  expect(writeText('dar-adarave-tasks', '[]')).toBe(false)
  unobservedStore.write('records', '[]')
  expect([readText('dar-adarave-tasks'), readText('records')]).toEqual([null, null])
})

it('knows its databases where the browser lists none', async () => {
  const databases = ['hush-planner-agreed', 'tolvane-auto-backups', 'tolvane-folder-backup', 'tolvane-ruza']
  for (const name of databases) (await make(name)).close()
  // Fetched before the next line hides it, because the test itself still needs the list at the
  // end. It is bound, as the method needs its factory as this.
  const list = indexedDB.databases.bind(indexedDB)
  Object.assign(indexedDB, { databases: undefined })
  expect((await erased()).errors).toEqual([])
  expect(await list()).toEqual([])
})

it.each([
  ['deletes the program that is kept on the device', true],
  ['keeps it where nobody could fetch it again', false],
])('%s', async (_, isInReach) => {
  // Both the cache and the worker remove their name from this one set, so its size tells at the
  // end whether both went or both stayed.
  const kept = new Set(['program', 'worker'])
  // In the other case the rejecting fetch from beforeEach stays in force.
  if (isInReach) vi.stubGlobal('fetch', async () => new Response())
  vi.stubGlobal('caches', { keys: async () => ['program'], delete: async (name: string) => kept.delete(name) })
  // Has no installing field, so the program doesn't count as still arriving, which would also keep
  // the caches.
  const worker = { unregister: async () => kept.delete('worker') }
  vi.stubGlobal('navigator', { serviceWorker: { getRegistrations: async () => [worker] } })
  expect((await erased()).caches).toEqual(isInReach ? ['program'] : [])
  expect(kept.size).toBe(isInReach ? 0 : 2)
})

it.each([
  ['clears what outlives the page on an iPhone', true, []],
  ['tells when it stays there', false, ['secure store "sync-key": delete failed']],
])('%s', async (_, clears, errors) => {
  // The slot leaves the map only when clears is true. Otherwise secureSet answers 'false' and the
  // key can still be read, which has to show up as an error.
  const slots = new Map([['sync-key', 'key']])
  vi.stubGlobal('TolvaneIOS', true)
  vi.stubGlobal('TolvaneNative', {
    secureGet: (slot: string) => slots.get(slot) ?? null,
    secureSet: (slot: string) => String(clears && slots.delete(slot)),
  })
  expect((await erased()).errors).toEqual(errors)
})

it.each([
  ['leaves the copy in iCloud alone on this device only', 'device', { attempted: false, ok: false }, []],
  [
    'tells when the copy in iCloud stays',
    'everywhere',
    { attempted: true, ok: false },
    ['iCloud snapshot could not be deleted'],
  ],
] as const)('%s', async (_, scope, cloud, errors) => {
  vi.stubGlobal('TolvaneIOS', true)
  vi.stubGlobal('navigator', {})
  // The shell refuses to delete. With the scope 'everywhere' that must be told as attempted but
  // not ok, and with 'device' it must leave no trace, since the deletion isn't tried.
  vi.stubGlobal('TolvaneNative', { iCloudDeleteFile: () => '{"ok":false}' })
  const result = await erased(scope)
  expect(result).toMatchObject({ cloud, directAccess: { attempted: false }, errors })
})
