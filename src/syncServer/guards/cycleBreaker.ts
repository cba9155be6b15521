// Keeps a device from asking a server again and again that fails.

const failureWaits = { baseMs: 2000, maxMs: 60_000 }
const rateLimitWaits = { baseMs: 15_000, maxMs: 300_000 }

interface Backoff {
  /** How often it has failed before. */
  attempt: number
  baseMs: number
  maxMs: number
  random(): number
}

/** Doubles with each attempt, and differs between devices that were all cut off at once. */
export function jitteredBackoff({ attempt, baseMs, maxMs, random }: Backoff): number {
  const longest = Math.min(maxMs, baseMs * 2 ** attempt)
  return Math.floor(longest / 2 + (random() * longest) / 2)
}

export const isRateLimitError = (error: unknown): boolean => {
  const { status, message } = (error ?? {}) as { status?: unknown; message?: unknown }
  return status === 429 || /\b429\b/.test(String(message ?? ''))
}

type BrakeReason = 'error' | 'rate-limited'

export function createCycleBreaker({ now = Date.now, random = Math.random } = {}) {
  const rest = { failures: 0, cooldownUntil: 0, reason: null as BrakeReason | null }
  let state = rest
  return {
    beforeCycle() {
      const waitMs = state.cooldownUntil - now()
      return waitMs > 0 ? { allowed: false as const, waitMs, reason: state.reason } : { allowed: true as const }
    },
    onSuccess(): void {
      state = rest
    },
    /** Answers how long to wait, in ms. */
    onFailure(error: unknown): number {
      const isRateLimited = isRateLimitError(error)
      const waits = isRateLimited ? rateLimitWaits : failureWaits
      const delay = jitteredBackoff({ attempt: state.failures, ...waits, random })
      state = {
        failures: state.failures + 1,
        cooldownUntil: Math.max(state.cooldownUntil, now() + delay),
        reason: isRateLimited ? 'rate-limited' : 'error',
      }
      return delay
    },
    getState: () => state,
  }
}
