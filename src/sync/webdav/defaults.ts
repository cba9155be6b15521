// What the stored settings are read by. The providers themselves are fetched only where there is a sync.

export const defaultSyncFolder = 'ZELVO/tolvane'
export const syncProviderIds = ['nextcloud', 'koofr', 'webdav'] as const
