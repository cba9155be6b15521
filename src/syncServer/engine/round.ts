import { isResetInProgress } from '../../platform/resetFlag'
import { messageOf } from '../../platform/shellAnswers'
import { plannerApp } from '../client/vaultClient'
import { createCycleBreaker, takeDeleteLatchTrip, takeRetirementHealTrip, takeWarGuardTrip } from '../guards'
import type { VaultServer } from './pull'
import type { RoundResult } from './roundResult'
import { createRoundSteps } from './roundSteps'
import type { PlannerAndState } from './stepParts'
import { codeOfError, createWaits, type Direction, isUsersTurn } from './waits'

// When the planner and the server are brought together, and what the user hears of it.

export type VaultSyncStatus = 'downloading' | 'uploading' | 'success' | 'idle' | 'error'

export interface RoundCallbacks {
  onStatusChange?(status: VaultSyncStatus): void
  /** `null, null` takes the last error back. */
  onError?(message: string | null, code: string | null): void
  /** How many rows this device can't read, after each pull. `hasGrown`: the user has not been told of all. */
  onRowsSkipped?(count: number, hasGrown: boolean): void
}

export interface RoundParts extends PlannerAndState, RoundCallbacks {
  /** Null while there is none to sync with. The same client for as long as the connection is the same. */
  readServer(): Promise<VaultServer | null>
  ensureRootKey(options: VaultServer & { hasCursor: boolean; startOver(): Promise<unknown> }): Promise<void>
  onPulled(): void
  /** Runs the work while no other window runs any. */
  underLock<T>(work: () => Promise<T>): Promise<T>
  /** Returns the function that calls the action off. */
  runAfter(action: () => void, ms: number): () => void
  random(): number
}

export interface RoundWish {
  /** The user waits for it: no halt and no wait holds it up. */
  isAsked?: boolean
  /** The user or the network is back: there is no need to wait for a line any more. */
  isBack?: boolean
}

const manyRows = 100
const nothing = { applied: 0, skipped: 0, skippedEntityIds: [] }

const trips = [
  [takeWarGuardTrip, 'reconcile war guard tripped (delete/resupply loop)'],
  [takeRetirementHealTrip, 'retirement-heal breaker latched (retire/tombstone oscillation)'],
  [takeDeleteLatchTrip, 'delete-propagation latch tripped (resurrection churn)'],
] as const

export type VaultDbSync = ReturnType<typeof createRounds>

