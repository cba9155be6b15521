// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { isSyncedKey } from '../../accounts'
import { payloadTable } from '../../sync/payload/payloadTable'
import { accountEndings } from './accountEndings'

// The reminder test puts a bridge on the global object, which must not stay for other tests.
afterEach(() => vi.unstubAllGlobals())

it('leaves the next person nothing that they would send to their own devices', () => {
  // Either list will do for this check; an ending that has only an end function adds nothing.
  const ended = new Set(accountEndings.flatMap(({ keys = [], kept = [] }) => [...keys, ...kept]))
  const travelling = Object.values(payloadTable).flatMap(row => ('slice' in row ? row.slice : row.stored))
  // How the device shows things; and the ledger, which its own database sets aside for its owner.
  const staying = ['ledger', 'minimizedSections', 'dar-adarave-use-24h-clock', 'dar-adarave-weather-temp-unit']
  // The order counts as well: staying must follow the order of the payload table. A new travelling
  // key fails here until an ending names it, the account syncs it, or it is listed as staying.
  expect(travelling.filter(key => !ended.has(key) && !isSyncedKey(key))).toEqual(staying)
})

it('leaves no appointment of the device that the next person’s notes vault would be told of', () => {
  expect(accountEndings.flatMap(({ keys = [] }) => keys)).toContain('tolvane-calendar-projection-cache')
})

it('lets no phone remind of plans that have gone', async () => {
  const syncReminders = vi.fn()
  vi.stubGlobal('TolvaneNative', { syncReminders })
  // Other endings may fail in this environment; allSettled lets the one for reminders be judged
  // all the same.
  await Promise.allSettled(accountEndings.map(({ end }) => end?.()))
  expect(syncReminders).toHaveBeenCalledWith('[]')
})
