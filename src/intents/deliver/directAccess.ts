import { directAccessTransport as transport } from '../../sync'
import { type Delivery, delivered, keyNotReady, notInReach } from '../delivery'
import { eventSetFile } from '../eventSetFile'
import { loadWebdavIntentsKey } from '../intentKeys'
import { isDirectAccessIntentsActive } from '../intentTargets'
import type { QueuedIntent } from '../outbox'
import { buildEnvelope } from './envelope'

/** Encrypted when the planner's own file in the folder is. */
export async function deliverIntentToDirectAccess(intent: QueuedIntent): Promise<Delivery> {
  if (!isDirectAccessIntentsActive() || !(await transport.isAvailable())) return notInReach
  const isSealed = transport.encryptsWrites?.() === true
  const key = isSealed ? await loadWebdavIntentsKey() : null
  if (isSealed && !key) return keyNotReady
  return (await eventSetFile.publish({ ...(await buildEnvelope(intent, key)) })) ? delivered : notInReach
}
