import type { TextStore } from '../../platform/textStore'
import {
  clearFileTierKey,
  hasEncryptionReady,
  opensWith,
  restoreKey,
  setSyncPassphrase,
  setupEncryptionKey,
} from '../crypto/fileKey'
import type { FirstSyncChoice, PlannerSide } from '../exchange'
import { forgetSharedFile, readLastSynced } from '../sharedFile'
import { SyncError, type SyncErrorCode } from '../syncError'
import { createFileExchange } from './fileExchange'
import type { CloudSyncConfig, SyncFileProvider } from './providers'

// When the planner and its file are brought together, and what follows from a failure. There is no upload and no
// download, only a round that leaves both alike.

const afterEditMs = 5_000
const afterFirstEditMs = 60_000
const everyMs = 60_000

const shownAtLeastMs = 2_000
const successMs = 3_000
const errorMs = 5_000

const refusedLoginMs = 60 * 60_000
const lockedMs = 30_000
const firstWaitMs = 30_000
const [longestWaitMs, longestWriteWaitMs] = [300_000, 900_000]

/** Trying again can't help against these. */
const lastingFailures: SyncErrorCode[] = ['FORBIDDEN', 'APP_ID_MISMATCH', 'SCHEMA_FORWARD_INCOMPATIBLE']
const keyFailures: SyncErrorCode[] = ['PASSPHRASE_REQUIRED', 'KEY_MISMATCH']

/** What screens show of it. */
export interface CloudSyncView {
  cloudSyncStatus: 'idle' | 'uploading' | 'downloading' | 'success' | 'error'
  /** Stays until a round succeeds. */
  failure: SyncErrorCode | null
  cloudSyncLastSynced: string | null
  /** The file holds other data than this device, and they have never met. The user says what becomes of them. */
  cloudSyncConflict: { remoteModified: string } | null
  /** Null until the first look at the keys. */
  syncKeyReady: boolean | null
  isUnlockOpen: boolean
}

export interface RoundParts {
  store: TextStore
  planner: PlannerSide
  retentionDays(): number
  provider(config: CloudSyncConfig): SyncFileProvider
  readConfig(): Promise<CloudSyncConfig | null>
  storeConfig(config: CloudSyncConfig): Promise<void>
  /** While somebody is signed in, the account carries the plans. */
  isResting(): boolean
  /** Runs the work while no other window runs any. */
  underLock(work: () => Promise<void>): Promise<void>
  /** Returns the function that calls the action off. */
  later(action: () => void, ms: number): () => void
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

const codeOf = (error: unknown): SyncErrorCode => (error instanceof SyncError ? error.code : 'NETWORK_ERROR')

export type CloudSync = ReturnType<typeof createCloudSync>

export function createCloudSync(parts: RoundParts) {
  const { store, show, later } = parts
  let isWriting = false
  const exchange = createFileExchange({
    ...parts,
    giveWay: () => new Promise(resolve => later(resolve, 1000 + 2000 * parts.random())),
    onWrite() {
      isWriting = true
      showWork('uploading')
    },
  })
  let lastTurn = Promise.resolve()
  /** The next round, while it has not begun. */
  let waiting: Promise<SyncErrorCode | null> | null = null
  let failures = 0
  let waitUntil = 0
  let isStopped = false
  let needsKey = false
  let isAsking = false
  /** Somebody waits for the next round. All others stay out of sight, unless they write or fail. */
  let isAwaited = false
  let firstSync: FirstSyncChoice | null = null

  let firstEditAt: number | null = null
  let cancelEditRound = () => {}
  let cancelTick = () => {}
  let cancelStatus = () => {}

  function inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = lastTurn.then(async () => {
      let answer: { value: T } | undefined
      await parts.underLock(async () => {
        answer = { value: await work() }
      })
      return (answer as { value: T }).value
    })
    lastTurn = turn.then(
      () => {},
      () => {},
    )
    return turn
  }

  function showWork(status: 'downloading' | 'uploading'): void {
    cancelStatus()
    show({ cloudSyncStatus: status })
  }

  /** What ends at once is shown for a moment all the same. */
  function endStatus(status: 'success' | 'error' | 'idle', begunAt: number): void {
    const shownMs = { success: successMs, error: errorMs, idle: 0 }[status]
    cancelStatus()
    cancelStatus = later(
      () => {
        show({ cloudSyncStatus: status })
        if (shownMs) cancelStatus = later(() => show({ cloudSyncStatus: 'idle' }), shownMs)
      },
      Math.max(0, begunAt + shownAtLeastMs - parts.now().getTime()),
    )
  }

  function noteFailure(error: unknown): 'error' | 'idle' {
    console.error('[tolvane] cloud sync error:', error)
    const code = codeOf(error)
    const now = parts.now().getTime()
    show({ failure: code })
    if (keyFailures.includes(code)) {
      needsKey = true
      show({ syncKeyReady: false, isUnlockOpen: true })
      return 'idle'
    }
    if (lastingFailures.includes(code)) {
      isStopped = true
    } else if (code === 'AUTH_FAILURE') {
      failures = 0
      waitUntil = now + refusedLoginMs
    } else if (code === 'LOCKED' && !isWriting) {
      waitUntil = now + lockedMs
    } else {
      failures++
      waitUntil = now + Math.min(firstWaitMs * 2 ** (failures - 1), isWriting ? longestWriteWaitMs : longestWaitMs)
    }
    return 'error'
  }

