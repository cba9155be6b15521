import { buildIntentEvent, type EncryptedIntentEvent } from '../event/schemas'
import { encryptIntentEnvelope, namesOf } from '../event/sealedEvents'
import type { IntentsKey } from '../keys/intentKeys'
import { keyForSaltOf } from '../keys/intentKeys'
import { handledEvents } from '../receive/handledEvents'
import type { QueuedIntent } from './outbox'

/** What was sealed for earlier attempts: each seal leaves a mark for more than a year. */
const sealed = new Map<string, EncryptedIntentEvent>()

/** The event as it goes out. Fails when it would be none that the others can read. */
export async function buildEnvelope({ event_id, emitted_by, action, payload }: QueuedIntent, key: IntentsKey | null) {
  const draft = { action, payload, emittedBy: emitted_by, eventId: event_id }
  const plain = buildIntentEvent(draft)
  const name = `${event_id} ${key?.id}`
  const event = key ? (sealed.get(name) ?? (await encryptIntentEnvelope(draft, keyForSaltOf(key.key)))) : plain
  // Nobody can hand it back as if it came from a sibling.
  await handledEvents.mark(namesOf(event))
  if ('encrypted' in event) sealed.set(name, event)
  return event
}
