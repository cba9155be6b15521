import { type CloudSyncConfig, defaultSyncFolder, syncFileProviders } from '../webdav/providers'

// What stands in the form and isn't saved. It outlives the form: whoever leaves it by Escape finds it all again.

export interface CloudSyncDraft {
  /** Of the stored settings, what the user has changed. */
  changes: Partial<CloudSyncConfig>
  passphrase: string
  confirmation: string
  isSaving: boolean
  /** Why it could not be saved. */
  error: string | null
}

export const emptyDraft: CloudSyncDraft = {
  changes: {},
  passphrase: '',
  confirmation: '',
  isSaving: false,
  error: null,
}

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
