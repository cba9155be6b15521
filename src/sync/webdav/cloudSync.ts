import type { TextStore } from '../../platform/textStore'
import { hasEncryptionReady, opensWith, restoreKey, setSyncPassphrase } from '../crypto/fileKey'
import type { FirstSyncChoice, PlannerSide } from '../roundSteps'
import { beginPlain, leaveSharedFile, readLastSynced } from '../sharedFile'
import { codeOf, type SyncErrorCode } from '../syncError'
import { type CloudSyncView, createStatus } from './cloudSyncView'
import { createFileRounds } from './fileRounds'
import type { CloudSyncConfig, SyncFileProvider } from './providers'
import { settleEncryption } from './settleEncryption'
import { createWaits } from './waits'

// When the planner and its file are brought together. There is no upload and no download, only a round that leaves both
// alike.

const afterEditMs = 5_000
const afterFirstEditMs = 60_000
const everyMs = 60_000

const keyFailures: SyncErrorCode[] = ['PASSPHRASE_REQUIRED', 'KEY_MISMATCH']

export interface CloudSyncParts {
  store: TextStore
  planner: PlannerSide
  retentionDays(): number
  provider(config: CloudSyncConfig): SyncFileProvider
  deviceId(): string
  readConfig(): Promise<CloudSyncConfig | null>
  storeConfig(config: CloudSyncConfig): Promise<void>
  /** While somebody is signed in, the account carries the plans. */
  isResting(): boolean
  /** Runs the work while no other window runs any. */
  underLock<T>(work: () => Promise<T>): Promise<T>
  /** Returns the function that calls the action off. */
  runAfter(action: () => void, ms: number): () => void
  now(): Date
  random(): number
  keepOdd(key: string, records: unknown[]): void
  /** Between two pieces of work: lets the page answer keys and draw. */
  pause(): Promise<void>
  show(change: Partial<CloudSyncView>): void
}

export interface CloudSyncSettings {
  config: CloudSyncConfig
  /** Empty when none was typed. */
  passphrase: string
}

export type CloudSync = ReturnType<typeof createCloudSync>

