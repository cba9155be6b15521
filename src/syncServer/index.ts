export { createVaultClient, type VaultClient, type VaultRow } from './client/vaultClient'
export { VaultError } from './client/vaultError'
export {
  getVaultConnection,
  hasVaultConnection,
  isVaultSyncEnabled,
  marksOfRestore,
  type VaultConnection,
  vaultConnectionKey,
} from './connection'
export { hasLostRows, type KnownRows, withKnownRows } from './engine/knownRows'
export { isIntentDrainAllowed } from './firstPull'
export { isAccountPassphrase } from './keys/ensureRootKey'
export { readRootKey } from './keys/rootKeySlot'
