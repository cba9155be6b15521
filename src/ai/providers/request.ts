import i18n from 'i18next'
import type { AiConfig, AiProvider } from '../aiConfig'
import { aiProviderLabels } from '../aiProviders'

/** What went wrong, in words for the user. */
export class AiError extends Error {
  constructor(
    message: string,
    /** Of an answer that is a refusal; 0 when no answer came. */
    readonly status?: number,
    /** How long the provider wants to be left alone. */
    readonly retryAfterMs?: number,
  ) {
    super(message)
  }
}

/** A model on a machine of the user's own may have to be loaded first. */
const patience = (provider: AiProvider) => (provider === 'ollama' || provider === 'custom' ? 600_000 : 120_000)

export const labelOf = (provider: string) => (aiProviderLabels as Record<string, string>)[provider] ?? provider

export const unexpectedFormat = (provider: AiProvider) =>
  new AiError(i18n.t('ai.errors.unexpectedFormat', { provider: labelOf(provider) }))

interface AiRequest {
  address: string
  headers?: Record<string, string>
  /** Sent as JSON, unless it is a form. */
  body?: object
}

interface ToldError {
  code?: unknown
  message?: unknown
}

/** Some tell of an error with status 200, too: in place of the answer, or beside half a sentence. */
function errorIn(answer: unknown): ToldError | string | undefined {
  const { error, choices } = (answer ?? {}) as {
    error?: ToldError | string
    choices?: { error?: ToldError; finish_reason?: unknown }[]
  }
  const choice = choices?.[0]
  return error ?? choice?.error ?? (choice?.finish_reason === 'error' ? {} : undefined)
}

const retryAfter = (header: string | null) => (Number(header) > 0 ? Number(header) * 1000 : undefined)

/** The answered JSON. Fails with the provider's own words, or with `failure` and the status. */
export async function askProvider(
  { provider, apiKey }: Pick<AiConfig, 'provider' | 'apiKey'>,
  { address, headers, body }: AiRequest,
  failure?: string,
): Promise<unknown> {
  const isForm = body instanceof FormData
  const signal = AbortSignal.timeout(patience(provider))
  try {
    const response = await fetch(address, {
      method: body ? 'POST' : 'GET',
      headers: { ...(body && !isForm && { 'Content-Type': 'application/json' }), ...headers },
      body: body && (isForm ? body : JSON.stringify(body)),
      signal,
    })
    const answer = await response.json().catch(error => {
      if (signal.aborted || response.ok) throw error
    })
    const error = errorIn(answer)
    if (response.ok && !error) return answer
    const told = typeof error === 'string' ? { message: error } : error
    const status = response.ok ? Number(told?.code) || 502 : response.status
    const unexplained = failure ? `${failure}: ${status}` : `HTTP ${status}`
    const message = typeof told?.message === 'string' && told.message ? told.message : unexplained
    // Some repeat the key that they refuse.
    const safe = apiKey ? message.replaceAll(apiKey, '…') : message
    throw new AiError(
      status === 401 ? i18n.t('ai.errors.keyRefused', { message: safe }) : safe,
      status,
      retryAfter(response.headers.get('Retry-After')),
    )
  } catch (error) {
    if (error instanceof AiError) throw error
    // Answered already, so asking again would cost twice.
    if (error instanceof SyntaxError) throw unexpectedFormat(provider)
    if (signal.aborted) throw new AiError(i18n.t('ai.errors.tookTooLong', { provider: labelOf(provider) }))
    throw new AiError(i18n.t('ai.errors.notReached', { provider: labelOf(provider) }), 0)
  }
}