export function createRounds(parts: RoundParts) {
  const { state, now } = parts
  const steps = createRoundSteps(parts)
  const waits = createWaits(now)
  const breaker = createCycleBreaker({ now: () => now().getTime(), random: parts.random })
  let next: { wish: RoundWish; result: Promise<RoundResult | undefined> } | null = null
  let cancelRetry = () => {}
  let isDisposed = false
  let reported = -1

  const show = (status: VaultSyncStatus) => parts.onStatusChange?.(status)

  function retryIn(ms: number): void {
    cancelRetry()
    cancelRetry = parts.runAfter(run, ms + 250)
  }

  function fail(error: unknown): RoundResult {
    const [message, code] = [messageOf(error), codeOfError(error)]
    console.error('[tolvane] vault sync error:', code, message)
    for (const [take] of trips) take()
    const delay = breaker.onFailure(error)
    if (!isUsersTurn(error)) retryIn(delay)
    if (code === 'CREDENTIAL_INVALID') state.setHalt({ message, at: now().toISOString() })
    parts.onError?.(message, code)
    show('error')
    return { ...nothing, error: message, code }
  }

  async function inDirection<T>(direction: Direction, work: () => Promise<T>): Promise<T> {
    try {
      const result = await work()
      waits.succeed(direction)
      return result
    } catch (error) {
      waits.fail(direction, error)
      throw error
    }
  }

  /** Tells the server how far this device has read, if that is news: a phone's shell holds up the page for each request. */
  async function updateDeviceCursor({ client, accountId }: VaultServer): Promise<void> {
    const lastSeenSeq = state.cursor()
    if (lastSeenSeq === reported) return
    try {
      await client.device(plannerApp, { accountId, deviceId: parts.deviceId(), lastSeenSeq })
      reported = lastSeenSeq
    } catch (error) {
      console.warn('[tolvane] db sync device cursor update failed (non-fatal):', error)
    }
  }

  function takeIn(server: VaultServer) {
    show('downloading')
    return inDirection('pull', async () => {
      await steps.open()
      await parts.ensureRootKey({ ...server, hasCursor: state.cursor() > 0, startOver: steps.startOver })
      return steps.pullRemoteChanges(server)
    })
  }

  async function pullAndPush(server: VaultServer): Promise<RoundResult> {
    const { applied, unreadable, hasMoreUnreadable, isRateLimited, held, reach, refusal } = await takeIn(server)
    parts.onPulled()
    parts.onRowsSkipped?.(unreadable.length, hasMoreUnreadable)
    const bigRowsWait = waits.of('push of big rows')
    const unsent = await steps.findUnsent(held, bigRowsWait !== null)
    const pushWait = unsent && waits.of('push')
    let hasMissed = false
    if (unsent && !pushWait) {
      show('uploading')
      const sent = await inDirection('push', () => steps.pushDirtyRows(server, unsent, reach))
      hasMissed = sent.hasMissed
      if (sent.refusal) {
        waits.fail('push of big rows', sent.refusal)
        throw sent.refusal
      }
      if (!bigRowsWait) waits.succeed('push of big rows')
    }
    if (refusal) throw refusal
    await updateDeviceCursor(server)

    cancelRetry()
    // What was sent is listed once more: only this page knows it for its own, and needn't open it.
    const isUnfinished = !pushWait && (hasMissed || (unsent?.rows.size ?? 0) > manyRows)
    if (isUnfinished) retryIn(0)
    const trip = isRateLimited ? '429 while lost rows were fetched' : trips.find(([take]) => take())?.[1]
    if (trip) breaker.onFailure(new Error(trip))
    else breaker.onSuccess()
    const result = { applied, skipped: unreadable.length, skippedEntityIds: unreadable.map(({ entityId }) => entityId) }
    const wait = pushWait ?? bigRowsWait
    if (wait) {
      // Changes still wait here: what has gone wrong stays on the screen.
      const { retryInMs } = wait
      if (!isUnfinished) retryIn(retryInMs)
      show('idle')
      return { ...result, pushSuppressed: true, retryInMs, retryPending: true }
    }
    state.forgetRestore()
    state.setLastSynced(now())
    parts.onError?.(null, null)
    show('success')
    return result
  }

  async function round(wish: RoundWish): Promise<RoundResult | undefined> {
    if (isDisposed || isResetInProgress()) return
    try {
      const server = await parts.readServer()
      return server ? await roundWith(server, wish) : undefined
    } catch (error) {
      return fail(error)
    }
  }

  async function roundWith(server: VaultServer, { isAsked, isBack }: RoundWish): Promise<RoundResult> {
    if (isAsked) {
      state.setHalt(null)
      waits.forget()
      steps.retryUnreadable()
    } else if (isBack) waits.cutShort()
    if (isAsked || (isBack && breaker.getState().reason === 'error')) breaker.onSuccess()

    const halt = state.halt()
    if (halt) {
      parts.onError?.(halt.message, 'CREDENTIAL_INVALID')
      show('error')
      return { ...nothing, error: halt.message, code: 'CREDENTIAL_INVALID' }
    }
    const brake = breaker.beforeCycle()
    if (!brake.allowed) {
      retryIn(brake.waitMs)
      return { ...nothing, throttled: true, retryInMs: brake.waitMs, retryPending: true }
    }
    const pullWait = waits.of('pull')
    if (pullWait) {
      const { reason, retryInMs } = pullWait
      retryIn(retryInMs)
      show('idle')
      return { ...nothing, suppressed: true, direction: 'pull', reason, retryInMs, retryPending: true }
    }
    try {
      return await pullAndPush(server)
    } finally {
      state.setUnsentCount(steps.countUnsent())
    }
  }

  /** What is asked for while a round runs makes one more follow. */
  function run(wish: RoundWish = {}): Promise<RoundResult | undefined> {
    if (!next) {
      const wishes: RoundWish = {}
      const result = parts.underLock(() => {
        next = null
        return round(wishes)
      })
      next = { wish: wishes, result }
    }
    Object.assign(next.wish, wish)
    return next.result
  }

  return {
    /** Answers nothing while there is no server to sync with. */
    dbSyncCycle: run,
    /** Sends a row with the next round, also its absence. */
    markDirty(entityId: string): void {
      state.setMarked([...new Set([...state.marked(), entityId])])
    },
    getLastSynced: state.lastSynced,
    dispose(): void {
      isDisposed = true
      cancelRetry()
    },
  }
}
