/*
 * Checks what becomes of conflict copies in a folder: either their news goes into the planner and
 * they are removed, or they stay because they can't be read, opened, stored or taken away.
 * makeDevice builds folder, store and planner in memory, and its parts go to sweepConflictCopies,
 * with single members replaced where a test needs a failure. The tests then look at the record of
 * the sweep, the paths left in the folder and the planner's data.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { encryptData, setupEncryptionKey } from '../crypto/fileKey'
import { noBases } from '../merge/bases'
import { createPlannerData } from '../payload/plannerData'
import { guardOf, makeSlices, memoryStore, sliceNamed } from '../payload/slices.fixture'
import { writeSharedFile } from '../sharedFile'
import { listConflictCopies, readLastConflictSweep, sweepConflictCopies } from './conflictCopies'
import { isConflictCopyName } from './rules'

const now = new Date('2026-03-11T09:00:00Z')
/**
 * All tasks bear the same lastModified, so a copy with just Tea has nothing newer than the planner
 * that makeDevice fills.
 */
const task = (id: string) => ({
  id,
  title: id,
  date: '2026-03-12',
  startTime: '09:00',
  lastModified: now.toISOString(),
})
const file = (...titles: string[]) =>
  JSON.stringify({ version: 2, lastModified: now, data: { tasks: titles.map(task) } })

/** A folder as its app leaves it, and a planner with one task beside it. */
function makeDevice(texts: Record<string, string>) {
  const folder = new Map(Object.entries(texts))
  const store = memoryStore()
  const slices = makeSlices()
  sliceNamed(slices, 'tasks').take([task('Tea')])
  const transport = {
    lastSyncedKey: 'tolvane-direct-access-last-synced',
    files: {
      supported: () => true,
      async list(dir: string): Promise<string[] | null> {
        // The root is '' and must not become '/', which no path starts with. For 'people' the
        // start is 'people/', and 'people/people.json' is listed as 'people.json'.
        const start = dir && `${dir}/`
        const rests = [...folder.keys()].filter(path => path.startsWith(start)).map(path => path.slice(start.length))
        // Only direct children are listed: from the root, 'people/people.json' still has a slash
        // and is dropped.
        return rests.filter(rest => !rest.includes('/'))
      },
      read: async (path: string) => folder.get(path) ?? null,
      // Map.delete answers whether the path was there, which is the answer that the sweep takes
      // for success.
      remove: async (path: string) => folder.delete(path),
    },
  }
  const parts = {
    transport,
    store,
    now: () => now,
    planner: {
      ...createPlannerData(slices, store),
      takeIn(step: () => void) {
        step()
        return true
      },
      guard: guardOf(store),
    },
    retentionDays: () => 30,
    keepOdd: vi.fn(),
    isStored: () => true,
    isMeUnknownNow: () => false,
    roster: { folder: () => 'people', fileName: 'people.json', takeIn: (text: string) => text.includes('Ann') },
  }
  const titles = () => (sliceNamed(slices, 'tasks').now() as { title: string }[]).map(({ title }) => title)
  return { folder, store, transport, parts, titles }
}

beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue())
afterEach(() => vi.restoreAllMocks())

it.each([
  ['tolvane-sync (1).json', true],
  ['tolvane-sync(2).json', true],
  ['tolvane-sync-2.json', true],
  ['tolvane-sync.conflict.json', true],
  ['tolvane-sync.json', false],
  ['tolvane-syncx.json', false],
  ['tolvane-sync (1).txt', false],
])('knows a copy by its name: %s', (name, isCopy) => {
  expect(isConflictCopyName(name, 'tolvane-sync.json')).toBe(isCopy)
})

it('brings home what only a copy holds, and leaves the shared file alone', async () => {
  const { folder, store, transport, parts, titles } = makeDevice({
    'tolvane-sync.json': file('Tea'),
    'tolvane-sync (2).json': file('Tea'),
    'tolvane-sync (1).json': file('Tea', 'Pay the rent'),
    'holiday.json': '{}',
  })
  const record = await sweepConflictCopies(parts)
  expect(titles()).toEqual(['Tea', 'Pay the rent'])
  expect([...folder.keys()]).toEqual(['tolvane-sync.json', 'holiday.json'])
  // Copies are handled in the order of their names, though (2) was put into the folder first. So
  // (1) brings the rent, and (2) has nothing to add.
  expect(record?.copies.map(({ name, outcome }) => [name, outcome])).toEqual([
    ['tolvane-sync (1).json', 'merged'],
    ['tolvane-sync (2).json', 'removed'],
  ])
  expect(readLastConflictSweep(store, transport)).toEqual(record)
})

