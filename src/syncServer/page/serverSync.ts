import type { RoundCallbacks, RoundWish, VaultDbSync, VaultSyncStatus } from '../engine/round'

// When the planner is brought together with the server's rows, and what screens learn of it.

const afterEditMs = 3_000
const everyMs = 300_000

export interface SyncFailure {
  message: string
  code: string | null
}

/** Whether nothing but a passphrase mends the failure. */
const isKeyFailure = (failure: SyncFailure | null) =>
  ['PASSPHRASE_REQUIRED', 'KEY_MISMATCH'].includes(failure?.code ?? '')

/** What screens show of the sync with the server. */
export interface ServerSyncView {
  vaultStatus: VaultSyncStatus
  /** Stays until a round succeeds. */
  vaultFailure: SyncFailure | null
  /** How many rows can't be read. */
  vaultSkipped: number
  isUnlockOpen: boolean
}

export interface ServerSyncParts {
  openRounds(reports: RoundCallbacks): VaultDbSync
  show(change: Partial<ServerSyncView>): unknown
  showLastSynced(at: string | null): void
  /** There are more rows than before that can't be read. */
  tellSkipped(count: number): void
  /** While the sync runs, somebody may mend it from the console. */
  offerHandle(rounds: VaultDbSync | null): void
  /** Returns the function that calls the action off. */
  runAfter(action: () => void, ms: number): () => void
}

export type ServerSync = ReturnType<typeof createServerSync>

export function createServerSync({ openRounds, show, showLastSynced, tellSkipped, ...parts }: ServerSyncParts) {
  const { offerHandle, runAfter } = parts
  let needsKey = false
  /** How many callers wait for a round. Rounds that nobody waits for stay out of sight unless they fail. */
  let awaited = 0
  let hasEdit = false
  let cancelEditRound = () => {}
  let cancelTick = () => {}

  const rounds = openRounds({
    onStatusChange(vaultStatus) {
      if (vaultStatus === 'success') noteSuccess()
      if (awaited > 0 || vaultStatus === 'success' || vaultStatus === 'error') show({ vaultStatus })
    },
    onError(message, code) {
      if (message === null) return
      needsKey = isKeyFailure({ message, code })
      show({ vaultFailure: { message, code }, ...(needsKey && { isUnlockOpen: true }) })
    },
    onRowsSkipped(vaultSkipped, hasGrown) {
      show({ vaultSkipped })
      if (hasGrown) tellSkipped(vaultSkipped)
    },
  })

  function noteSuccess(): void {
    needsKey = false
    show({ vaultFailure: null, isUnlockOpen: false })
    showLastSynced(rounds.getLastSynced())
  }

  function round(wish: RoundWish = {}) {
    cancelEditRound()
    hasEdit = false
    return rounds.dbSyncCycle(wish)
  }

  /** Begins a round that nobody waits for. */
  function runByItself(wish?: RoundWish): void {
    if (!needsKey) round(wish)
  }

  async function syncNow(): Promise<SyncFailure | null> {
    awaited++
    const result = await round({ isAsked: true })
    awaited--
    return result?.error ? { message: result.error, code: result.code ?? null } : null
  }

  function tick(): void {
    cancelTick = runAfter(tick, everyMs)
    runByItself()
  }

  return {
    /** At the user's wish, whatever has gone wrong before. Answers what goes wrong now. */
    syncNow,
    /** Tries the passphrase that was just typed. False when it doesn't open the rows. */
    async unlock(): Promise<boolean> {
      const isOpen = !isKeyFailure(await syncNow())
      if (isOpen) show({ isUnlockOpen: false })
      return isOpen
    },
    /** The server says that it has news. */
    nudge: () => runByItself(),
    /** The user or the network is back. */
    comeBack: () => runByItself({ isBack: true }),
    noteEdit(): void {
      hasEdit = true
      cancelEditRound()
      cancelEditRound = runAfter(() => runByItself(), afterEditMs)
    },
    /** The page may go at any moment now. */
    flush(): void {
      if (hasEdit) runByItself()
    },
    /** Another window has synced: what was wrong here is mended by then. */
    followOthers: noteSuccess,
    start(): void {
      showLastSynced(rounds.getLastSynced())
      offerHandle(rounds)
      tick()
    },
    end(): void {
      cancelTick()
      cancelEditRound()
      offerHandle(null)
      rounds.dispose()
    },
  }
}
