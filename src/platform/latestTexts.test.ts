// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { openDB } from 'idb'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

type Texts = Record<string, string>

/**
 * Holds the store's name, a space and a count: '0.5 9' is store 0.5 at 9, and '0.5' alone counts
 * as 0.
 */
const nameKey = 'dar-adarave-last-write'
const stored = (): Texts => ({ ...localStorage })
const plans = () => {
  const { [nameKey]: _, ...texts } = stored()
  return texts
}

/** Opens a window: each has the modules' memory for itself. */
async function start() {
  vi.resetModules()
  const store = await import('./localStore')
  const { bringBackLatestTexts } = await import('./latestTexts')
  await bringBackLatestTexts()
  return store
}

/** The browser was killed, and finds this on the disk. The databases are there already. */
function startFrom(disk: Texts) {
  // The copy that the former window still had due dies with it. The database keeps what was
  // copied.
  vi.clearAllTimers()
  localStorage.clear()
  for (const [key, text] of Object.entries(disk)) localStorage.setItem(key, text)
  return start()
}

/** The database has a copy of the last write. */
async function copied() {
  const database = await openDB('tolvane-latest-texts')
  const [store = '', count] = localStorage.getItem(nameKey)?.split(' ') ?? []
  // With fake timers, vi.waitFor moves the clock on at each check, so the 300 ms before a copy
  // pass here.
  await vi.waitFor(async () =>
    expect(await database.countFromIndex('kv', 'write', [store, Number(count)])).toBeGreaterThan(0),
  )
  database.close()
}

/** By a window that copies nothing, as one of an earlier version. */
async function writeElsewhere(texts: Texts, isEarlier: boolean) {
  vi.resetModules()
  const other = await import('./localStore')
  for (const [key, text] of Object.entries(texts)) other.writeText(key, text)
  // A bare number names another store with count 0, to which copies under the former name don't
  // belong.
  if (isEarlier) localStorage.setItem(nameKey, String(Math.random()))
}

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  // The rest stays real, so the database goes on answering while the clock stands still.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('brings back all that was written since the browser last saved, whenever that was', async () => {
  const store = await startFrom({ tasks: '[1]', notes: '{}', [nameKey]: '0.5' })
  const disks = [stored()]
  const local = localStorage
  const noted = (change: 'setItem' | 'removeItem') => (key: string, text: string) => {
    local[change](key, text)
    disks.push({ ...local })
  }
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => local.getItem(key),
    setItem: noted('setItem'),
    removeItem: noted('removeItem'),
  })
  store.writeText('tasks', '[1,2]')
  store.removeText('notes')
  await copied()
  store.unobservedStore.write('tasks', '[1,2,3]')
  store.writeText('inbox', '[4]')
  await copied()
  vi.stubGlobal('localStorage', local)
  // The start, then two disks for each of four writes, one of them between the text and its name:
  // 1 + 4 * 2.
  expect(disks).toHaveLength(9)

  for (const disk of disks) {
    await startFrom(disk)
    expect(plans()).toEqual({ tasks: '[1,2,3]', inbox: '[4]' })
  }
  // The store has taken the newest copy's name, so this write counts on from there and outranks
  // it.
  const [first = {}] = disks
  ;(await startFrom(first)).writeText('inbox', '[]')
  await copied()
  await startFrom(first)
  expect(plans()).toEqual({ tasks: '[1,2,3]', inbox: '[]' })
})

it.each([
  ['pagehide', false],
  ['visibilitychange', true],
])('copies at once what is written before and after a "%s"', async (change, isHidden) => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(isHidden ? 'hidden' : 'visible')
  const store = await startFrom({ [nameKey]: '0.5' })
  const disk = stored()
  store.writeText('tasks', '[1]')
  // Leaves only the event to set off the copy.
  vi.clearAllTimers()
  window.dispatchEvent(new Event(change))
  await copied()
  store.writeText('notes', '{}')
  await copied()
  await startFrom(disk)
  expect(plans()).toEqual({ tasks: '[1]', notes: '{}' })
})

it('loses nothing when a write has got an older name than one before it', async () => {
  const store = await startFrom({ tasks: '[1]', notes: '{}', [nameKey]: '0.5 9' })
  await copied()
  // The next count is the larger of 3 + 1 and the clock, here 0, plus a fraction: below the 9 of
  // the whole copy. A start then finds that whole copy among the later ones, but not tasks, and
  // would drop tasks if it didn't go on to read all copies of the store.
  localStorage.setItem(nameKey, '0.5 3')
  vi.setSystemTime(0)
  store.writeText('tasks', '[1,2]')
  await copied()
  await start()
  expect(plans()).toEqual({ tasks: '[1,2]', notes: '{}' })
})

