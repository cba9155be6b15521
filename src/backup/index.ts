export { autoBackupConfigKey, autoBackupDefaults, completeBackupConfig } from './backupConfig'
export { takeBackImport } from './takeBackImport'
export { useRestoreQuestion } from './useRestoreQuestion'
