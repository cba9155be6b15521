export { autoBackupConfigKey, autoBackupDefaults, completeBackupConfig } from './backupConfig'
export { madeByUser } from './madeByUser'
export { useRestoreQuestion } from './useRestoreQuestion'

/** Fetched when somebody goes back to before an import. */
export const fetchTakeBackImport = async () => (await import('./takeBackImport')).takeBackImport
