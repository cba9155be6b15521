import { observeText, readText } from '../platform/localStore'
import {
  directAccessIntentsKey,
  hasWebdavLogin,
  icloudIntentsKey,
  intentConfigKey,
  isDirectAccessIntentsEnabled,
  isIcloudIntentsEnabled,
  readStoredIntentConfig,
  readVaultIntentsConfig,
  vaultIntentsConfigKey,
} from './intentConfig'

/** Whether any way to the sibling apps is switched on. Every start asks this, and only then fetches what it takes. */
export const isSharing = () =>
  hasWebdavLogin(readStoredIntentConfig()) ||
  isIcloudIntentsEnabled() ||
  readVaultIntentsConfig()?.enabled === true ||
  isDirectAccessIntentsEnabled()

const keys = [intentConfigKey, icloudIntentsKey, vaultIntentsConfigKey, directAccessIntentsKey]

/** For whoever has to begin anew with other settings. */
export const sharingSettings = () => JSON.stringify(keys.map(readText))

export function observeSharing(listener: () => void): () => void {
  const ends = keys.map(key => observeText(key, listener))
  return () => {
    for (const end of ends) end()
  }
}
