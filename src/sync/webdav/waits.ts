import type { SyncErrorCode } from '../syncError'

// How long a failure keeps the sync from asking the server again by itself.

const refusedLoginMs = 60 * 60_000
const lockedMs = 30_000
const firstWaitMs = 30_000
const [longestWaitMs, longestWriteWaitMs] = [300_000, 900_000]

/** Trying again can't help against these. */
const lastingFailures: SyncErrorCode[] = ['FORBIDDEN', 'APP_ID_MISMATCH', 'SCHEMA_FORWARD_INCOMPATIBLE']

export function createWaits(now: () => Date) {
  /** How often in a row something has failed that may pass by itself. */
  let failures = 0
  let until = 0

  function waitAfter(code: SyncErrorCode, isWriting: boolean): number {
    if (code === 'LOCKED' && !isWriting) return lockedMs
    if (code === 'AUTH_FAILURE' || lastingFailures.includes(code)) {
      failures = 0
      return code === 'AUTH_FAILURE' ? refusedLoginMs : Number.POSITIVE_INFINITY
    }
    failures++
    return Math.min(firstWaitMs * 2 ** (failures - 1), isWriting ? longestWriteWaitMs : longestWaitMs)
  }

  return {
    areOver: () => now().getTime() >= until,
    forget(): void {
      failures = 0
      until = 0
    },
    /** The user or the network is back. A refused password is no better for it. */
    cutShort(): void {
      if (failures > 0) until = 0
    },
    noteFailure(code: SyncErrorCode, isWriting: boolean): void {
      until = now().getTime() + waitAfter(code, isWriting)
    },
  }
}
