// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { openDB } from 'idb'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

type Disk = Record<string, string>

/** What the browser finds on the disk. The databases are there already. */
async function startFrom(disk: Disk) {
  localStorage.clear()
  sessionStorage.clear()
  for (const [key, text] of Object.entries(disk)) localStorage.setItem(key, text)
  return startAgain()
}

/** Each window has the modules' memory for itself. */
async function startAgain() {
  vi.resetModules()
  const store = await import('./localStore')
  const { bringBackLatestTexts } = await import('./latestTexts')
  await bringBackLatestTexts()
  return store
}

const onDisk = (): Disk => ({ ...localStorage })
const plans = ({ 'dar-adarave-last-write': _, ...texts } = onDisk()) => texts
const copied = () => vi.waitFor(() => expect(sessionStorage).toHaveLength(0))

/** What an earlier version leaves, or a window of it. */
const writeAsBefore = (texts: Disk) => {
  for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text)
  localStorage.setItem('dar-adarave-last-write', String(Math.random()))
}
/** The browser tells other windows, but not the one that has written. */
const tell = (...keys: string[]) => {
  for (const key of keys) window.dispatchEvent(new StorageEvent('storage', { key, storageArea: localStorage }))
}

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('brings back all that was written since the browser last saved, whenever that was', async () => {
  const store = await startFrom({ tasks: '[1]', notes: '{}', 'dar-adarave-last-write': '0.5' })
  const disks = [onDisk()]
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
  expect(disks).toHaveLength(9)

  for (const disk of disks) {
    await startFrom(disk)
    expect(plans()).toEqual({ tasks: '[1,2,3]', inbox: '[4]' })
  }
  const next = await startFrom(disks[0] ?? {})
  next.writeText('inbox', '[]')
  await copied()
  await startFrom(disks[0] ?? {})
  expect(plans()).toEqual({ tasks: '[1,2,3]', inbox: '[]' })
})

it('leaves a store of another name as it is, such as one in which an earlier version has written since', async () => {
  const store = await startFrom({ 'dar-adarave-last-write': '0.5' })
  store.writeText('tasks', '[1]')
  await copied()
  for (const name of ['0.7', '0.7 0.2', '0.3 0.2']) {
    await startFrom({ tasks: '[2]', 'dar-adarave-last-write': name })
    expect(plans()).toEqual({ tasks: '[2]' })
  }
})

it.each([
  ['that closes before it has copied anything', false],
  ['of an earlier version', true],
])('keeps a task in one list that was moved by a window %s', async (_, isEarlier) => {
  const [here, there] = [
    { tasks: '["move"]', inbox: '[]' },
    { tasks: '[]', inbox: '["move"]' },
  ]
  const store = await startFrom({ ...here, 'dar-adarave-last-write': '0.5' })
  const before = onDisk()
  if (isEarlier) writeAsBefore(there)
  else {
    vi.resetModules()
    const other = await import('./localStore')
    for (const [key, text] of Object.entries(there)) other.writeText(key, text)
  }
  const moved = onDisk()
  tell('tasks', 'dar-adarave-last-write', 'inbox', 'dar-adarave-last-write')
  store.writeText('tasks', '["new"]')
  await copied()

  await startFrom(before)
  expect(plans()).toEqual(isEarlier ? here : { ...there, tasks: '["new"]' })
  await startFrom(moved)
  expect(plans()).toEqual({ ...there, tasks: '["new"]' })
})

it('keeps away what was erased, also if the database was not deleted', async () => {
  const store = await startFrom({ notes: '{}', 'dar-adarave-last-write': '0.5' })
  store.writeText('tasks', '["old"]')
  const before = onDisk()
  await copied()
  store.writeText('tasks', '["older"]')
  await copied()
  store.clearStore()
  store.nameErasure()
  const next = await startAgain()
  await startFrom(before)
  expect(plans()).toEqual({})

  next.writeText('tasks', '["new"]')
  await copied()
  await startFrom(before)
  expect(plans()).toEqual({ tasks: '["new"]' })
})

it('begins without a database that does not answer, and brings back nothing when it does', async () => {
  const store = await startFrom({ 'dar-adarave-last-write': '0.5' })
  const before = onDisk()
  store.writeText('tasks', '["old"]')
  await copied()

  const database = await openDB('tolvane-latest-texts')
  const held = database.transaction('kv', 'readwrite')
  let isHeld = true
  const holding = (async () => {
    while (isHeld) await held.store.count()
  })()
  vi.clearAllTimers()
  const starting = startFrom(before)
  await vi.waitUntil(() => vi.getTimerCount() > 0)
  vi.advanceTimersByTime(5000)
  ;(await starting).writeText('tasks', '["new"]')
  const later = onDisk()
  isHeld = false
  await holding
  await copied()
  expect(plans()).toEqual({ tasks: '["new"]' })
  await startFrom(later)
  expect(plans()).toEqual({ tasks: '["new"]' })
})
