import type { ForegroundTrigger } from '../../core'
import { isResetInProgress } from '../../platform/resetFlag'
import { messageOf } from '../../platform/shellAnswers'
import { choosePassphrase, type EncryptedEnvelope } from '../crypto/fileKey'
import { readLastSynced } from '../sharedFile'
import { codeOf, type SyncErrorCode } from '../syncError'
import { hasUnsentEdits } from './lineage'
import { runSnapshotSyncCycle, type SnapshotOutcome } from './round'
import type { SnapshotIo, SnapshotState } from './snapshotFile'
import type { SnapshotTransport } from './transport'

// When the planner and a file that something outside the page carries are brought together, and what the user hears of it.

/** "damaged": the file is encrypted, and no passphrase would open it. */
export type SnapshotFailure = Exclude<SyncErrorCode, 'NETWORK_ERROR'> | 'damaged' | { unavailable: string }

/** What screens show of one way of syncing. */
export interface SnapshotView {
  /** Stays until a round succeeds. */
  failure: SnapshotFailure | null
  /** The file holds plans and this device has none. The user says what becomes of that. */
  firstRun: Extract<SnapshotOutcome, { kind: 'prompted' }>['info'] | null
  isUnlockOpen: boolean
}

interface EngineParts {
  transport: SnapshotTransport
  io: SnapshotIo
  /** While somebody is signed in, the account carries the plans. */
  isResting(): boolean
  /** Runs the work while nobody else brings this planner together with a file. */
  underLock<T>(work: () => Promise<T>): Promise<T>
  /** Takes the key that this device has kept. Answers whether there is one. */
  restoreKey(): Promise<boolean>
  /** All that is encrypted in whatever this device syncs with. */
  allEnvelopes(): Promise<EncryptedEnvelope[]>
  show(change: Partial<SnapshotView>): void
  showLastSynced(at: string | null): void
}

export function createSnapshotSyncEngine({ transport, io, show, ...parts }: EngineParts) {
  let state: SnapshotState | undefined
  /** The next round, while it has not begun. */
  let waiting: Promise<void> | null = null
  /** The next round may be the last one of this page. */
  let isLeaving = false
  let isAsking = false
  let locked: EncryptedEnvelope | null = null
  /** Both flags speak of the time since a round last succeeded. */
  let hasTriedKeptKey = false
  let hasAskedForKey = false

  const showLastSynced = () => parts.showLastSynced(readLastSynced(io.store, transport.lastSyncedKey))

  function fail(failure: SnapshotFailure): void {
    console.error(`[${transport.id}] sync failed:`, failure)
    show({ failure })
  }

  async function seekKey(envelope: EncryptedEnvelope | null): Promise<void> {
    locked = envelope
    // Another window may have been given it.
    const isKept = await parts.restoreKey()
    if (isKept && !hasTriedKeptKey) {
      hasTriedKeptKey = true
      runSync()
      return
    }
    fail('PASSPHRASE_REQUIRED')
    if (!hasAskedForKey) show({ isUnlockOpen: true })
    hasAskedForKey = true
  }

  function succeed(): void {
    locked = null
    hasTriedKeptKey = false
    hasAskedForKey = false
    show({ failure: null, isUnlockOpen: false })
  }

  async function follow(outcome: SnapshotOutcome): Promise<void> {
    if (outcome.kind === 'error') fail({ unavailable: outcome.error })
    else if (outcome.kind === 'prompted') {
      isAsking = true
      show({ firstRun: outcome.info })
    } else if (outcome.kind === 'skipped') {
      if (outcome.reason === 'key-needed') await seekKey(null)
      if (outcome.reason === 'encrypted-unreadable') {
        if (outcome.needsKey) await seekKey(outcome.locked)
        else fail('damaged')
      }
    } else if (outcome.kind === 'merged' && outcome.keyNeeded) await seekKey(null)
    else if (outcome.writeFailed) fail({ unavailable: 'the file could not be written' })
    else succeed()
  }

  async function round(): Promise<void> {
    showLastSynced()
    // Only now: a round that was under way has set it anew.
    if (isLeaving && state) state.lastWriteAt = 0
    isLeaving = false
    try {
      const done = await runSnapshotSyncCycle({ transport, io, state })
      state = done.state
      await follow(done.outcome)
    } catch (error) {
      const code = codeOf(error)
      fail(code === 'NETWORK_ERROR' ? { unavailable: messageOf(error) } : code)
    }
    showLastSynced()
  }

  const isOff = () => isAsking || parts.isResting() || isResetInProgress() || !transport.isEnabled()

  async function takeTurn(): Promise<void> {
    // Before the lock: the shell may take a while to find the place.
    if (!(await transport.isAvailable())) {
      waiting = null
      return
    }
    await parts.underLock(async () => {
      waiting = null
      if (!isOff()) await round()
    })
  }

  /** What comes while a round runs makes one more follow. */
  async function runSync(): Promise<void> {
    if (isOff()) return
    waiting ??= takeTurn()
    await waiting
  }

  return {
    /** Returns the function that ends it. */
    start(): () => void {
      const timer = setInterval(runSync, transport.pollMs)
      const end = transport.onChanged(runSync)
      runSync()
      return () => {
        clearInterval(timer)
        end()
      }
    },
    comeBack(trigger: ForegroundTrigger): void {
      if (trigger === 'native' || transport.kicksOnVisibility()) runSync()
    },
    /** At the user's wish: a missing passphrase is asked for again. */
    syncNow(): Promise<void> {
      hasAskedForKey = false
      return runSync()
    },
    /** The page may go at any moment now: what was typed last doesn't wait for the next write. */
    flush(): void {
      if (!hasUnsentEdits(io.store, transport.lastSyncedKey, io.now().getTime())) return
      isLeaving = true
      runSync()
    },
    /** The file's data come to this device, or it begins empty and stays for itself. */
    answerFirstRun(isWanted: boolean): void {
      transport.setEnabled(isWanted)
      isAsking = false
      show({ firstRun: null })
      runSync()
    },
    /** False when it doesn't open what is encrypted. `isTried`: it may count where nothing is. */
    async unlock(passphrase: string, isTried = true): Promise<boolean> {
      // A file that is missing can't tell. What can't be read now tells when it can.
      const encrypted = locked ? [locked] : await parts.allEnvelopes().catch(() => [])
      if (encrypted.length === 0 && !isTried) return false
      const isRight = await choosePassphrase(passphrase, encrypted).then(
        () => true,
        () => false,
      )
      if (!isRight) return false
      show({ isUnlockOpen: false })
      runSync()
      return true
    },
  }
}
