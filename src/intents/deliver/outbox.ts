import { ValiError } from 'valibot'
import type { DatabaseName } from '../../platform/databases'
import { openKvDatabase } from '../../platform/kvDatabase'
import { underLock } from '../../platform/locks'
import { messageOf } from '../../platform/shellAnswers'
import { eventIdTime } from '../event/eventIds'
import { intentRetentionMs } from '../intentConfig'
import { logOutgoing, markOutboundDelivery, markOutboundFailure } from '../log/activityLog'
import { type Delivery, notInReach } from './delivery'
import type { IntentTarget } from './intentTargets'

// Events on their way out wait here until each way has taken them, also while the device is offline, and over reloads.

export interface QueuedIntent {
  event_id: string
  action: string
  emitted_by: string
  payload: unknown
}

interface OutboxEntry {
  /** The event's. */
  id: string
  intent: QueuedIntent
  /** In ms. */
  createdAt: number
  targets: Partial<Record<IntentTarget, 'pending' | 'delivered' | 'given-up'>>
  /** How often a server has answered that it can't take it. */
  attempts: Partial<Record<IntentTarget, number>>
  /** When it did so last, in ms. */
  triedAt?: Partial<Record<IntentTarget, number>>
}

export type Deliverers = Record<IntentTarget, (intent: QueuedIntent) => Promise<Delivery>>

const mostAttempts = 50
/** After so many, an event no longer holds up those behind it. */
const patience = 5
const minute = 60_000
const longestRestMinutes = 15

type OutboxStore = ReturnType<typeof createOutboxStore>

export function createOutboxStore(name: DatabaseName = 'tolvane-intents-outbox') {
  async function open() {
    const database = await openKvDatabase(name, opened => void opened.createObjectStore('entries', { keyPath: 'id' }))
    if (!database) throw new Error('This browser keeps no databases')
    return database
  }
  return {
    getAll: async (): Promise<OutboxEntry[]> => (await open()).getAll('entries'),
    get: async (id: string): Promise<OutboxEntry | undefined> => (await open()).get('entries', id),
    put: async (entry: OutboxEntry) => void (await (await open()).put('entries', entry)),
    delete: async (id: string) => (await open()).delete('entries', id),
  }
}

const outboxStore = createOutboxStore()

/** An event that waits already stays as it is. */
export async function enqueueIntent(intent: QueuedIntent, targets: IntentTarget[], store = outboxStore): Promise<void> {
  if (await store.get(intent.event_id)) return
  const each = <Value>(value: Value) => Object.fromEntries(targets.map(target => [target, value]))
  await store.put({
    id: intent.event_id,
    intent,
    createdAt: Date.now(),
    targets: each('pending'),
    attempts: each(0),
  })
}

/** A busy server is asked less and less often. */
function isResting({ attempts, triedAt }: OutboxEntry, target: IntentTarget, now: number): boolean {
  const restMs = Math.min(attempts[target] ?? 0, longestRestMinutes) * minute
  const tried = triedAt?.[target] ?? 0
  return now >= tried && now < tried + restMs
}

/** An event that nobody could read is not sent, nor tried again. */
function deliveryAfter(error: unknown): Delivery {
  if (error instanceof ValiError) return { status: 'permanent', error: error.message }
  console.error('[outbox]', messageOf(error))
  return notInReach
}

interface FlushParts {
  deliverers: Deliverers
  store?: OutboxStore
  now?(): number
}

/** Tries to bring everything on its way. */
export function flushOutbox({ deliverers, store = outboxStore, now = Date.now }: FlushParts): Promise<void> {
  /** Ways that take nothing at present. */
  const closed = new Set<IntentTarget>()

  function giveUp(entry: OutboxEntry, target: IntentTarget, reason: string): void {
    entry.targets[target] = 'given-up'
    console.error(`[outbox] GIVING UP on intent ${entry.id} target '${target}': ${reason}`)
    const error = `${target}: ${reason}`
    // Its line may have left the log by now.
    if (!markOutboundFailure(entry.id, error)) logOutgoing(entry.intent, error)
  }

  async function deliver(entry: OutboxEntry, target: IntentTarget): Promise<void> {
    const { status, reason, error = 'no answer' } = await deliverers[target](entry.intent).catch(deliveryAfter)
    if (status === 'delivered') {
      entry.targets[target] = 'delivered'
      markOutboundDelivery(entry.id, 'delivered')
      return
    }
    if (status === 'permanent') return giveUp(entry, target, `${error} (no retry)`)
    if (reason === 'intents_key_not_ready') return void markOutboundDelivery(entry.id, 'held')
    if (reason) return void closed.add(target)
    const attempts = (entry.attempts[target] ?? 0) + 1
    entry.attempts[target] = attempts
    entry.triedAt = { ...entry.triedAt, [target]: now() }
    if (attempts >= mostAttempts) giveUp(entry, target, `${error}, ${attempts} times`)
    else if (attempts < patience) closed.add(target)
  }

  async function handle(entry: OutboxEntry): Promise<void> {
    const pending = () =>
      (Object.keys(entry.targets) as IntentTarget[]).filter(name => entry.targets[name] === 'pending')
    const before = JSON.stringify(entry)
    for (const target of pending()) {
      if (eventIdTime(entry.id) < now() - intentRetentionMs()) giveUp(entry, target, 'expired')
      else if (!closed.has(target) && !isResting(entry, target, now())) await deliver(entry, target)
    }
    if (pending().length === 0) await store.delete(entry.id)
    else if (JSON.stringify(entry) !== before) await store.put(entry)
  }

  return underLock('tolvane-intents-outbox', async () => {
    for (const entry of await store.getAll()) await handle(entry)
  })
}
