import { isMap } from '../../lib/isMap'
import { eventIdTime } from '../event/eventIds'
import { type IntentEvent, parseIntentEvent } from '../event/schemas'
import { decryptIntentEnvelope, isSealedEvent, sealOf, WrongKeyError } from '../event/sealedEvents'
import { type DispatchedEvent, dispatchIntent } from '../handlers/dispatchIntent'
import type { Handled, IntentLists, IntentResult } from '../handlers/handled'
import { type IntentsKey, keyForSaltOf } from '../keys/intentKeys'
import { type IntentLogEntry, textIn } from '../log/activityLog'
import { ownAppId } from '../protocol'
import type { HandledEvents } from './handledEvents'

/** The lists that events act on. */
export interface IntentPlanner {
  /**
   * Runs the step on the latest lists, in one turn. Null while they are not loaded, or this window may not write.
   * `comesAgain`: until all is stored. It then changes nothing more, as the lists have what it made of them, and the store
   * may still lack that.
   */
  change(
    step: (lists: IntentLists) => Handled,
    comesAgain?: boolean,
  ): { result: IntentResult; isStored: boolean } | null
}

export interface ReceivingWorld {
  planner: IntentPlanner
  /** Whether the user of this device sees such a task, where several share the planner. */
  isVisibleForUser(record: { assignedUserSyncIds?: string[] }): boolean
  log(entry: Omit<IntentLogEntry, 'id'>): void
  now(): Date
}

export interface World extends ReceivingWorld {
  handled: HandledEvents
}

/** How an event came, and what is known of it. */
export interface Arrival {
  key: IntentsKey | null
  /** The only form that this way carries, and what the log says of another. */
  only?: { form: 'plain' | 'sealed'; refusal: string }
  /** Was there before this device first looked. */
  isOld: boolean
}

/**
 * - done: it need not be looked at again.
 * - no key: another key may open it.
 * - unusable: it is no event, at least as it came this way.
 * - not now: the planner can't take anything in at present.
 */
type Outcome = 'done' | 'no key' | 'unusable' | 'not now'

/** For an event of which nothing else is known. */
export function logTrouble({ log, now }: ReceivingWorld, error: string, status: 'warn' | 'error' = 'error'): void {
  const unknown = { action: 'unknown', event: null, source_app: null, title: null }
  log({ direction: 'in', ...unknown, timestamp: now().toISOString(), status, error })
}

export async function receiveEvent(raw: unknown, arrival: Arrival, world: World): Promise<Outcome> {
  const { key, only, isOld } = arrival
  function refuse(outcome: Outcome, error: string, status?: 'warn'): Outcome {
    logTrouble(world, error, status)
    return outcome
  }

  if (isMap(raw) && raw.emitted_by === ownAppId) return 'done'
  const isSealed = isSealedEvent(raw)
  if (only && isSealed !== (only.form === 'sealed'))
    return refuse('unusable', only.refusal, isSealed ? 'warn' : undefined)
  if (isSealed && !key) return refuse('no key', 'no_root_key')
  let event: IntentEvent
  try {
    event = isSealed && key ? await decryptIntentEnvelope(raw, keyForSaltOf(key.key)) : parseIntentEvent(raw)
  } catch (error) {
    if (error instanceof WrongKeyError) return refuse('no key', error.name)
    console.warn('[intent] Skipping malformed envelope:', (error as Error).message)
    return isSealed ? refuse('unusable', 'MalformedEnvelopeError', 'warn') : refuse('unusable', 'parse_error')
  }
  if (event.emitted_by === ownAppId) return 'done'

  const { action, payload } = event
  if (action === 'create' && !world.isVisibleForUser({ assignedUserSyncIds: payload.assigned_user_ids })) {
    logEvent(event, world)
    return 'done'
  }

  const seal = sealOf(raw)
  const result = act(event, { seal, isFirstPass: isOld }, world)
  if (!result) return 'not now'
  if (result.isEarly) {
    logEvent(event, world, 'early', 'warn')
    await world.handled.note(event.event_id, { early: { event, seal, cameAt: world.now().getTime() } })
  }
  return action !== 'create' || (await actLate(event, result.task_id, world)) ? 'done' : 'not now'
}

function logEvent(
  { action, payload, event_id, emitted_by, emitted_at }: IntentEvent,
  { log }: ReceivingWorld,
  error: string | null = null,
  status: IntentLogEntry['status'] = error === null ? 'ok' : 'error',
): void {
  log({
    direction: 'in',
    action,
    event: textIn(payload, 'event'),
    source_app: textIn(payload, 'source_app') ?? emitted_by,
    title: textIn(payload, 'title'),
    timestamp: emitted_at,
    status,
    error,
    event_id,
  })
}

/** Null when the planner can't take it in at present. */
function act(event: IntentEvent, how: Pick<DispatchedEvent, 'seal' | 'isFirstPass' | 'only'>, world: ReceivingWorld) {
  const { action, payload, event_id: eventId } = event
  const answer = world.planner.change(
    lists => dispatchIntent(action, payload, lists, { ...how, eventId, now: world.now() }),
    true,
  )
  // What the store has refused is lost with a reload: the event acts again then.
  if (!answer?.isStored) return null
  const { success, error, isPartial, isEarly, warning } = answer.result
  if (isEarly) return answer.result
  if (!success) logEvent(event, world, error)
  else if (isPartial) logEvent(event, world, warning, 'warn')
  else logEvent(event, world)
  return answer.result
}

/** What came before this record acts on it now, and on no other. False when the planner can't take that in at present. */
async function actLate(creation: IntentEvent, only: string, world: World): Promise<boolean> {
  if (!only) return true
  for (const { event, seal } of await world.handled.early()) {
    if (eventIdTime(event.event_id) < eventIdTime(creation.event_id)) continue
    const result = act(event, { seal, only }, world)
    if (!result) return false
    if (!result.isEarly) await world.handled.note(event.event_id, {})
  }
  return true
}

/** What it speaks of has not come for as long as events are kept. */
export async function giveUpEarly(oldest: number, world: World): Promise<void> {
  for (const { event, cameAt } of await world.handled.early()) {
    if (cameAt >= oldest) continue
    logEvent(event, world, 'never_came')
    await world.handled.note(event.event_id, {})
  }
}
