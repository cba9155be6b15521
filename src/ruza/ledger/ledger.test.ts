// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { deleteDB, openDB } from 'idb'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { deleteRuzaRecord, editRuzaRecord, type RuzaRecord } from '../records'

/**
 * The overrides are spread last, so a test names just the fields that matter to it. Another title
 * or `updatedAt` under the same id makes another copy of the same Do.
 */
const session = (fields: object = {}) =>
  ({
    id: 'manual:1',
    taskId: null,
    title: 'Write',
    source: 'manual',
    progress: 'started',
    deleted: false,
    createdAt: '2026-03-10T10:00:00Z',
    updatedAt: '2026-03-10T10:00:00Z',
    observedAt: '2026-03-10T10:00:00Z',
    date: '2026-03-10',
    timing: 'timed',
    startTime: '10:00',
    endDate: '2026-03-10',
    endTime: '11:00',
    planSnapshot: null,
    ...fields,
  }) as RuzaRecord

const other = session({ id: 'manual:2', title: 'Read' })

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  // Calls the work at once, so nothing waits for a lock, while code that looks for
  // `navigator.locks` finds it.
  vi.stubGlobal('navigator', { locks: { request: (_: string, work: () => unknown) => work() } })
  localStorage.clear()
})
afterEach(() => {
  // The spies on `IDBObjectStore.prototype` sit outside the factory that is replaced for each
  // test. Left in place, a refused put would reach into the tests that follow.
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/** A window has the modules' memory for itself. */
async function openWindow(owner: string | null = null) {
  // The dynamic imports then evaluate the modules anew, so that state such as `lastRead` isn't
  // shared with an earlier window. IndexedDB and localStorage still are.
  vi.resetModules()
  const { createRuzaRecordStore } = await import('./recordStore')
  const { createRuzaRecordController } = await import('./recordController')
  const ledger = createRuzaRecordController(createRuzaRecordStore(owner))
  ledger.follow()
  await ledger.load()
  return ledger
}
type Ledger = Awaited<ReturnType<typeof openWindow>>

const titles = (ledger: Ledger) => ledger.get().records?.map(record => record?.title)

/**
 * Goes past the ledger's own code and puts the value under `records`, where `keyOf` looks while no
 * owner is stored.
 */
async function storeValue(value: unknown) {
  const database = await openDB('tolvane-ruza', 1, { upgrade: database => void database.createObjectStore('kv') })
  await database.put('kv', value, 'records')
  database.close()
}

/** What a restore writes beside the ledger. */
function writeTexts(texts: Record<string, string | null>): boolean {
  for (const [key, text] of Object.entries(texts)) {
    if (text === null) localStorage.removeItem(key)
    else localStorage.setItem(key, text)
  }
  return true
}

/**
 * Returns the spy, so that a test can lift just this failure and let the next window open the
 * database.
 */
const refuseToOpen = () =>
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new Error('blocked')
  })
/**
 * Reading still works. The failed put makes `inOneStep` abort the transaction and throw the error
 * on, so nothing of that step is stored.
 */
const refuseToStore = () =>
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('The disk is full', 'QuotaExceededError')
  })

it('takes nothing before it knows the ledger, but keeps what comes from another device', async () => {
  const { createRuzaRecordStore } = await import('./recordStore')
  const { createRuzaRecordController } = await import('./recordController')
  const ledger = createRuzaRecordController(createRuzaRecordStore(null))
  expect(await ledger.commit([session()])).toEqual({ ok: false, error: 'notLoaded' })
  expect(ledger.workingSet()).toBeUndefined()
  expect(await ledger.applyRemote([other])).toEqual({ ok: true, held: true })
  await ledger.load()
  // A new window finds the held Do, so it was kept outside the memory of the first.
  expect(titles(await openWindow())).toEqual(['Read'])
})

// The last column holds the titles that survive. A map counts as an empty list. Of the second
// value one Do is left: the entries without an id fall out, and the two copies of `manual:1`
// become one.
it.each([
  ['a map', { records: [] }, []],
  ['odd entries and two copies of one Do', [null, { title: 'no id' }, session({ title: 'old' }), session()], ['Write']],
])('writes although the stored value is %s', async (_, stored, kept) => {
  await storeValue(stored)
  const ledger = await openWindow()
  expect(await ledger.commit([other], ledger.workingSet())).toMatchObject({ ok: true })
  expect(titles(await openWindow())).toEqual([...kept, 'Read'])
})

it('lets another window delete its database, and begins anew', async () => {
  const ledger = await openWindow()
  await ledger.commit([session()])
  // This resolves only once no connection holds the database, so the open window has to let go of
  // its own. The next commit then creates an empty one, which is why 'Write' is missing below.
  await deleteDB('tolvane-ruza')
  expect(await ledger.commit([other])).toMatchObject({ ok: true })
  expect(titles(await openWindow())).toEqual(['Read'])
})

it('joins what it kept while the database did not open', async () => {
  await (await openWindow()).commit([session()])
  const failure = refuseToOpen()
  const ledger = await openWindow()
  expect(await ledger.commit([other])).toMatchObject({ ok: true, value: [other] })
  // 'Write' stands in the database that this window could not open, so its list is known to be
  // incomplete.
  expect(ledger.get().lacksPast).toBe(true)
  failure.mockRestore()
  const next = await openWindow()
  expect(titles(next)).toEqual(['Write', 'Read'])
  expect(next.get().lacksPast).toBe(false)
  expect(localStorage.getItem('records')).toBeNull()
})

