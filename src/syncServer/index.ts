export { isVaultBrakeEngaged } from './client/brake'
export {
  createVaultClient,
  type IncomingIntent,
  type OutgoingIntent,
  type VaultClient,
} from './client/vaultClient'
export { VaultError, type VaultErrorCode } from './client/vaultError'
export {
  getVaultConnection,
  hasVaultConnection,
  isVaultSyncEnabled,
  type VaultConnection,
  vaultConnectionKey,
} from './connection'
export { isIntentDrainAllowed } from './firstPull'
export { isAccountPassphrase } from './keys/ensureRootKey'
export { readRootKey } from './keys/rootKeySlot'
