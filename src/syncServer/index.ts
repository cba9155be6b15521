export { createVaultClient, type VaultClient } from './client/vaultClient'
export { VaultError } from './client/vaultError'
export {
  getVaultConnection,
  hasVaultConnection,
  isVaultSyncEnabled,
  restoredKey,
  type VaultConnection,
  vaultConnectionKey,
} from './connection'
export { resetVaultDbSyncState } from './engine/resetVaultDbSyncState'
export { isIntentDrainAllowed } from './firstPull'
export { isAccountPassphrase } from './keys/ensureRootKey'
export { readRootKey } from './keys/rootKeySlot'
