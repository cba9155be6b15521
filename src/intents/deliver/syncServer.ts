/*
 * Seals a queued event with the vault key, uploads it as a batch of one row, and translates what
 * the server call throws into an answer for the outbox.
 */
import { textToBase64 } from '../../lib/base64'
import { createVaultClient, getVaultConnection, VaultError } from '../../syncServer'
import { readVaultIntentsConfig } from '../intentConfig'
import { loadVaultIntentsKey } from '../keys/intentKeys'
import { type Delivery, delivered, deliveryOf, keyNotReady, notInReach } from './delivery'
import { buildEnvelope } from './envelope'
import type { QueuedIntent } from './outbox'

function deliveryAfter(error: unknown): Delivery {
  // Errors without a status and rate limits say nothing of the event, so they count as no attempt
  // and only close the way for this flush.
  if (!(error instanceof VaultError) || !error.status || error.code === 'RATE_LIMITED') return notInReach
  // Somebody makes room there.
  return error.quota && error.quota.quota !== 'request' ? notInReach : deliveryOf(error.status)
}

/** The server holds only what it can't read. */
export async function deliverIntentToVault(intent: QueuedIntent): Promise<Delivery> {
  const [connection, key, config] = [await getVaultConnection(), await loadVaultIntentsKey(), readVaultIntentsConfig()]
  if (!connection || !config) return notInReach
  if (!key) return keyNotReady
  // Stays outside the try: an event that fails validation must reach the outbox as a ValiError,
  // which gives it up. Caught below, it would become notInReach and be tried until it expires.
  const event = await buildEnvelope(intent, key)
  // The lifetime runs from emitted_at, not from the upload: with a ttlMs of 3,600,000, an event
  // emitted at 09:00 expires at 10:00.
  const expiresAt = new Date(Date.parse(event.emitted_at) + config.ttlMs).toISOString()
  const row = { eventId: event.event_id, envelope: textToBase64(JSON.stringify(event)), expiresAt }
  try {
    await createVaultClient(connection).intentsBatch(connection.accountId, [row])
    return delivered
  } catch (error) {
    return deliveryAfter(error)
  }
}
