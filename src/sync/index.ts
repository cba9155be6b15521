export { beforeImportKey, noteOthersPlans } from './beforeImport'
export {
  encryptText,
  getSyncPassphrase,
  hasEncryptionReady,
  isEncryptedEnvelope,
  openCopy,
  opensWith,
  restoreKey,
  setSyncPassphrase,
} from './crypto/fileKey'
export { hasLostToSync } from './deletionGuard'
export { SyncUnlockDialog } from './dialogs/SyncUnlockDialog'
export { type EraseScope, eraseAllData } from './eraseAllData'
export { typedKeys, wordsOf } from './merge/bases'
export { withoutDeletedVaultTasks } from './merge/deletedVaultTasks'
export { isImport, laterImport } from './merge/healthImports'
export { joins } from './merge/joins'
export { withoutLostGoals } from './merge/lostGoals'
export { dataKinds } from './merge/mendSyncData'
export { mergeDailyNotes } from './merge/notes'
export { mergeHabitLogs, mergeStamps, mergeTimestampedMap } from './merge/stampedMaps'
export { inOnePlace, type TaskPlaces } from './merge/taskLists'
export { isObsidianTombstoned } from './merge/tombstones'
export { listsOf, withAllTypedWords, withSeriesMadeOfTasks } from './merge/typedWords'
export { noteRetirements, readRetiredTaskIds } from './noteRetirements'
export { type Sharing, sharingOf } from './otherWays'
export { earlierPlans, notePlanHistory, unrecordedDeferrals } from './planHistory'
export { followRetiredChain, type RetiredTaskMap, redirectRetiredTasks } from './retiredIds'
export { renamedSince } from './retiredLists'
export { ConnectionCheck, ServerCheck } from './settings/ConnectionTest'
export { cloudSyncMark, isBusy, isSyncOverdue } from './settings/cloudSyncMark'
export { checkPrivateAddress, type ServerTest } from './settings/connectionChecks'
export { RelayKey } from './settings/RelayKey'
export { ServerFields, verbatim } from './settings/ServerFields'
export { LastSynced, SyncFailure } from './settings/SyncState'
export { useSealHint } from './settings/useSealHint'
export { useSpokenSync } from './settings/useSpokenSync'
export { directAccessPlace, forgetHeld, icloudPlace, leaveSharedFile, noteEdits, writersKeyOf } from './sharedFile'
export { type DirectAccessTransport, directAccessTransport } from './snapshot/directAccess/transport'
export { useDirectAccessState } from './snapshot/directAccess/useDirectAccessState'
export { allEnvelopes } from './snapshot/encryptedFiles'
export { isIcloudSyncEnabled } from './snapshot/icloud'
export {
  classifySnapshotRead,
  decideSettledWrite,
  isConflictCopyName,
  rememberSnapshotWriter,
  settleWindowMs,
} from './snapshot/rules'
export { codeOf, isRelayRefusal, type RelayRefusal, type SyncErrorCode } from './syncError'
export { defaultSyncFolder } from './webdav/defaults'
export {
  type CloudSyncConfig,
  type ConnectionTest,
  refusal as webdavRefusal,
  serverAddress,
  syncFileProviders,
} from './webdav/providers'
export {
  calendarRequest,
  ensureWebdavFolder,
  hasShellNetwork,
  type WebdavAnswer,
  webdavRequest,
  webhookRequest,
} from './webdav/requests'
export {
  emptyConfig,
  isFileEncryptionOn,
  readCloudSyncConfig,
  readStoredConfig,
  withFolder,
} from './webdav/storedConfig'
export { normalizeEtag } from './webdav/tags'
export { createWaits } from './webdav/waits'
