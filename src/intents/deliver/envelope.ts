import { buildIntentEvent } from '../event/schemas'
import { encryptIntentEnvelope, namesOf } from '../event/sealedEvents'
import type { IntentsKey } from '../keys/intentKeys'
import { keyForSaltOf } from '../keys/intentKeys'
import { handledEvents } from '../receive/handledEvents'
import type { QueuedIntent } from './outbox'

/** Every attempt makes the event anew, under the same id. Fails when it would be none that the others can read. */
export async function buildEnvelope({ event_id, emitted_by, action, payload }: QueuedIntent, key: IntentsKey | null) {
  const draft = { action, payload, emittedBy: emitted_by, eventId: event_id }
  const plain = buildIntentEvent(draft)
  const event = key ? await encryptIntentEnvelope(draft, keyForSaltOf(key.key)) : plain
  // Nobody can hand it back as if it came from a sibling.
  await handledEvents.mark(namesOf(event))
  return event
}