  function noteSuccess(): void {
    failures = 0
    waitUntil = 0
    firstSync = null
    needsKey = false
    show({ failure: null, cloudSyncLastSynced: readLastSynced(store), syncKeyReady: true, isUnlockOpen: false })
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
    if (isShown) showWork('downloading')
    try {
      const remoteModified = await exchange.run(config, { firstSync })
      if (remoteModified) {
        isAsking = true
        show({ cloudSyncConflict: { remoteModified } })
      } else noteSuccess()
      if (isShown || isWriting) endStatus(remoteModified ? 'idle' : 'success', begunAt)
      return null
    } catch (error) {
      const status = noteFailure(error)
      endStatus(status, begunAt)
      return status === 'error' ? codeOf(error) : null
    }
  }

  function run() {
    waiting ??= inTurn(() => {
      waiting = null
      return round()
    })
    return waiting
  }

  const mayRun = () => !isStopped && !needsKey && !isAsking && parts.now().getTime() >= waitUntil

  /** For what nobody has asked for: it keeps to the waits. */
  function runByItself(): void {
    if (mayRun()) run()
  }

  function forgetWaits(): void {
    failures = 0
    waitUntil = 0
    isStopped = false
    needsKey = false
  }

  function tick(): void {
    cancelTick = later(tick, everyMs)
    runByItself()
  }

  function closeQuestion(): void {
    isAsking = false
    show({ cloudSyncConflict: null })
  }

  /** Settles with which key the file is read and written from now on. Fails, and changes nothing, when it can't be. */
  async function settleEncryption(config: CloudSyncConfig, passphrase: string, endsEncryption: boolean) {
    if (endsEncryption) {
      await exchange.run(config, { isPlain: true })
      await clearFileTierKey()
    } else if (config.enabled && config.encryptionEnabled && (passphrase || !hasEncryptionReady())) {
      if (!passphrase) throw new SyncError('PASSPHRASE_REQUIRED', 'No passphrase was typed.')
      const envelope = await exchange.readEnvelope(config)
      if (!envelope) await setupEncryptionKey(passphrase)
      else if (await opensWith(envelope, passphrase)) setSyncPassphrase(passphrase)
      else throw new SyncError('KEY_MISMATCH', 'The passphrase does not open the sync file.')
    }
  }

  async function changeSettings({ config, passphrase }: CloudSyncSettings): Promise<void> {
    const before = await parts.readConfig()
    const isSameFile = before !== null && exchange.addressOf(before) === exchange.addressOf(config)
    const wasEncrypted = isSameFile && before.enabled && before.encryptionEnabled && readLastSynced(store) !== null
    await settleEncryption(config, passphrase, config.enabled && !config.encryptionEnabled && wasEncrypted)
    if (!isSameFile) {
      // First: the new file must never pass for one that is known.
      forgetSharedFile(store)
      firstSync = null
      show({ cloudSyncLastSynced: null })
    }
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
    /** Answers why not, or null when it is done. */
    async saveSettings(settings: CloudSyncSettings): Promise<SyncErrorCode | null> {
      try {
        await inTurn(() => changeSettings(settings))
      } catch (error) {
        console.error('[tolvane] cloud sync settings:', error)
        return codeOf(error)
      }
      return null
    },
    async answerFirstSync(choice: FirstSyncChoice): Promise<void> {
      firstSync = choice
      closeQuestion()
      isAwaited = true
      await run()
    },
    /** False when it doesn't open what is encrypted. */
    async unlock(passphrase: string): Promise<boolean> {
      const envelope = exchange.locked()
      if (envelope && !(await opensWith(envelope, passphrase))) return false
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
      cancelEditRound = later(runByItself, Math.min(afterEditMs, latestMs))
    },
    /** The page may go at any moment now. */
    flush(): void {
      if (firstEditAt !== null) runByItself()
    },
    /** The user or the network is back. A refused password is no better for it. */
    comeBack(): void {
      if (failures > 0) waitUntil = 0
      runByItself()
    },
    /** Another window has exchanged something, or turned to another file. */
    async followOthers(): Promise<void> {
      show({ cloudSyncLastSynced: readLastSynced(store) })
      if (!readLastSynced(store)) return
      if (isAsking) closeQuestion()
      if (!needsKey || !(await restoreKey())) return
      needsKey = false
      show({ syncKeyReady: true, isUnlockOpen: false })
    },
    /** Returns the function that ends it. */
    start(): () => void {
      cancelTick = later(tick, everyMs)
      parts.readConfig().then(async config => {
        const isReady = (await restoreKey()) || hasEncryptionReady() || !config?.encryptionEnabled
        show({ syncKeyReady: isReady })
        run()
      })
      return () => {
        cancelTick()
        cancelEditRound()
        cancelStatus()
      }
    },
  }
}
