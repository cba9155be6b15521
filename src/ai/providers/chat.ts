import i18n from 'i18next'
import { outsideServices } from '../../platform/outsideServices'
import type { AiConfig, AiProvider } from '../aiConfig'
import { AiError, labelOf, unexpectedFormat } from './request'

// How each provider is asked, and where its answer stands.

export const ollamaAddress = 'http://localhost:11434'

/** A half-typed address would be one of the server that shows the page. */
function ownServer(address: string): string {
  if (!/^https?:\/\/[^/]/i.test(address) || !URL.canParse(address)) {
    throw new AiError(i18n.t('ai.errors.addressStart'))
  }
  return address.replace(/\/+$/, '')
}

/** What all requests to the provider begin with. */
export function aiProviderBaseUrl({ provider, baseUrl }: AiConfig): string {
  const addresses: Record<AiProvider, () => string> = {
    openai: () => `${outsideServices.openai}/v1`,
    openrouter: () => `${outsideServices.openrouter}/api/v1`,
    anthropic: () => `${outsideServices.anthropic}/v1`,
    gemini: () => `${outsideServices.gemini}/v1beta`,
    ollama: () => ownServer(baseUrl.trim() || ollamaAddress),
    custom: () => ownServer(baseUrl.trim()),
  }
  const address = addresses[provider]
  if (!address) throw new AiError(`Unknown provider: ${provider}`)
  return address()
}

const publicAddress = import.meta.env.VITE_PUBLIC_WEB_ADDRESS

/** `apiKey` is open here. */
export function authorization({ provider, apiKey }: AiConfig): Record<string, string> {
  if (provider === 'anthropic') {
    return {
      'x-api-key': apiKey,
      'anthropic-version': '2023-06-01',
      'anthropic-dangerous-direct-browser-access': 'true',
    }
  }
  if (provider === 'gemini') return { 'x-goog-api-key': apiKey }
  return {
    ...(apiKey && provider !== 'ollama' && { Authorization: `Bearer ${apiKey}` }),
    ...(provider === 'openrouter' && publicAddress && { 'HTTP-Referer': publicAddress }),
  }
}

interface Prompts {
  system: string
  user: string
}

interface ChatFormat {
  path(model: string): string
  body(model: string, prompts: Prompts, temperature?: number): object
  read(answer: unknown): { text?: string; end?: string }
  /** What is said of a refusal without words. */
  failure(provider: AiProvider): string
}

// biome-ignore lint/suspicious/noExplicitAny: answers of other programs, read by optional steps alone
type Answer = any

const messages = ({ system, user }: Prompts) => [
  { role: 'system', content: system },
  { role: 'user', content: user },
]

/** What Ollama has room for by itself, in tokens. */
const usualRoom = 4096

const bytesOf = (text: string) => new TextEncoder().encode(text).length

/**
 * Room for question and answer, where the usual one may be too small: else Ollama drops the beginning. In doubled steps,
 * as it loads the model anew for each other size. A token has about three bytes, and what is said of the user's plans can
 * be twice as long as they are.
 */
function ollamaRoom({ system, user }: Prompts) {
  const tokens = bytesOf(system) / 3 + bytesOf(user)
  return tokens > usualRoom ? { options: { num_ctx: 2 ** Math.ceil(Math.log2(tokens)) } } : {}
}

const openAiFormat: ChatFormat = {
  path: () => '/chat/completions',
  body: (model, prompts, temperature) => ({ model, messages: messages(prompts), temperature }),
  read(answer: Answer) {
    const choice = answer?.choices?.[0]
    return {
      text: choice?.message?.content ?? undefined,
      end: choice?.message?.refusal ? 'refusal' : choice?.finish_reason,
    }
  },
  failure: provider => `${labelOf(provider)} API error`,
}

const isText = (part: Answer) => typeof part?.text === 'string'
const joined = (parts: Answer[]) =>
  parts.some(isText)
    ? parts
        .filter(isText)
        .map(part => part.text)
        .join('')
    : undefined

const formats: Record<AiProvider, ChatFormat> = {
  openai: openAiFormat,
  openrouter: openAiFormat,
  custom: openAiFormat,
  anthropic: {
    path: () => '/messages',
    // Thoughts count into it, too.
    body: (model, { system, user }) => ({
      model,
      max_tokens: 16_000,
      system,
      messages: [{ role: 'user', content: user }],
    }),
    read: (answer: Answer) => ({
      text: joined([answer?.content].flat().filter(block => block?.type === 'text')),
      end: answer?.stop_reason,
    }),
    failure: () => 'Anthropic API error',
  },
  gemini: {
    path: model => `/models/${model}:generateContent`,
    body: (_, { system, user }, temperature) => ({
      systemInstruction: { parts: [{ text: system }] },
      contents: [{ parts: [{ text: user }] }],
      generationConfig: { temperature },
    }),
    read: (answer: Answer) => ({
      text: joined([answer?.candidates?.[0]?.content?.parts].flat().filter(part => !part?.thought)),
      end: answer?.promptFeedback?.blockReason ? 'refusal' : answer?.candidates?.[0]?.finishReason,
    }),
    failure: () => 'Gemini API error',
  },
  ollama: {
    path: () => '/api/chat',
    body: (model, prompts) => ({ model, messages: messages(prompts), stream: false, ...ollamaRoom(prompts) }),
    read: (answer: Answer) => ({ text: answer?.message?.content, end: answer?.done_reason }),
    failure: () => 'Ollama error',
  },
}

export function chatRequest(config: AiConfig, prompts: Prompts, temperature?: number) {
  const address = aiProviderBaseUrl(config)
  const { path, body, failure } = formats[config.provider]
  return {
    address: address + path(config.model),
    headers: authorization(config),
    body: body(config.model, prompts, temperature),
    failure: failure(config.provider),
  }
}

const cutOff = /^(length|max_tokens|model_context_window_exceeded)$/i
const refused = /^(content_filter|refusal|safety|recitation|blocklist|prohibited_content|spii|language|other)$/i

/** Half a sentence is no answer, and neither is a refusal. Silence is one to whoever has sent a recording. */
export function readWords({ provider }: AiConfig, answer: unknown): string {
  const { text, end = '' } = formats[provider].read(answer)
  if (refused.test(end)) throw new AiError(i18n.t('ai.errors.declined'))
  if (cutOff.test(end)) throw new AiError(i18n.t('ai.errors.cutOff'))
  if (typeof text !== 'string') throw unexpectedFormat(provider)
  return text
}

export function readChatAnswer(config: AiConfig, answer: unknown): string {
  // Models on the user's own machine think aloud, and some don't say where they begin to.
  const said = readWords(config, answer)
    .replace(/^[\s\S]*?<\/think>/i, '')
    .trim()
  if (!said) throw unexpectedFormat(config.provider)
  return said
}
