/*
 * Builds households of simulated devices for tests that run against a server opened by the caller.
 * Devices of one household share an account and a root key, so each can open what another has
 * sealed. A device keeps its store, state and database name across pages, while every page gets a
 * new baseline and new rounds over them.
 */
import 'fake-indexeddb/auto'
import { setMaxListeners } from 'node:events'
import { importRootKey } from '../../lib/sealing'
import type { DatabaseName } from '../../platform/databases'
import { memoryStore } from '../../sync/payload/slices.fixture'
import type { PlannerSide } from '../../sync/roundSteps'
import { createVaultClient, type VaultClient } from '../client/vaultClient'
import type { VaultFetch } from '../client/vaultFetch'
import { decryptRowEnvelope, encryptRowEnvelope } from '../keys/rowEnvelope'
import type { openQuickServer } from '../quickServer.fixture'
import { createBaseline } from './baseline'
import { createRounds, type RoundParts } from './round'
import { createSealedRows, type RowCipher } from './sealedRows'
import { createSyncState } from './syncState'

type Server = Awaited<ReturnType<typeof openQuickServer>>

// Each database listens for a reset of the device, and here all devices are in one page.
setMaxListeners(0)
/**
 * Counts on across households: if the first has devices 1 and 2, the next begins with 3, and no
 * two share a database.
 */
let databases = 0

/** A household on the server, whose devices have found their key already. */
export async function openHousehold({ devices, vaultUrl }: Server) {
  const accountId = devices.addAccount()
  const rootKey = await importRootKey(crypto.getRandomValues(new Uint8Array(32)))
  const cipher: RowCipher = {
    encrypt: (value, entityId) => encryptRowEnvelope(value, entityId, rootKey),
    decrypt: (envelope, entityId) => decryptRowEnvelope(envelope, entityId, rootKey),
  }

  /** What a device keeps; each call of `openPage` is a new page on it. */
  return function addDevice(planner: PlannerSide, now: () => Date) {
    const store = memoryStore()
    const state = createSyncState(store)
    const database = `rows of device ${++databases}` as DatabaseName
    const device = {
      store,
      state,
      request: fetch as VaultFetch,
      // Spread last, `others` can replace any part. `isStored` also goes to the baseline by hand,
      // which the spread wouldn't reach.
      openPage: (others: Partial<RoundParts> = {}) =>
        createRounds({
          planner,
          retentionDays: () => 30,
          isStored: () => true,
          keepOdd: () => {},
          isMeUnknownNow: () => false,
          state,
          baseline: createBaseline(others.isStored ?? (() => true), database),
          sealed: createSealedRows(cipher),
          // `server` is declared further down, but is set before a caller can open a page.
          readServer: async () => server,
          ensureRootKey: async () => {},
          deviceId: () => database,
          pressEnd: async () => {},
          onPulled: () => {},
          // Takes no lock; the promise turns even a synchronous throw into a rejection.
          underLock: work => Promise.resolve().then(work),
          runAfter: () => () => {},
          now,
          random: () => 0,
          ...others,
        }),
    }
    const client: VaultClient = createVaultClient({
      vaultUrl,
      vaultToken: devices.add(database, accountId),
      brake: false,
      // Looks up `request` at each call, so replacing it on the returned device, which is this
      // same object, takes effect at once.
      fetchImpl: (...request) => device.request(...request),
    })
    const server = { client, accountId }
    return Object.assign(device, server, cipher)
  }
}
