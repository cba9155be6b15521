/*
 * Seals intent events, opens them again and gives the names by which they are recognised. Sealing
 * draws a new salt, asks the caller's keyForSalt for the key that belongs to it, and encrypts
 * action and payload as one JSON text. Salt and IV stand readable in the envelope, so that opening
 * can get the same key again. What comes out is joined with the header and parsed as a plain
 * event. A failure to open is a WrongKeyError, a wrong form a MalformedEnvelopeError.
 */
import * as v from 'valibot'
import { fromBase64, toBase64 } from '../../lib/base64'
import { isMap } from '../../lib/isMap'
import { deriveSealKey, openBytes, randomBytes, sealBytes } from '../../lib/sealing'
import { eventKeyLabel, ownAppId, schemaVersion } from '../protocol'
import { newIntentEventId, saltForm } from './eventIds'
import {
  EncryptedEnvelopeSchema,
  type EncryptedIntentEvent,
  type IntentDraft,
  type IntentEvent,
  parseIntentEvent,
} from './schemas'

// Events that only those with the sync passphrase can read. Their header stays readable, so that they find their way.

type Bytes = Uint8Array<ArrayBuffer>

/**
 * Bound to saltForm, which asks for exactly 16 bytes: with another length the parse at the end of
 * sealing would fail.
 */
const saltLength = 16
/**
 * Where the output of sealBytes is cut: the IV comes first, the ciphertext after it.
 */
const ivLength = 12

/** Gives the key of one event by the event's own salt. */
export type KeyForSalt = (salt: Bytes) => Promise<CryptoKey>

// The log tells them apart by their names.

export class WrongKeyError extends Error {
  override readonly name = 'WrongKeyError'
  constructor(message = 'decryption failed: wrong key or corrupted ciphertext') {
    super(message)
  }
}

/**
 * Not exported, so other modules can't use instanceof and have only the name to go by.
 */
class MalformedEnvelopeError extends Error {
  override readonly name = 'MalformedEnvelopeError'
}

export const deriveIntentEventKey = (rootKey: CryptoKey, salt: Bytes) => deriveSealKey(rootKey, eventKeyLabel, salt)

/**
 * Looks at the flag alone; salt, IV and the rest may still be missing or malformed.
 */
export const isSealedEvent = (value: unknown): value is Record<string, unknown> =>
  isMap(value) && value.encrypted === true

/** The salt of an encrypted event, in its one spelling. */
export const sealOf = (value: unknown): string | undefined =>
  isSealedEvent(value) && saltForm.test(String(value.salt)) ? toBase64(fromBase64(String(value.salt))) : undefined

/** All by which an event is known: whoever brings it can give it another id and time, but no other seal. */
export const namesOf = (value: unknown): string[] =>
  [isMap(value) ? value.event_id : null, sealOf(value)].filter(name => typeof name === 'string')

/**
 * Gives an empty object for a field that is absent or no string, so that spreading it adds no key.
 * Fields copied this way can be read without the key, though the payload holds them too.
 */
const textOf = (payload: unknown, field: string) =>
  isMap(payload) && typeof payload[field] === 'string' ? { [field]: payload[field] } : {}

export async function encryptIntentEnvelope(
  { action, payload, emittedBy = ownAppId, emittedAt = new Date(), eventId = newIntentEventId(emittedAt) }: IntentDraft,
  keyForSalt: KeyForSalt,
): Promise<EncryptedIntentEvent> {
  // Has to be drawn before the key, which is derived from it.
  const salt = randomBytes(saltLength)
  const text = new TextEncoder().encode(JSON.stringify({ action, payload }))
  const sealed = await sealBytes(await keyForSalt(salt), text)
  return v.parse(EncryptedEnvelopeSchema, {
    schema_version: schemaVersion,
    event_id: eventId,
    emitted_at: emittedAt.toISOString(),
    emitted_by: emittedBy,
    encrypted: true,
    salt: toBase64(salt),
    iv: toBase64(sealed.subarray(0, ivLength)),
    payload_ciphertext: toBase64(sealed.subarray(ivLength)),
    ...textOf(payload, 'source_app'),
    ...textOf(payload, 'source_entity_id'),
    ...textOf(payload, 'due'),
  })
}

/**
 * Puts IV and ciphertext together again in the order in which sealBytes gave them.
 */
async function openContent({ iv, payload_ciphertext }: EncryptedIntentEvent, key: CryptoKey): Promise<string> {
  try {
    return new TextDecoder().decode(
      await openBytes(key, Uint8Array.from([...fromBase64(iv), ...fromBase64(payload_ciphertext)])),
    )
  } catch {
    // Takes in every failure of the block above, that of decoding the base64 included. A failure
    // of keyForSalt is not among them, as the caller awaits the key beforehand.
    throw new WrongKeyError()
  }
}

export async function decryptIntentEnvelope(value: unknown, keyForSalt: KeyForSalt): Promise<IntentEvent> {
  const envelope = v.safeParse(EncryptedEnvelopeSchema, value)
  if (!envelope.success) {
    throw new MalformedEnvelopeError(`invalid encrypted envelope: ${envelope.issues[0].message}`)
  }
  // Only these header fields go on: the strict plain schema would refuse the encrypted flag, the
  // salt or a readable due value.
  const { schema_version, event_id, emitted_at, emitted_by, salt } = envelope.output
  const text = await openContent(envelope.output, await keyForSalt(fromBase64(salt)))
  let content: unknown
  try {
    content = JSON.parse(text)
  } catch {
    throw new MalformedEnvelopeError('decrypted payload is not valid JSON')
  }
  try {
    // Content that is no map adds nothing, so the event lacks its action and the parse fails.
    return parseIntentEvent({ schema_version, event_id, emitted_at, emitted_by, ...(isMap(content) && content) })
  } catch (cause) {
    throw new MalformedEnvelopeError(`invalid decrypted envelope: ${(cause as Error).message}`, { cause })
  }
}
