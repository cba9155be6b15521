/*
 * Publishes a queued event through the planner's shared event set file and tells the outbox how
 * that went. Every failure shown here is a transient one with a reason, so none counts as an
 * attempt.
 */
import { directAccessTransport as transport } from '../../sync'
import { eventSetFile } from '../folders/eventSetFile'
import { loadWebdavIntentsKey } from '../keys/intentKeys'
import { type Delivery, delivered, keyNotReady, notInReach } from './delivery'
import { buildEnvelope } from './envelope'
import { isDirectAccessIntentsActive } from './intentTargets'
import type { QueuedIntent } from './outbox'

/** Encrypted when the planner's own file in the folder is. */
export async function deliverIntentToDirectAccess(intent: QueuedIntent): Promise<Delivery> {
  if (!isDirectAccessIntentsActive() || !(await transport.isAvailable())) return notInReach
  const isSealed = transport.encryptsWrites?.() === true
  const key = isSealed ? await loadWebdavIntentsKey() : null
  // A missing key holds the event back. Passing null on to buildEnvelope would send it out plain.
  if (isSealed && !key) return keyNotReady
  return (await eventSetFile.publish({ ...(await buildEnvelope(intent, key)) })) ? delivered : notInReach
}
