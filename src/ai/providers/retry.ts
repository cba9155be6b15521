/*
 * Repeats a request after failures that may pass, up to four attempts in all.
 */
import { presentConsent } from '../consent'
import { AiError } from './request'

const passing = new Set([0, 429, 500, 502, 503, 504, 529])
const waits = [1000, 2000, 4000]
/** Nobody waits longer for one answer. */
const longestWaitMs = 60_000

const isPassing = ({ status, message }: AiError) =>
  (status !== undefined && passing.has(status)) || /overloaded/i.test(message)

/** Tries again what may go by itself. */
export async function withAiRetry<Answer>(request: () => Promise<Answer>): Promise<Answer> {
  const consent = presentConsent()
  for (const ms of waits) {
    try {
      return await request()
    } catch (error) {
      // A longer wait asked for by the provider replaces the planned one, but beyond a minute the
      // error is passed on at once.
      if (!(error instanceof AiError && isPassing(error)) || (error.retryAfterMs ?? 0) > longestWaitMs) throw error
      await new Promise(resolve => setTimeout(resolve, Math.max(ms, error.retryAfterMs ?? 0)))
      // Consent withdrawn during the wait ends the attempts with the last error.
      if (consent.aborted) throw error
    }
  }
  // The last attempt; its error goes to the caller.
  return request()
}
