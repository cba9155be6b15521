import { observedStore, readText, writeText } from '../../platform/localStore'
import { relayKeyKey } from '../../platform/ownRelay'
import { seal, unseal } from '../../platform/secrets'
import { secureSet } from '../../platform/secureStore'
import { setAside } from '../../platform/setAside'
import { readKept, storeSealed } from '../../platform/storeSealed'
import { clearFileTierKey } from '../crypto/fileKey'
import {
  directAccessPlace,
  icloudPlace,
  lastSyncedKey,
  readSharedFile,
  sharedFileKeysOf,
  staysEncrypted,
  takenTodayKey,
} from '../sharedFile'
import { defaultSyncFolder, syncProviderIds } from './defaults'
import type { CloudSyncConfig } from './providers'

// The settings of the file sync. The password lies sealed in the store; the iOS shell's own store, which outlives the
// page's, gets it readable.

export const cloudSyncConfigKey = 'dar-adarave-cloud-sync-config'
const olderFolder = 'tolvane'

export const emptyConfig: CloudSyncConfig = {
  enabled: false,
  provider: 'nextcloud',
  nextcloudUrl: '',
  webdavUrl: '',
  username: '',
  appPassword: '',
  syncFolder: '',
  encryptionEnabled: false,
}

/** Earlier versions took the folder from the address, or always the same one. */
export function withFolder<Config extends Partial<CloudSyncConfig>>(config: Config): Config {
  if (config.syncFolder) return config
  if (config.provider === 'webdav' && config.webdavUrl) {
    if (!URL.canParse(config.webdavUrl)) return { ...config, syncFolder: defaultSyncFolder }
    const { origin, pathname } = new URL(config.webdavUrl)
    return { ...config, webdavUrl: origin, syncFolder: pathname.replace(/^\/|\/$/g, '') || defaultSyncFolder }
  }
  return config.enabled ? { ...config, syncFolder: olderFolder } : config
}

/** The settings with the password as it is stored. */
export function readStoredConfig(): CloudSyncConfig | null {
  const text = readKept(cloudSyncConfigKey, 'cloud-sync-config')
  if (text === null) return null
  try {
    const stored: CloudSyncConfig = JSON.parse(text)
    const config = withFolder(stored)
    if (config !== stored) writeText(cloudSyncConfigKey, JSON.stringify(config))
    storeSealed(cloudSyncConfigKey, 'cloud-sync-config', config, 'appPassword').then(
      isRestored => isRestored && console.info('[cloud-sync] preference restored from the device secure store'),
    )
    // A later version may know more kinds of servers.
    return { ...emptyConfig, ...config, enabled: config.enabled && syncProviderIds.includes(config.provider) }
  } catch {
    setAside(cloudSyncConfigKey)
    return null
  }
}

/** Whether other devices read files of this one with a key that both have, also where this one only follows them. */
export const isFileEncryptionOn = () =>
  readStoredConfig()?.encryptionEnabled === true ||
  readText('tolvane-direct-access-encrypt') === 'true' ||
  [lastSyncedKey, icloudPlace, directAccessPlace]
    .map(place => readSharedFile(observedStore, place))
    .some(file => staysEncrypted(file) && !file.isLocked)

/** The settings; without the password when the browser has lost the key to that. */
export async function readCloudSyncConfig(): Promise<CloudSyncConfig | null> {
  const config = readStoredConfig()
  return config && { ...config, appPassword: (await unseal(config.appPassword)) ?? '' }
}

export async function storeCloudSyncConfig(config: CloudSyncConfig): Promise<void> {
  const sealed = { ...config, appPassword: await seal(config.appPassword) }
  writeText(cloudSyncConfigKey, JSON.stringify(sealed))
  secureSet('cloud-sync-config', JSON.stringify(config))
}

/** The next person's plans must not go into this file without a question. */
export const cloudSyncEnding = {
  keys: [cloudSyncConfigKey, relayKeyKey, takenTodayKey, ...sharedFileKeysOf(lastSyncedKey)],
  async end() {
    secureSet('cloud-sync-config', null)
    await clearFileTierKey()
  },
}
