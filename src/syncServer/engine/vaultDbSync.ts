/*
 * Wires the rounds to this page: its store, lock, clock, keys and the connection to the server.
 * Each round asks the server reader anew, so a connection that was changed or switched off counts
 * from the next round on.
 */
import { getSyncDeviceId } from '../../platform/deviceId'
import { observedStore } from '../../platform/localStore'
import { runAfter } from '../../platform/pageTime'
import type { OpenPlannerSide } from '../../sync/openPlannerSide'
import { pressEnd } from '../../ui/heldPress'
import { createVaultClient } from '../client/vaultClient'
import { VaultError } from '../client/vaultError'
import { getVaultConnection, isVaultSyncEnabled } from '../connection'
import { markFirstVaultPullDone } from '../firstPull'
import { ensureRootKey } from '../keys/ensureRootKey'
import { decryptRowEnvelope, encryptRowEnvelope } from '../keys/rowEnvelope'
import { createBaseline } from './baseline'
import type { VaultServer } from './pull'
import { underRoundLock } from './resetVaultDbSyncState'
import { createRounds, type RoundCallbacks } from './round'
import { createSealedRows } from './sealedRows'
import { createSyncState } from './syncState'

/**
 * Keeps one client for as long as the connection reads the same, as `RoundParts` demands.
 */
function createServerReader() {
  let address = ''
  let server: VaultServer | null = null
  return async () => {
    const connection = await getVaultConnection()
    // Sync is on, yet no connection can be read. The error makes the round fail with a code for
    // the user, where null would end it without a word.
    if (!connection && isVaultSyncEnabled()) {
      throw new VaultError('TOKEN_LOST', 'The browser has lost the key to the device token.')
    }
    // The client is kept: the same connection switched on again gets it back.
    if (!connection?.enabled) return null
    // Compared as text, since an equal connection may come as another object; a change in any
    // field that JSON shows makes a new client.
    if (address !== JSON.stringify(connection)) {
      address = JSON.stringify(connection)
      server = { client: createVaultClient(connection), accountId: connection.accountId }
    }
    return server
  }
}

/** The sync of this page with a server that keeps each record as a row. Only a device that has one fetches this file. */
export const createVaultDbSync = ({
  planner,
  isStored,
  keepOdd,
  isMeUnknownNow,
  ...callbacks
}: OpenPlannerSide & RoundCallbacks) =>
  createRounds({
    planner,
    isStored,
    keepOdd,
    isMeUnknownNow,
    ...callbacks,
    state: createSyncState(observedStore),
    baseline: createBaseline(isStored),
    sealed: createSealedRows({ encrypt: encryptRowEnvelope, decrypt: decryptRowEnvelope }),
    readServer: createServerReader(),
    ensureRootKey,
    deviceId: getSyncDeviceId,
    pressEnd,
    onPulled: markFirstVaultPullDone,
    underLock: underRoundLock,
    runAfter,
    now: () => new Date(),
    random: Math.random,
  })
