export { autoBackupConfigKey, autoBackupDefaults, completeBackupConfig } from './backupConfig'
export { holdsPlans } from './storedTexts'
