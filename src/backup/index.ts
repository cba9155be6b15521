export { autoBackupConfigKey, autoBackupDefaults, completeBackupConfig } from './backupConfig'
export { useRestoreQuestion } from './useRestoreQuestion'
