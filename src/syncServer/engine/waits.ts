import { isFull } from '../../platform/textStore'
import { codeOf } from '../../sync/syncError'
import { VaultError, type VaultErrorCode } from '../client/vaultError'

// How long a direction rests after a failure. A server that is full, for one, still tells what is new.

export type Direction = 'push' | 'pull' | 'push of big rows'

type Reason = 'transport' | 'auth' | 'quota'

interface Wait {
  until: number
  strikes: number
  reason: Reason
}

const firstMs = 30_000
const longestMs: Record<Direction, number> = { push: 900_000, pull: 300_000, 'push of big rows': 900_000 }
/** After a refused login that is not the token's fault: something between device and server is set up wrongly. */
const authMs = 3_600_000

const usersTurn: VaultErrorCode[] = [
  'PASSPHRASE_REQUIRED',
  'KEY_MISMATCH',
  'ACCOUNT_ID_REQUIRED',
  'CREDENTIAL_INVALID',
  'TOKEN_LOST',
  'ENCRYPTION_UNAVAILABLE',
]

export const codeOfError = (error: unknown) => (error instanceof VaultError ? error.code : codeOf(error))

/** Whether nothing gets better by itself. */
export const isUsersTurn = (error: unknown) => error instanceof VaultError && usersTurn.includes(error.code)

function reasonOf(error: unknown): Reason | null {
  if (isUsersTurn(error) || isFull(error)) return null
  if (!(error instanceof VaultError)) return 'transport'
  if (error.code === 'QUOTA_EXCEEDED') return 'quota'
  return error.status === 401 ? 'auth' : 'transport'
}

export function createWaits(now: () => Date) {
  const waits = new Map<Direction, Wait>()

  return {
    /** What the direction still waits for. */
    of(direction: Direction): (Wait & { retryInMs: number }) | null {
      const wait = waits.get(direction)
      const retryInMs = (wait?.until ?? 0) - now().getTime()
      return wait && retryInMs > 0 ? { ...wait, retryInMs } : null
    },
    fail(direction: Direction, error: unknown): void {
      const reason = reasonOf(error)
      if (!reason) return
      const strikes = (waits.get(direction)?.strikes ?? 0) + 1
      const ms = reason === 'auth' ? authMs : Math.min(firstMs * 2 ** (strikes - 1), longestMs[direction])
      waits.set(direction, { until: now().getTime() + ms, strikes, reason })
    },
    succeed: (direction: Direction) => waits.delete(direction),
    /** The network is back. */
    cutShort(): void {
      for (const [direction, { reason }] of waits) if (reason === 'transport') waits.delete(direction)
    },
    forget: () => waits.clear(),
  }
}
