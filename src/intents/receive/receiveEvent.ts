import { isMap } from '../../lib/isMap'
import { type IntentEvent, parseIntentEvent } from '../event/schemas'
import { decryptIntentEnvelope, isSealedEvent, WrongKeyError } from '../event/sealedEvents'
import { dispatchIntent } from '../handlers/dispatchIntent'
import type { Handled, IntentLists, IntentResult } from '../handlers/handled'
import { type IntentsKey, keyForSaltOf } from '../keys/intentKeys'
import type { IntentLogEntry } from '../log/activityLog'
import { ownAppId } from '../protocol'

/** The lists that events act on. */
export interface IntentPlanner {
  /** Runs the step on the latest lists, in one turn. Null while they are not loaded, or this window may not write. */
  change(step: (lists: IntentLists) => Handled): { result: IntentResult; isStored: boolean } | null
}

export interface ReceivingWorld {
  planner: IntentPlanner
  /** Whether the user of this device sees such a task, where several share the planner. */
  isVisibleForUser(record: { assignedUserSyncIds?: string[] }): boolean
  log(entry: Omit<IntentLogEntry, 'id'>): void
  now(): Date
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

export const textIn = (payload: unknown, field: string) =>
  isMap(payload) && typeof payload[field] === 'string' ? payload[field] : null

/** For an event of which nothing else is known. */
export function logTrouble({ log, now }: ReceivingWorld, error: string, status: 'warn' | 'error' = 'error'): void {
  const unknown = { action: 'unknown', event: null, source_app: null, title: null }
  log({ direction: 'in', ...unknown, timestamp: now().toISOString(), status, error })
}

export async function receiveEvent(raw: unknown, arrival: Arrival, world: ReceivingWorld): Promise<Outcome> {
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

  const { action, payload, event_id, emitted_by } = event
  const log = (error: string | null = null, status: 'ok' | 'warn' | 'error' = error === null ? 'ok' : 'error') =>
    world.log({
      direction: 'in',
      action,
      event: textIn(payload, 'event'),
      source_app: textIn(payload, 'source_app') ?? emitted_by,
      title: textIn(payload, 'title'),
      timestamp: event.emitted_at,
      status,
      error,
    })

  if (action === 'create' && !world.isVisibleForUser({ assignedUserSyncIds: payload.assigned_user_ids })) {
    log()
    return 'done'
  }

  const answer = world.planner.change(lists =>
    dispatchIntent(action, payload, lists, { eventId: event_id, now: world.now(), isFirstPass: isOld }),
  )
  // What the store has refused is lost with a reload: the event acts again then.
  if (!answer?.isStored) return 'not now'
  const { success, error, isPartial, warning } = answer.result
  if (!success) log(error)
  else if (isPartial) log(warning, 'warn')
  else log()
  return 'done'
}
