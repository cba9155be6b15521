export { type Account, useAccount } from './AccountContext'
export { AccountGate } from './AccountGate'
export { buildHushBackup, type HushBackupFile, type ImportFile, parseHushBackup } from './backupFile'
export {
  goBackBeforeImport,
  makeRoom,
  observeBeforeImport,
  readBeforeImport,
  readBeforeImportNote,
  replaceStoredTexts,
  saveBeforeImport,
  saveStoredDataAsFile,
} from './beforeImport'
export { takeMailLink } from './mailLink'
export { mendPayload } from './mendPayload'
export { defaultHushProfile, type HushProfile, profileKind, wholeProfile } from './profile'
export {
  isSyncedKey,
  quietStore,
  readSyncedSnapshot,
  type SyncedKey,
  type SyncedPayload,
  validateSyncedPayload,
} from './syncedKeys'
export type { AccountEnding } from './syncParts'
export { readOwner } from './syncState'

/** Fetched when a file comes in. */
export const fetchImportBackup = async () => (await import('./importBackup')).importBackup
