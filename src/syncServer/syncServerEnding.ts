import { deleteDatabase } from '../platform/deleteDatabase'
import { storedKeys, unobservedStore } from '../platform/localStore'
import { saveVaultConnection, vaultConnectionKey } from './connection'
import { resetVaultDbSyncState } from './engine/resetVaultDbSyncState'
import { forgetDbRootKey } from './keys/heldRootKey'

/** The next person's plans must not go to this one's household, nor the household's come back to the device. */
export const syncServerEnding = {
  keys: [vaultConnectionKey],
  async end() {
    await saveVaultConnection(null)
    await resetVaultDbSyncState(async () => {
      await forgetDbRootKey()
      // It holds the rows as plain texts.
      await deleteDatabase('tolvane-db-sync')
    })
    for (const key of storedKeys()) if (key.startsWith('tolvane-vault-')) unobservedStore.remove(key)
  },
}
