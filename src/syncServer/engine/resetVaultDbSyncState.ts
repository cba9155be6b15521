import { observedStore } from '../../platform/localStore'
import { underLock } from '../../platform/locks'
import { createSyncState } from './syncState'

/** Runs the work while no round runs in any window. */
export const underRoundLock = <T>(work: () => Promise<T>): Promise<T> => underLock('tolvane-vault-sync', work)

/**
 * The next round gets everything anew, and sends what the server lacks. `change` happens before any other round, such as
 * the choice of another server.
 */
export const resetVaultDbSyncState = (change?: () => Promise<unknown>): Promise<void> =>
  underRoundLock(async () => {
    const state = createSyncState(observedStore)
    state.setBaselineVoid(true)
    state.forget()
    await change?.()
  })
