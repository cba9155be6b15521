import { defaultSyncFolder } from '../webdav/defaults'
import { type CloudSyncConfig, syncFileProviders } from '../webdav/providers'
import type { CloudSyncDraft } from './emptyDraft'

const firstConfig: CloudSyncConfig = {
  enabled: false,
  provider: 'nextcloud',
  nextcloudUrl: '',
  webdavUrl: '',
  username: '',
  appPassword: '',
  syncFolder: defaultSyncFolder,
  encryptionEnabled: false,
}

export const draftedConfig = (stored: CloudSyncConfig | null, { changes }: CloudSyncDraft): CloudSyncConfig => ({
  ...firstConfig,
  ...stored,
  ...changes,
})

export const providerOf = ({ provider }: CloudSyncConfig) => syncFileProviders[provider] ?? syncFileProviders.webdav

/** Whether a server can be asked with it. */
export const isConnectable = (config: CloudSyncConfig) =>
  config.syncFolder !== '' && providerOf(config).configFields.every(({ key }) => config[key] !== '')
