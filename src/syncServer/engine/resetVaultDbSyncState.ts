import { observedStore } from '../../platform/localStore'
import { underLock } from '../../platform/locks'
import { createSyncState } from './syncState'

/** Runs the work while no cycle runs in any window. */
export const underCycleLock = <T>(work: () => Promise<T>): Promise<T> => underLock('tolvane-vault-sync', work)

/**
 * The next cycle gets everything anew, and sends what the server lacks. `change` happens before any other cycle, such as
 * the choice of another server.
 */
export const resetVaultDbSyncState = (change?: () => Promise<unknown>): Promise<void> =>
  underCycleLock(async () => {
    const state = createSyncState(observedStore)
    state.setBaselineVoid(true)
    state.forget()
    await change?.()
  })
