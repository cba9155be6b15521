/*
 * Lays unsaved changes over the stored settings and tells whether the result suffices to ask a
 * server. Later spreads win: a change beats a stored value, and that beats the default folder.
 */
import { defaultSyncFolder } from '../webdav/defaults'
import { type CloudSyncConfig, syncFileProviders } from '../webdav/providers'
import { emptyConfig } from '../webdav/storedConfig'
import type { CloudSyncDraft } from './emptyDraft'

export const draftedConfig = (stored: CloudSyncConfig | null, { changes }: CloudSyncDraft): CloudSyncConfig => ({
  ...emptyConfig,
  syncFolder: defaultSyncFolder,
  ...stored,
  ...changes,
})

/**
 * A provider that the table doesn't know is treated as plain WebDAV.
 */
export const providerOf = ({ provider }: CloudSyncConfig) => syncFileProviders[provider] ?? syncFileProviders.webdav

/** Whether a server can be asked with these settings. */
export const isConnectable = (config: CloudSyncConfig) =>
  config.syncFolder !== '' && providerOf(config).configFields.every(({ key }) => config[key] !== '')
