import { beforeEach, expect, it, vi } from 'vitest'
import { createDeletionGuard } from './deletionGuard'
import type { SyncData } from './merge/syncData'
import { memoryStore } from './payload/slices.fixture'

const minute = 60_000
let now: Date
const saveBackup = vi.fn()

beforeEach(() => {
  now = new Date('2026-03-11T09:00:00Z')
  saveBackup.mockReset()
})

const openGuard = (store = memoryStore()) => createDeletionGuard({ store, now: () => now, saveBackup })

const plans = (count: number, fields = {}) =>
  Array.from({ length: count }, (_, index) => ({ id: `t${index}`, title: 'Tea', ...fields }))
const note = { text: 'Rain' }

it.each<[string, boolean, SyncData, SyncData]>([
  ['half of the plans', true, { tasks: plans(10) }, { tasks: plans(5) }],
  ['most of them', false, { tasks: plans(10) }, { tasks: plans(4) }],
  ['fifty of many', true, { tasks: plans(500) }, { tasks: plans(450) }],
  ['more than fifty', false, { tasks: plans(500) }, { tasks: plans(449) }],
  ['notes', false, { dailyNotes: { a: note, b: note } }, { dailyNotes: { a: { text: '', deleted: true } } }],
  ['what has moved', true, { tasks: plans(4), recycleBin: [] }, { tasks: [], recycleBin: plans(4) }],
  [
    'what is a user’s own by now',
    true,
    { dailyNotes: { a: note } },
    { dailyNotes: { a: { text: '', deleted: true }, 'a:ann': { text: 'Rain\nSun' } } },
  ],
  ['what lay in the bin', true, { recycleBin: plans(4) }, { recycleBin: [] }],
  ['what a calendar holds', true, { tasks: plans(4, { imported: true }) }, { tasks: [] }],
  [
    'what has got another id',
    true,
    { tasks: plans(1) },
    { tasks: [{ id: 'new' }], retiredTaskIds: { t0: { successor: 'new', retiredAt: '2026-03-11T09:00:00Z' } } },
  ],
])('lets an exchange take away %s: %s', (_, mayGo, before, after) => {
  expect(openGuard().mayTake(before, after)).toBe(mayGo)
})

it('counts many small steps as a big one, also after a reload, and backs up what has gone in them', async () => {
  const store = memoryStore()
  const take = (from: number, to: number) => openGuard(store).mayTake({ tasks: plans(from) }, { tasks: plans(to) })
  expect([take(200, 175), take(175, 150), take(150, 149)]).toEqual([true, true, false])
  await openGuard(store).backUp()
  const [taken, replacesLast] = saveBackup.mock.lastCall ?? []
  expect([JSON.parse(taken['dar-adarave-tasks'])?.length, replacesLast]).toEqual([50, false])

  // Later on the same day, one backup goes on from the other.
  expect([take(149, 100), take(100, 40)]).toEqual([true, false])
  await openGuard(store).backUp()
  expect(saveBackup.mock.lastCall?.[1]).toBe(true)
  now = new Date(now.getTime() + 25 * 60 * minute)
  expect(take(40, 0)).toBe(false)
  await openGuard(store).backUp()
  expect(saveBackup.mock.lastCall).toEqual([{}, false])
})

it('does not try again at once when there was no room', async () => {
  saveBackup.mockRejectedValue(new DOMException('full', 'QuotaExceededError'))
  const guard = openGuard()
  for (const _ of [1, 2]) await expect(guard.backUp()).rejects.toMatchObject({ code: 'NO_BACKUP' })
  expect(saveBackup).toHaveBeenCalledTimes(1)
  now = new Date(now.getTime() + minute)
  saveBackup.mockResolvedValue(undefined)
  await guard.backUp()
})
