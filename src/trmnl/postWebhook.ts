/*
 * Posts a payload to the configured webhook and reports the outcome as a PushAnswer, so that
 * callers read failures from a value instead of catching them. The request goes through the sync
 * module's webhookRequest first and straight to the address only as a fallback. The stored key is
 * unsealed just before sending.
 */
import { askWhetherOpen } from '../platform/ownRelay'
import { unseal } from '../platform/secrets'
import { hasShellNetwork, webhookRequest } from '../sync'
import type { TrmnlPayload } from './payload'
import type { TrmnlConfig } from './trmnlConfig'

export interface PushAnswer {
  success: boolean
  error?: string
  /**
   * Missing when no response came, which adviceOn takes for a network problem.
   */
  status?: number
  rateLimited?: boolean
  retryAfterSeconds?: number | null
}

/** Whole seconds, or the moment itself. */
function secondsOf(header: string | null | undefined, now: number): number | null {
  // '120' gives 120; a date 90.2 seconds ahead gives 91, and one already gone gives 0.
  if (!header) return null
  if (/^\d+$/.test(header)) return Number(header)
  const moment = Date.parse(header)
  return Number.isNaN(moment) ? null : Math.max(0, Math.ceil((moment - now) / 1000))
}

/** From a page that no server of ours serves: the display's server may let it in. */
async function askStraight(address: string, body: string, login?: string) {
  const response = await fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(login && { Authorization: login }) },
    body,
    signal: AbortSignal.timeout(60_000),
  })
  const { status, ok } = response
  return { status, ok, retryAfter: response.headers.get('Retry-After'), text: await response.text() }
}

async function ask(address: string, body: string, login?: string) {
  try {
    return await webhookRequest(address, body, login)
  } catch (error) {
    // A second attempt makes sense only from a page without the shell's network and without an
    // open relay; otherwise the first error stands.
    if (hasShellNetwork() || (await askWhetherOpen())) throw error
    return askStraight(address, body, login)
  }
}

function messageIn(text: string): string | undefined {
  try {
    // A body of `null` parses but can't be destructured; that error lands in the catch as well.
    const { message } = JSON.parse(text)
    return typeof message === 'string' ? message : undefined
  } catch {
    return undefined
  }
}

export async function postTrmnlWebhook(
  { webhookUrl, apiKey }: Pick<TrmnlConfig, 'webhookUrl' | 'apiKey'>,
  payload: TrmnlPayload,
): Promise<PushAnswer> {
  if (!webhookUrl) return { success: false, error: 'No webhook URL configured' }
  try {
    const key = await unseal(apiKey)
    const login = key ? `Bearer ${key}` : undefined
    const { status, ok, retryAfter, text } = await ask(webhookUrl, JSON.stringify({ merge_variables: payload }), login)
    if (ok) return { success: true }
    if (status !== 429) return { success: false, status, error: messageIn(text) ?? `HTTP ${status}` }
    const retryAfterSeconds = secondsOf(retryAfter, Date.now())
    return { success: false, status, error: 'Rate limited — try again later', rateLimited: true, retryAfterSeconds }
  } catch (error) {
    return { success: false, error: (error as Error).message || 'Network error' }
  }
}
