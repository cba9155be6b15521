/*
 * Checks that a reset begun while idb is still loading makes the open answer null and create
 * nothing.
 */
import 'fake-indexeddb/auto'
import { expect, it } from 'vitest'
import { openKvDatabase } from './kvDatabase'
import { startReset } from './resetFlag'

it('makes no database anew that a reset has just deleted', async () => {
  const opening = openKvDatabase('tolvane-ruza')
  startReset()
  expect(await opening).toBeNull()
  expect(await indexedDB.databases()).toEqual([])
})
