/*
 * Asks the configured provider for text, parsed JSON, a transcription or a model list, and can
 * test the connection. Text and recordings take one path: the config is checked, the key is
 * unsealed into a copy, and withAiRetry runs the request. Failures of a provider arrive as
 * AiError, whose status decides on another try.
 */
import i18n from 'i18next'
import { languageNames, resolveUiLanguage } from '../../core'
import { unseal } from '../../platform/secrets'
import { type AiConfig, isAiConfigured } from '../aiConfig'
import { chatRequest, readChatAnswer } from './chat'
import { parseJsonReply } from './jsonReply'
import { fetchModelList as askForModels } from './modelList'
import { AiError, askProvider } from './request'
import { withAiRetry } from './retry'
import { noteTemperatureRefused, refusesTemperature } from './temperature'
import { requestTranscription } from './transcription'

// What every feature asks a model with. Requests go straight from this device to the provider; each failure has words for
// the user.

export const currentAiLanguage = () => resolveUiLanguage(i18n.resolvedLanguage ?? i18n.language)

function aiLanguageLine(code: string): string {
  // A code without an entry stands for both names, so an unlisted "xx" gives "in xx" instead of
  // failing.
  const { english, native } = languageNames[code] ?? { english: code, native: code }
  const name = english === native ? english : `${english} (${native})`
  return `Write every user-facing sentence in ${name}. Keep any required JSON keys, ISO dates, HH:MM times and identifiers exactly as specified.`
}

/** With the key as the provider needs it. */
async function opened(config: AiConfig): Promise<AiConfig> {
  // A null here means that the key can't be read back, so the user is told before any request goes
  // out.
  const apiKey = await unseal(config.apiKey)
  if (apiKey === null) throw new AiError(i18n.t('ai.errors.keyLost'))
  return { ...config, apiKey }
}

async function openedForFeature(config: AiConfig): Promise<AiConfig> {
  // Checked before unsealing, so an incomplete config fails with its own words and sends nothing.
  if (!isAiConfigured(config)) throw new AiError(i18n.t('ai.errors.notConfigured'))
  return opened(config)
}

async function requestAiCompletion(system: string, user: string, config: AiConfig): Promise<string> {
  async function ask(temperature?: number) {
    const { failure, ...request } = chatRequest(config, { system, user }, temperature)
    return readChatAnswer(config, await askProvider(config, request, failure))
  }
  // Without an argument the temperature is undefined, and JSON leaves such a field out of the
  // request.
  if (refusesTemperature(config)) return ask()
  try {
    return await ask(0.3)
  } catch (error) {
    // Newer models have no such dial.
    if (!(error instanceof AiError && error.status === 400 && /temperature/i.test(error.message))) throw error
    // Noted before asking again, so if the second request fails too, the next round of withAiRetry
    // starts without the temperature.
    noteTemperatureRefused(config)
    return ask()
  }
}

/** The model's words, in the user's language. */
export async function callAi(
  systemPrompt: string,
  userPrompt: string,
  config: AiConfig,
  calledOff?: AbortSignal,
): Promise<string> {
  const open = await openedForFeature(config)
  const system = `${systemPrompt}\n\n${aiLanguageLine(currentAiLanguage())}`
  return withAiRetry(async () => {
    // Looked at before each attempt, so a call given up during a wait sends nothing more. The
    // usual abort error is no AiError, and withAiRetry passes it on at once.
    calledOff?.throwIfAborted()
    return requestAiCompletion(system, userPrompt, open)
  })
}

/** Whoever asks checks what the value holds. */
export const callAiForJson = async (...question: Parameters<typeof callAi>): Promise<unknown> =>
  parseJsonReply(await callAi(...question))

export async function transcribeAudio(recording: Blob, config: AiConfig, calledOff?: AbortSignal): Promise<string> {
  const open = await openedForFeature(config)
  return withAiRetry(async () => {
    calledOff?.throwIfAborted()
    return requestTranscription(recording, open)
  })
}

/** Also before AI is switched on. */
export const fetchModelList = async (config: AiConfig) => askForModels(await opened(config))

interface ConnectionTest {
  success: boolean
  message: string
  /** What to look at when the user's own Ollama doesn't answer. */
  ollamaHelp: string | null
}

export async function testAiConnection(config: AiConfig): Promise<ConnectionTest> {
  try {
    const system = 'Respond with exactly "Connection successful" and nothing else.'
    // Switched on in a copy alone, so that settings can be tried before AI is enabled.
    return { success: true, message: await callAi(system, 'Test', { ...config, enabled: true }), ollamaHelp: null }
  } catch (error) {
    const { message, status } = error as AiError
    // Status 0 means that no answer came, which calls for the connection hint; another Ollama
    // failure, such as a 404, shows its own message.
    const ollamaHelp =
      config.provider !== 'ollama' ? null : status === 0 ? i18n.t('settings.aiOllamaConnectionError') : message
    return { success: false, message, ollamaHelp }
  }
}
