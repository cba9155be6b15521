import type { MissingRelayKey } from '../platform/ownRelay'
import { isFull } from '../platform/textStore'

/** Each is also the name of a text: `sync.errors.` and the code. */
export type SyncErrorCode =
  | 'PASSPHRASE_REQUIRED'
  | 'KEY_MISMATCH'
  | 'ENCRYPTION_UNAVAILABLE'
  | 'APP_ID_MISMATCH'
  | 'SCHEMA_FORWARD_INCOMPATIBLE'
  | 'PRECONDITION_FAILED'
  | 'FORBIDDEN'
  | 'AUTH_FAILURE'
  | 'WRONG_ADDRESS'
  | 'LOCKED'
  | 'QUOTA_EXCEEDED'
  | 'DEVICE_FULL'
  | 'NO_BACKUP'
  | 'NETWORK_ERROR'
  | RelayRefusal

/** This page's own server asks no other one for it. */
export type RelayRefusal = `RELAY_${Uppercase<MissingRelayKey>}`

export const isRelayRefusal = (code = ''): code is RelayRefusal => code.startsWith('RELAY_')

/**
 * Why the planner could not be brought together with a file or a server. The message is for the console and for tests
 * of a connection.
 */
export class SyncError extends Error {
  readonly code: SyncErrorCode

  constructor(code: SyncErrorCode, message: string, options?: ErrorOptions) {
    super(message, options)
    this.code = code
  }
}

export function codeOf(error: unknown): SyncErrorCode {
  if (error instanceof SyncError) return error.code
  return isFull(error) ? 'DEVICE_FULL' : 'NETWORK_ERROR'
}
