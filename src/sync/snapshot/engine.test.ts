/*
 * Drives the engine with a mocked round: a test decides what rounds answer, then checks how many
 * ran and what the view shows. `open` builds an engine around a fake transport, a store in memory
 * and a promise chain as the lock; `answer` queues outcomes that successive rounds take in order.
 * The encryption is real, so `unlock` tries its passphrases on a genuine envelope.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import { encryptData, setupEncryptionKey } from '../crypto/fileKey'
import { memoryStore } from '../payload/slices.fixture'
import { createSnapshotSyncEngine, type SnapshotView } from './engine'
import { runSnapshotSyncCycle, type SnapshotOutcome } from './round'
import type { SnapshotState } from './snapshotFile'
import type { SnapshotTransport } from './transport'

vi.mock('./round')

const merged: SnapshotOutcome = {
  kind: 'merged',
  applied: false,
  wrote: false,
  writeFailed: false,
  deferred: false,
  ownEdits: false,
  keyNeeded: false,
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Clears the calls and the queued answers, so that `rounds()` counts from zero in the next test.
  vi.mocked(runSnapshotSyncCycle).mockReset()
})

function open({ restoreKey = async () => false } = {}) {
  let isOn = true
  let lastTurn: Promise<unknown> = Promise.resolve()
  const transport: Partial<SnapshotTransport> = {
    id: 'icloud',
    lastSyncedKey: 'last',
    isEnabled: () => isOn,
    setEnabled(on) {
      isOn = on
    },
    isAvailable: async () => true,
  }
  const store = memoryStore()
  const view: SnapshotView = { failure: null, firstRun: null, isUnlockOpen: false }
  const engine = createSnapshotSyncEngine({
    transport: transport as SnapshotTransport,
    io: { store, now: () => new Date() } as never,
    isResting: () => false,
    // Each piece of work begins when the one before has settled. The caller gets `turn` and hears
    // of a failure; the chain goes on from the caught copy, or one failure would stop all later
    // turns.
    underLock(work) {
      const turn = lastTurn.then(work)
      lastTurn = turn.catch(() => {})
      return turn
    },
    restoreKey,
    allEnvelopes: async () => [locked],
    show: change => Object.assign(view, change),
    showLastSynced() {},
  })
  const rounds = () => vi.mocked(runSnapshotSyncCycle).mock.calls.length
  const answer = (...outcomes: SnapshotOutcome[]) => {
    // A round beyond the queued outcomes gets no result, and the engine fails on it. A test
    // therefore queues one for each round it expects.
    for (const outcome of outcomes) {
      vi.mocked(runSnapshotSyncCycle).mockResolvedValueOnce({ state: {} as never, outcome })
    }
  }
  return { engine, store, view, rounds, answer }
}

it('lets one more round follow, however often it is asked during one', async () => {
  const { engine, rounds } = open()
  let finish = () => {}
  vi.mocked(runSnapshotSyncCycle).mockImplementation(
    () =>
      new Promise(resolve => {
        finish = () => resolve({ state: {} as never, outcome: merged })
      }),
  )
  engine.syncNow()
  // The first round must have begun: until then its promise is still the waiting one, and the
  // three calls below would join it instead of making another round follow.
  await vi.waitFor(() => expect(rounds()).toBe(1))
  const next = [engine.syncNow(), engine.syncNow(), engine.syncNow()]
  finish()
  await vi.waitFor(() => expect(rounds()).toBe(2))
  finish()
  await Promise.all(next)
  expect(rounds()).toBe(2)
})

it('sends what was typed during a write at once when the page is put away', async () => {
  const { engine, store } = open()
  const states: (SnapshotState | undefined)[] = []
  let finish = () => {}
  vi.mocked(runSnapshotSyncCycle).mockImplementation(({ state }) => {
    // Copied because the engine changes `lastWriteAt` in its state object in place. The first
    // round gets undefined.
    states.push(state && { ...state })
    return new Promise(resolve => {
      finish = () => resolve({ state: { lastWriteAt: Date.now(), known: null }, outcome: merged })
    })
  })
  engine.syncNow()
  await vi.waitFor(() => expect(states).toHaveLength(1))
  store.write('dar-adarave-local-edit-at', new Date().toISOString())
  // Asked while the first round still runs. That round ends with a fresh `lastWriteAt`, so the
  // engine may set it to 0 only when the next one begins; done at once, the reset would be
  // overwritten.
  engine.flush()
  finish()
  await vi.waitFor(() => expect(states).toHaveLength(2))
  expect(states[1]?.lastWriteAt).toBe(0)
  finish()
})

it('shows a failure until a round succeeds', async () => {
  const { engine, view, answer } = open()
  const failures: unknown[] = []
  // A round skipped for 'downloading' neither fails nor succeeds, so 'gone' is still shown after
  // the second. A failed write replaces it, and only the plain merge clears it.
  answer(
    { kind: 'error', reason: 'unavailable', error: 'gone' },
    { kind: 'skipped', reason: 'downloading' },
    { ...merged, writeFailed: true },
    merged,
  )
  for (let round = 1; round <= 4; round++) {
    await engine.syncNow()
    failures.push(view.failure)
  }
  const unwritten = { unavailable: 'the file could not be written' }
  expect(failures).toEqual([{ unavailable: 'gone' }, { unavailable: 'gone' }, unwritten, null])
})

it.each([
  [true, 2],
  [false, 1],
])('waits for the answer to its question, and follows it: %s', async (isWanted, count) => {
  const { engine, view, rounds, answer } = open()
  const info = { taskCount: 3, inboxCount: 1, lastModified: null }
  answer({ kind: 'prompted', info }, merged)
  await engine.syncNow()
  // Starts no round, because the question is still open: the count stays at 1.
  await engine.syncNow()
  expect([view.firstRun, rounds()]).toEqual([info, 1])
  // True keeps the transport on and starts a round, which the next `syncNow` joins: 2 in all.
  // False turns it off, so neither call gets past `isOff` and the count stays at 1.
  engine.answerFirstRun(isWanted)
  await engine.syncNow()
  expect([view.firstRun, rounds()]).toEqual([null, count])
})

/**
 * Ready before the tests run, since the module waits for it. Only 'right' opens this envelope.
 */