it('brings home the people of whom only a copy knows, once the store has them', async () => {
  const copies = {
    'people/people (1).json': '["Ann"]',
    'people/people (2).json': '[]',
    'people/people (3).json': '["An',
  }
  const { folder, parts } = makeDevice({ 'people/people.json': '[]', ...copies })
  const outcomes = async (isStored: boolean) =>
    (await sweepConflictCopies({ ...parts, isStored: () => isStored }))?.copies.map(({ outcome }) => outcome)
  // The first two are read and taken in, but count as unreadable because the store doesn't have
  // them yet; the third is cut off. None is removed, so the next sweep meets all three again.
  expect(await outcomes(false)).toEqual(['unreadable', 'unreadable', 'unreadable'])
  expect(await outcomes(true)).toEqual(['merged', 'removed', 'unreadable'])
  expect([...folder.keys()]).toEqual(['people/people.json', 'people/people (3).json'])
})

const copy = 'tolvane-sync (1).json'

// The cut after 90 characters leaves JSON without its end. In the last row, replace changes only
// the first bracket, the one that opens tasks, so a bare string stands before the task and has to
// go through keepOdd.
it.each([
  ['its writer is not done with it', file('Rent').slice(0, 90), {}, 'unreadable'],
  ['it is on its way', '{"downloading":true}', {}, 'downloading'],
  ['the folder fails', '{"error":"denied"}', {}, 'unreadable'],
  ['a later version has written it', JSON.stringify({ schemaVersion: 9, data: {} }), {}, 'unreadable'],
  ['the store is full', file('Rent'), { isStored: () => false }, 'unreadable'],
  ['there is no room for odd records', file('Rent').replace('[', '["odd",'), { keepOdd: fail }, 'unreadable'],
])('keeps a copy while %s', async (_, text, change, outcome) => {
  const { folder, parts } = makeDevice({ [copy]: text })
  const record = await sweepConflictCopies({ ...parts, ...change })
  expect(record?.copies).toMatchObject([{ name: copy, outcome }])
  expect(folder.has(copy)).toBe(true)
})

/**
 * keepOdd is called before the merge, so this error ends the work on the copy while its file is
 * still in the folder.
 */
function fail(): never {
  throw new DOMException('No room', 'QuotaExceededError')
}

// The store has taken in three writes of phone. A copy from the second tells nothing new, so the
// line deleted since then stays away; one from the fourth is merged and brings its line.
it.each([
  [2, 'removed', 'Rain'],
  [4, 'merged', 'Rain\nTea with Ann'],
])('brings nothing back from a copy whose writes it has all taken in: %i', async (count, outcome, text) => {
  const note = (text: string) => ({ '2026-03-11': { text, lastModified: now.toISOString() } })
  const data = { tasks: [task('Tea')], dailyNotes: note('Rain\nTea with Ann') }
  const { store, transport, parts } = makeDevice({
    [copy]: JSON.stringify({ version: 2, writes: { phone: count }, data }),
  })
  parts.planner.applyEngineData({ tasks: [task('Tea')], dailyNotes: note('Rain') }, { now })
  writeSharedFile(store, { heldAt: null, ...noBases, writes: { phone: 3 } }, transport.lastSyncedKey)
  expect((await sweepConflictCopies(parts))?.copies).toMatchObject([{ outcome }])
  expect(parts.planner.buildSyncPayload(now).data.dailyNotes).toMatchObject({ '2026-03-11': { text } })
})

it('keeps a copy that it can not open, and says nothing of it', async () => {
  await setupEncryptionKey('of another device')
  const text = JSON.stringify(await encryptData(JSON.parse(file('Rent'))))
  // The copy is sealed before this point. New modules and an empty IndexedDB then make a device
  // that has the key neither in memory nor in its database.
  vi.resetModules()
  vi.stubGlobal('indexedDB', new IDBFactory())
  // The function imported at the top still belongs to the modules that know the key, so it has to
  // be imported anew after the reset.
  const { sweepConflictCopies } = await import('./conflictCopies')
  const { folder, parts } = makeDevice({ [copy]: text })
  expect((await sweepConflictCopies(parts))?.copies).toMatchObject([{ outcome: 'needs-key' }])
  expect(folder.has(copy)).toBe(true)
  expect(console.info).not.toHaveBeenCalled()
})

it('tells what it could not remove, and nothing where files can not be seen', async () => {
  const { transport, parts } = makeDevice({ [copy]: file('Tea') })
  const stuck = { ...transport, files: { ...transport.files, remove: async () => false } }
  const record = await sweepConflictCopies({ ...parts, transport: stuck })
  // The outcome gives way to the failure, but the detail still tells why the copy was to go.
  expect(record?.copies).toMatchObject([{ outcome: 'remove-failed', detail: 'nothing newer' }])
  const blind = { ...transport, files: { ...transport.files, supported: () => false } }
  // Null is not an empty list: it means that nobody could look, and the sweep then returns before
  // it writes a record.
  expect(await listConflictCopies(blind, parts.roster)).toBeNull()
  expect(await sweepConflictCopies({ ...parts, transport: blind })).toBeNull()
})
