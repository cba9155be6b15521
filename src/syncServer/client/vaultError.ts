import { isMap } from '../../lib/isMap'

/** But for the first two, each is also the name of a text: `sync.errors.` and the code. */
export type VaultErrorCode =
  | 'VAULT_ERROR'
  | 'RATE_LIMITED'
  | 'ACCOUNT_ID_REQUIRED'
  | 'CREDENTIAL_INVALID'
  | 'TOKEN_LOST'
  | 'QUOTA_EXCEEDED'
  | 'ENCRYPTION_UNAVAILABLE'
  | 'PASSPHRASE_REQUIRED'
  | 'KEY_MISMATCH'
  | 'VERIFIER_UNSUPPORTED'
  | 'ROW_DECRYPT_FAILED'

/** What is full. The numbers are in its own unit, bytes or rows. */
interface Quota {
  quota: string
  limit: number
  used: number
  requested: number
}

interface Details extends ErrorOptions {
  /** The status of the server's answer; undefined when there was none. */
  status?: number
  quota?: Quota
  retryInMs?: number
}

export class VaultError extends Error {
  override readonly name = 'VaultError'
  readonly status?: number
  readonly quota?: Quota
  readonly retryInMs?: number

  constructor(
    readonly code: VaultErrorCode,
    message: string,
    { status, quota, retryInMs, ...options }: Details = {},
  ) {
    super(message, options)
    this.status = status
    this.quota = quota
    this.retryInMs = retryInMs
  }
}

function readQuota(status: number, body: unknown): Quota | undefined {
  if (![413, 429].includes(status) || !isMap(body) || body.error !== 'quota exceeded') return undefined
  const { quota, limit, used, requested } = body
  const isComplete = quota && typeof quota === 'string' && [limit, used, requested].every(Number.isFinite)
  return isComplete ? ({ quota, limit, used, requested } as Quota) : undefined
}

/** What the server's refusal means. `wording` names the request. */
export function refusalOf(wording: string, status: number, body: unknown): VaultError {
  const failed = `${wording} failed: ${status}`
  if (status === 401 && isMap(body) && body.error === 'invalid credential') {
    return new VaultError('CREDENTIAL_INVALID', `${failed} — the server rejected this device's credential`, { status })
  }
  const quota = readQuota(status, body)
  if (!quota) return new VaultError('VAULT_ERROR', failed, { status })
  const amounts = `(${quota.used} of ${quota.limit}, requested ${quota.requested})`
  return new VaultError('QUOTA_EXCEEDED', `${failed} — ${quota.quota} quota exceeded ${amounts}`, { status, quota })
}