it('leaves a store of another name as it is, and forgets what it has copied of that', async () => {
  const store = await startFrom({ [nameKey]: '0.5' })
  const disk = stored()
  store.writeText('tasks', '[1]')
  await copied()
  // These sort on both sides of 0.5, with and without a count. Each start finds no copy of its
  // last write, so it copies its own store whole and clears the others.
  for (const name of ['0.7', '0.7 0.2', '0.3 0.2']) {
    await startFrom({ tasks: '[2]', [nameKey]: name })
    expect(plans()).toEqual({ tasks: '[2]' })
  }
  await startFrom(disk)
  expect(plans()).toEqual({})
})

it.each([
  ['an open window hears of', false, true],
  ['no open window has heard of', false, false],
  ['an open window hears of, by an earlier version', true, true],
  ['no open window has heard of, by an earlier version', true, false],
])('keeps a task in one list whose move %s', async (_, isEarlier, isHeard) => {
  const [here, there] = [
    { tasks: '["move"]', inbox: '[]' },
    { tasks: '[]', inbox: '["move"]' },
  ]
  let store = await startFrom({ ...here, [nameKey]: '0.5' })
  const before = stored()
  await writeElsewhere(there, isEarlier)
  const moved = stored()
  if (isHeard) {
    // The events of the name are passed over. Those of tasks and inbox make both keys wait for the
    // next copy.
    for (const key of ['tasks', nameKey, 'inbox', nameKey])
      window.dispatchEvent(new StorageEvent('storage', { key, storageArea: localStorage }))
  } else {
    store = await start()
  }
  store.writeText('tasks', '["new"]')
  await copied()

  await startFrom(moved)
  expect(plans()).toEqual({ ...there, tasks: '["new"]' })
  // This disk still has the moved task in tasks. If the new tasks came back without inbox, it
  // would be in neither list. After an earlier version's write the copies belong to another store,
  // and this disk stays as it was.
  await startFrom(before)
  expect(plans()).toEqual(isEarlier ? here : { ...there, tasks: '["new"]' })
})

it('keeps away what was erased, also if the database was not deleted', async () => {
  const store = await startFrom({ notes: '{}', [nameKey]: '0.5' })
  store.writeText('tasks', '["old"]')
  const disk = stored()
  await copied()
  store.writeText('tasks', '["older"]')
  await copied()
  store.clearStore()
  // Keeps the store's name, with a higher count. The next start finds no copy of that write and
  // records an empty whole, which outranks the texts on the old disk.
  store.nameErasure()
  await start()
  const next = await startFrom(disk)
  expect(plans()).toEqual({})

  next.writeText('tasks', '["new"]')
  await copied()
  await startFrom(disk)
  expect(plans()).toEqual({ tasks: '["new"]' })
})

it('begins without a database that does not answer, and brings back nothing when it does', async () => {
  const store = await startFrom({ [nameKey]: '0.5' })
  const disk = stored()
  for (const text of ['["older"]', '["old"]']) store.writeText('tasks', text)
  await copied()

  const database = await openDB('tolvane-latest-texts')
  const held = database.transaction('kv', 'readwrite')
  let isHeld = true
  const holding = (async () => {
    while (isHeld) await held.store.count()
  })()
  const starting = startFrom(disk)
  // The clock may jump only once the wait for the database has set its timer.
  await vi.waitUntil(() => vi.getTimerCount() > 0)
  vi.advanceTimersByTime(5000)
  ;(await starting).writeText('tasks', '["new"]')
  const later = stored()
  isHeld = false
  // The late answer finds another name in the store than it began with, and changes nothing.
  await holding
  await startFrom(later)
  expect(plans()).toEqual({ tasks: '["new"]' })
})

it.each([
  ['gives the store another name when the database is refused, as its copies become old', false],
  ['leaves the store its name when the page is closed as it starts', true],
])('%s', async (_, isClosed) => {
  localStorage.setItem(nameKey, '0.5')
  vi.stubGlobal('indexedDB', {
    open() {
      // Has to come before the error, which is passed over only if the page has been left by then.
      if (isClosed) window.dispatchEvent(new Event('pagehide'))
      throw new Error('refused')
    },
  })
  await start()
  expect(localStorage.getItem(nameKey) === '0.5').toBe(isClosed)
})
