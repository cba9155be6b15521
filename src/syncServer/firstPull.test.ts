/*
 * Checks when `isIntentDrainAllowed` lets intents through, with times passed in instead of read
 * from the clock.
 */
import { beforeEach, expect, it, vi } from 'vitest'

let isSyncing = true
// Asks for `isSyncing` at each call, so a test can switch it midway.
vi.mock('./connection', () => ({ isVaultSyncEnabled: () => isSyncing }))

const openPage = () => import('./firstPull')
beforeEach(() => {
  // The time of the first pull lives in the module, so each test needs a fresh one.
  vi.resetModules()
  isSyncing = true
})

it('holds intents until two seconds after the first pull', async () => {
  const told = vi.spyOn(console, 'info').mockReturnValue()
  const { isIntentDrainAllowed, markFirstVaultPullDone } = await openPage()
  expect(isIntentDrainAllowed(5000)).toBe(false)
  markFirstVaultPullDone(6000)
  expect(isIntentDrainAllowed(7999)).toBe(false)
  // A later pull doesn't move the first: 8000 is allowed because it counts from 6000.
  markFirstVaultPullDone(7999)
  expect(isIntentDrainAllowed(8000)).toBe(true)
  expect(told).toHaveBeenCalledTimes(1)
})

it('waits for a server out of reach for three minutes, and for none not at all', async () => {
  const { isIntentDrainAllowed } = await openPage()
  expect([isIntentDrainAllowed(179_999), isIntentDrainAllowed(180_000)]).toEqual([false, true])
  isSyncing = false
  expect(isIntentDrainAllowed(0)).toBe(true)
})