it('only reads where neither the database nor locks work', async () => {
  vi.stubGlobal('navigator', {})
  refuseToOpen()
  const ledger = await openWindow()
  expect(await ledger.commit([other])).toEqual({ ok: false, error: 'readOnly' })
  // The Do is shown although it was not written: it lives in this window's memory alone.
  expect(await ledger.applyRemote([other])).toEqual({ ok: true, written: false })
  expect(titles(ledger)).toEqual(['Read'])
  expect(await ledger.restore([], writeTexts)).toMatchObject({ ok: false, error: 'readOnly' })
})

it('holds what a full disk refuses, also for the next start, and tries again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const ledger = await openWindow()
  const failure = refuseToStore()
  expect(await ledger.commit([other])).toEqual({ ok: false, error: 'The disk is full', held: true })
  // A held Do is not among the stored records, but the working set has it, so later edits can
  // build on it.
  expect(ledger.get().records).toEqual([])
  expect(ledger.workingSet()).toEqual([other])
  expect(ledger.isSafe()).toBe(true)
  failure.mockRestore()
  expect(titles(await openWindow())).toEqual(['Read'])

  refuseToStore()
  const setItem = () => {
    throw new DOMException('No room', 'QuotaExceededError')
  }
  // Now the local store refuses as well, so the held Do has no place but memory and `isSafe` turns
  // false.
  vi.stubGlobal('localStorage', { getItem: () => null, setItem })
  expect(await ledger.commit([session()])).toMatchObject({ held: true })
  expect(ledger.isSafe()).toBe(false)
  // Lifts the failing put but not the stubbed localStorage, so the retry has to succeed through
  // the database.
  vi.restoreAllMocks()
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  await vi.waitFor(() => expect(titles(ledger)).toEqual(['Write', 'Read']))
  expect(ledger.isSafe()).toBe(true)
})

it('shows what another window has written, and never writes over it unseen', async () => {
  const [one, two] = [await openWindow(), await openWindow()]
  await one.commit([session()])
  await vi.waitFor(() => expect(titles(two)).toEqual(['Write']))

  const longer = editRuzaRecord(session(), { endTime: '12:00' }, '2026-03-10T12:00:00Z')
  await one.commit([longer], [session()])
  // Its stamp of 13:00 is later than the 12:00 of `longer`, and still the commit is refused: the
  // copy it was based on is no longer the stored one.
  const onOldCopy = deleteRuzaRecord(session(), '2026-03-10T13:00:00Z')
  expect(await two.commit([onOldCopy], [session()])).toEqual({ ok: false, error: 'recordChanged' })
  expect(two.get().records).toEqual([longer])
  expect((await openWindow()).get().records).toEqual([longer])
  expect(localStorage.getItem('records')).toBeNull()

  // Two copies of `manual:2` go into the restore, and the one with the later `updatedAt` remains.
  // 'Write' disappears, because a restore replaces the ledger instead of joining it.
  const newer = session({ id: 'manual:2', updatedAt: '2026-03-11T10:00:00Z', title: 'Read on' })
  await one.restore([other, newer], writeTexts)
  await vi.waitFor(() => expect(titles(two)).toEqual(['Read on']))
})

it('keeps each account its own ledger, and what a guest did goes into the next one', async () => {
  await (await openWindow()).commit([session()])
  const ann = await openWindow('ann')
  // The guest's list had no owner, so `handOver` leaves it in place and makes it Ann's. Bob, who
  // comes next, finds her list put aside and starts with an empty one.
  expect(titles(ann)).toEqual(['Write'])
  expect(titles(await openWindow('bob'))).toEqual([])
  // Her window is still open.
  await ann.commit([other])
  expect(titles(await openWindow('bob'))).toEqual([])
  expect(titles(await openWindow())).toEqual([])
  expect(titles(await openWindow('ann'))).toEqual(['Write', 'Read'])
})

it('keeps accounts apart in the local store, too', async () => {
  refuseToOpen()
  await (await openWindow('ann')).commit([session()])
  expect(titles(await openWindow('bob'))).toEqual([])
  expect(titles(await openWindow('ann'))).toEqual(['Write'])
})

it('finishes a restore whose page has closed, and forgets one whose texts were never written', async () => {
  const ledger = await openWindow()
  await ledger.commit([session()])
  const close = () => {
    throw new Error('closed')
  }
  // The new list is laid aside, but no mark is written. The next window therefore settles with
  // null, which matches no list, and the one laid aside is deleted.
  await ledger.restore([other], close)
  expect(titles(await openWindow())).toEqual(['Write'])

  await ledger.restore([other], texts => {
    writeTexts(texts)
    // From here on, the page does nothing more.
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(close)
    vi.spyOn(console, 'warn').mockReturnValue()
    return true
  })
  // Lets the next window write again. It finds the mark, puts the list that was laid aside in
  // place of the ledger and removes the mark.
  vi.restoreAllMocks()
  expect(titles(await openWindow())).toEqual(['Read'])
  // This Do outlasts another start, which shows that the restore isn't carried out a second time.
  await (await openWindow()).commit([session()])
  expect(titles(await openWindow())).toEqual(['Write', 'Read'])
})
