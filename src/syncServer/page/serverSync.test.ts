/*
 * Checks when createServerSync begins a round and what screens learn of it. openSync puts a
 * scripted engine behind it that logs each wish, reports its statuses in the order of a real round
 * and fails with whatever code the test has set. Timers are faked, so pauses and the five-minute
 * tick pass by advancing the clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { RoundCallbacks, RoundWish } from '../engine/round'
import { createServerSync, type ServerSyncView } from './serverSync'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openSync() {
  let screen: Partial<ServerSyncView> = {}
  const rounds: RoundWish[] = []
  const statuses: string[] = []
  let failure: { error: string; code: string } | null = null
  const [tellSkipped, showLastSynced] = [vi.fn(), vi.fn()]

  const sync = createServerSync({
    openRounds: ({ onStatusChange, onError, onRowsSkipped }: RoundCallbacks) => ({
      async dbSyncCycle(wish = {}) {
        // Nothing is awaited in here, so a round has made all its reports by the time that nudge
        // or start returns.
        rounds.push(wish)
        onStatusChange?.('downloading')
        // Only the first round says that the number of unreadable rows has grown.
        onRowsSkipped?.(2, rounds.length === 1)
        if (failure) onError?.(failure.error, failure.code)
        onStatusChange?.(failure ? 'error' : 'success')
        return { applied: 0, skipped: 2, skippedEntityIds: [], ...failure }
      },
      markDirty() {},
      getLastSynced: () => '2026-03-11T08:30:00.000Z',
      dispose() {},
    }),
    show(change) {
      screen = { ...screen, ...change }
      if (change.vaultStatus) statuses.push(change.vaultStatus)
    },
    showLastSynced,
    tellSkipped,
    offerHandle() {},
    runAfter(action, ms) {
      const timer = setTimeout(action, ms)
      return () => clearTimeout(timer)
    },
  })
  return {
    sync,
    rounds,
    statuses,
    tellSkipped,
    showLastSynced,
    // A function, because show replaces the object with each change.
    screen: () => screen,
    fail(code: string | null) {
      failure = code === null ? null : { error: 'refused', code }
    },
  }
}

it('sends an edit once the user pauses, or at once when the page may go', async () => {
  const { sync, rounds } = openSync()
  sync.start()
  expect(rounds).toHaveLength(1)
  // Each edit restarts the wait of three seconds. The last one comes at 4 s, so at 6 s nothing has
  // been sent, and at 7 s the round begins.
  for (let key = 0; key < 3; key++) {
    sync.noteEdit()
    vi.advanceTimersByTime(2000)
  }
  expect(rounds).toHaveLength(1)
  vi.advanceTimersByTime(1000)
  expect(rounds).toHaveLength(2)
  // The edit has gone out already, so flush has nothing to send.
  sync.flush()
  expect(rounds).toHaveLength(2)
  sync.noteEdit()
  sync.flush()
  // Flushing called off the edit's own timer, or a fourth round would begin here.
  vi.advanceTimersByTime(4000)
  expect(rounds).toHaveLength(3)
  // This passes the tick at 300 s, counted from the start and not from the last round.
  vi.advanceTimersByTime(300_000)
  expect(rounds).toHaveLength(4)
  sync.end()
  vi.advanceTimersByTime(600_000)
  expect(rounds).toHaveLength(4)
})

it('shows work that somebody waits for, and a failure until a round succeeds', async () => {
  const { sync, statuses, screen, fail, tellSkipped, showLastSynced } = openSync()
  fail('NETWORK_ERROR')
  sync.nudge()
  // Nobody waits for a nudged round, so its downloading stays hidden and only the error shows.
  expect([statuses, screen().vaultFailure?.code]).toEqual([['error'], 'NETWORK_ERROR'])
  expect(await sync.syncNow()).toEqual({ message: 'refused', code: 'NETWORK_ERROR' })
  fail(null)
  expect(await sync.syncNow()).toBeNull()
  expect(statuses).toEqual(['error', 'downloading', 'error', 'downloading', 'success'])
  expect(screen()).toMatchObject({ vaultFailure: null, vaultSkipped: 2 })
  expect(showLastSynced.mock.calls).toEqual([['2026-03-11T08:30:00.000Z']])
  expect(tellSkipped.mock.calls).toEqual([[2]])
})

it('asks for the passphrase once, and goes on when it was typed or another window has it', async () => {
  const { sync, rounds, screen, fail } = openSync()
  fail('PASSPHRASE_REQUIRED')
  sync.start()
  expect(screen().isUnlockOpen).toBe(true)
  // Neither the tick nor the user's return tries again while the passphrase is missing.
  vi.advanceTimersByTime(300_000)
  sync.comeBack()
  expect(rounds).toHaveLength(1)

  fail('KEY_MISMATCH')
  expect(await sync.unlock()).toBe(false)
  fail(null)
  // Another window's success lifts the block, so the nudge after it makes the third round.
  sync.followOthers()
  sync.nudge()
  expect([rounds.length, screen().isUnlockOpen]).toEqual([3, false])
  fail('KEY_MISMATCH')
  sync.nudge()
  // A failed network says nothing against the passphrase, so unlock counts as done and the dialog
  // closes.
  fail('NETWORK_ERROR')
  expect(await sync.unlock()).toBe(true)
  expect(screen().isUnlockOpen).toBe(false)
})