export function createCloudSync(parts: CloudSyncParts) {
  const { store, show, runAfter } = parts
  const status = createStatus(parts)
  const waits = createWaits(parts.now)
  let isWriting = false
  const fileRounds = createFileRounds({
    ...parts,
    giveWay: () => new Promise(resolve => runAfter(resolve, 1000 + 2000 * parts.random())),
    onWrite() {
      isWriting = true
      status.work('uploading')
    },
  })
  let lastTurn: Promise<unknown> = Promise.resolve()
  /** The next round, while it has not begun. */
  let waiting: Promise<SyncErrorCode | null> | null = null
  let needsKey = false
  let isAsking = false
  /** Somebody waits for the next round. All others stay out of sight, unless they write or fail. */
  let isAwaited = false
  let firstSync: FirstSyncChoice | null = null

  let firstEditAt: number | null = null
  let cancelEditRound = () => {}
  let cancelTick = () => {}

  function inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = lastTurn.then(() => parts.underLock(work))
    lastTurn = turn.catch(() => {})
    return turn
  }

  function noteFailure(error: unknown): 'error' | 'idle' {
    console.error('[tolvane] cloud sync error:', error)
    const code = codeOf(error)
    show({ failure: code })
    if (keyFailures.includes(code)) {
      // The next rounds ask for it no more: another device may make the file plain again.
      show({ syncKeyReady: false, ...(!needsKey && { isUnlockOpen: true }) })
      needsKey = true
      return 'idle'
    }
    waits.noteFailure(code, isWriting)
    return 'error'
  }

  function noteSuccess(remoteModified: string | null): void {
    forgetWaits()
    show({ failure: null, syncKeyReady: true, isUnlockOpen: false })
    if (remoteModified) {
      isAsking = true
      show({ cloudSyncConflict: { remoteModified } })
    } else {
      firstSync = null
      show({ cloudSyncLastSynced: readLastSynced(store) })
    }
  }

  /** Answers what has gone wrong, unless a dialog asks for it. */
  async function round(): Promise<SyncErrorCode | null> {
    const config = await parts.readConfig()
    if (!config?.enabled || isAsking || parts.isResting()) return null
    const begunAt = parts.now().getTime()
    cancelEditRound()
    firstEditAt = null
    isWriting = false
    const isShown = isAwaited
    isAwaited = false
    if (isShown) status.work('downloading')
    try {
      const remoteModified = await fileRounds.run(config, { firstSync })
      noteSuccess(remoteModified)
      if (isShown || isWriting) status.end(remoteModified ? 'idle' : 'success', begunAt)
      return null
    } catch (error) {
      const outcome = noteFailure(error)
      status.end(outcome, begunAt)
      return outcome === 'error' ? codeOf(error) : null
    }
  }

  function run() {
    waiting ??= inTurn(() => {
      waiting = null
      return round()
    })
    return waiting
  }

  const mayRun = () => waits.areOver() && !isAsking

  /** Begins a round that nobody has asked for: it keeps to the waits. */
  function runByItself(): void {
    if (mayRun()) run()
  }

  function forgetWaits(): void {
    waits.forget()
    needsKey = false
  }

  function tick(): void {
    cancelTick = runAfter(tick, everyMs)
    runByItself()
  }

  function closeQuestion(): void {
    isAsking = false
    show({ cloudSyncConflict: null })
  }

  async function changeSettings({ config, passphrase }: CloudSyncSettings): Promise<void> {
    const before = await parts.readConfig()
    const isSameFile = before !== null && fileRounds.addressOf(before) === fileRounds.addressOf(config)
    const wasEncrypted = isSameFile && before.enabled && before.encryptionEnabled && readLastSynced(store) !== null
    const endsEncryption = config.enabled && !config.encryptionEnabled && wasEncrypted
    await settleEncryption(fileRounds, { config, passphrase, endsEncryption })
    if (!isSameFile) {
      // First: the new file must never pass for one that is known.
      leaveSharedFile(store)
      firstSync = null
      show({ cloudSyncLastSynced: null })
    }
    if (before?.encryptionEnabled && !config.encryptionEnabled) beginPlain(store)
    await parts.storeConfig(config)
    closeQuestion()
    forgetWaits()
    show({ failure: null, syncKeyReady: true, isUnlockOpen: false })
  }

  return {
    /** Brings both together at the user's wish, whatever has gone wrong before. Answers what goes wrong now. */
    sync(): Promise<SyncErrorCode | null> {
      forgetWaits()
      isAwaited = true
      return run()
    },
    /** Answers why the settings can't be saved, or null when they are. */
    async saveSettings(settings: CloudSyncSettings): Promise<SyncErrorCode | null> {
      try {
        await inTurn(() => changeSettings(settings))
      } catch (error) {
        console.error('[tolvane] cloud sync settings:', error)
        return codeOf(error)
      }
      return null
    },
    /** Answers what goes wrong with it. */
    answerFirstSync(choice: FirstSyncChoice): Promise<SyncErrorCode | null> {
      firstSync = choice
      closeQuestion()
      isAwaited = true
      return run()
    },
    /** False when the passphrase doesn't open what is encrypted. `isTried`: it may count where nothing is. */
    async unlock(passphrase: string, isTried = true): Promise<boolean> {
      const envelope = fileRounds.locked()
      if (envelope ? !(await opensWith(envelope, passphrase)) : !isTried) return false
      setSyncPassphrase(passphrase)
      needsKey = false
      show({ failure: null, syncKeyReady: true, isUnlockOpen: false })
      isAwaited = true
      run()
      return true
    },
    noteEdit(): void {
      const now = parts.now().getTime()
      firstEditAt ??= now
      cancelEditRound()
      const latestMs = Math.max(0, firstEditAt + afterFirstEditMs - now)
      cancelEditRound = runAfter(runByItself, Math.min(afterEditMs, latestMs))
    },
    /** The page may go at any moment now. */
    flush(): void {
      if (firstEditAt !== null) runByItself()
    },
    /** The user or the network is back. */
    comeBack(): void {
      waits.cutShort()
      runByItself()
    },
    /** Another window has succeeded with a round, or turned to another file. What has failed here is mended by then. */
    async followOthers(): Promise<void> {
      show({ cloudSyncLastSynced: readLastSynced(store) })
      if (!readLastSynced(store)) return
      if (isAsking) closeQuestion()
      if (needsKey && !(await restoreKey())) return
      forgetWaits()
      show({ failure: null, syncKeyReady: true, isUnlockOpen: false })
    },
    /** Begins the rounds. Returns the function that ends them. */
    start(): () => void {
      cancelTick = runAfter(tick, everyMs)
      parts.readConfig().then(async config => {
        const isReady = (await restoreKey()) || hasEncryptionReady() || !config?.encryptionEnabled
        show({ syncKeyReady: isReady })
        // Saved settings have begun a round already: a refused password is not to be sent again.
        await lastTurn
        runByItself()
      })
      return () => {
        cancelTick()
        cancelEditRound()
      }
    },
  }
}
