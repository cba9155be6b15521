/** Where the sync server keeps its data. */
export const syncFolder = process.env.SYNC_FOLDER ?? 'sync-data'