const locked = await setupEncryptionKey('right').then(() => encryptData({}))
const unreadable: SnapshotOutcome = { kind: 'skipped', reason: 'encrypted-unreadable', needsKey: true, locked }

it('asks for a missing passphrase once, or when the user wants to sync, and takes the one that opens the file', async () => {
  const { engine, view, rounds, answer } = open()
  answer(unreadable, unreadable, unreadable, merged)
  const look = async (count: number) => {
    // 'native' starts a round without consulting `kicksOnVisibility`, which this transport doesn't
    // have.
    engine.comeBack('native')
    await vi.waitFor(() => expect(rounds()).toBe(count))
    // The count rises when a round starts. This gives the engine time to follow its outcome.
    await new Promise(setImmediate)
  }
  await look(1)
  expect(view).toMatchObject({ isUnlockOpen: true, failure: 'PASSPHRASE_REQUIRED' })
  // The user goes on without.
  view.isUnlockOpen = false
  await look(2)
  expect(view.isUnlockOpen).toBe(false)
  // Forgets that the question was asked, so the third unreadable round opens the dialog again.
  // Coming back, as in the second, doesn't.
  await engine.syncNow()
  expect(view.isUnlockOpen).toBe(true)
  expect([await engine.unlock('wrong'), view.isUnlockOpen]).toEqual([false, true])
  // Closes the dialog at once and starts the fourth round without waiting for it. The failure goes
  // only when that round has merged, hence the wait below.
  expect([await engine.unlock('right'), view.isUnlockOpen]).toEqual([true, false])
  await vi.waitFor(() => expect(view.failure).toBeNull())
})

it('asks nobody while the device has kept the key', async () => {
  const { engine, view, rounds, answer } = open({ restoreKey: async () => true })
  answer(unreadable, merged)
  await engine.syncNow()
  // The engine starts the second round by itself once it has the kept key, and `syncNow` doesn't
  // wait for that one.
  await vi.waitFor(() => expect(rounds()).toBe(2))
  expect(view).toEqual({ failure: null, firstRun: null, isUnlockOpen: false })
})

it('takes no passphrase for a missing file that does not open the others', async () => {
  const { engine, view, answer } = open()
  // This outcome brings no envelope, so `unlock` tries the passphrase on what `allEnvelopes`
  // answers.
  answer({ kind: 'skipped', reason: 'key-needed' }, merged)
  await engine.syncNow()
  expect(view.isUnlockOpen).toBe(true)
  expect([await engine.unlock('wrong'), await engine.unlock('right')]).toEqual([false, true])
})
