import { hostOf } from '../lib/hostOf'
import type { AiConfig, AiModel, AiProvider } from './aiConfig'

// Who can be asked, and how the user changes from one to another.

/** In the order in which they are shown. */
export const aiProviderLabels: Record<AiProvider, string> = {
  openai: 'OpenAI',
  openrouter: 'OpenRouter',
  anthropic: 'Anthropic',
  gemini: 'Google Gemini',
  ollama: 'Ollama (Local)',
  custom: 'Custom (OpenAI-compatible)',
}

/** Who can also turn a recording into words. */
export const supportsTranscription = ({ provider }: Pick<AiConfig, 'provider'>) =>
  provider === 'openai' || provider === 'custom' || provider === 'gemini'

const model = (id: string, label: string): AiModel => ({ id, label })

/** The first of each list is the one to begin with. */
export const aiModelCatalog: Record<AiProvider, AiModel[]> = {
  openai: [model('gpt-6-luna', 'GPT-6 Luna')],
  openrouter: [
    model('openai/gpt-6-luna', 'GPT-6 Luna'),
    model('anthropic/claude-haiku-4.5', 'Claude Haiku 4.5'),
    model('anthropic/claude-sonnet-5.5', 'Claude Sonnet 5.5'),
    model('google/gemini-3.5-flash-lite', 'Gemini 3.5 Flash Lite'),
    model('meta-llama/llama-3.3-70b-instruct', 'Llama 3.3 70B'),
  ],
  anthropic: [
    model('claude-sonnet-5-5', 'Claude Sonnet 5.5'),
    model('claude-haiku-4-5', 'Claude Haiku 4.5'),
    model('claude-opus-5-5', 'Claude Opus 5.5'),
    model('claude-fable-5-1', 'Claude Fable 5.1'),
  ],
  gemini: [
    model('gemini-3.5-flash-lite', 'Gemini 3.5 Flash Lite'),
    model('gemini-3.8-flash', 'Gemini 3.8 Flash'),
    model('gemini-2.5-flash-lite', 'Gemini 2.5 Flash Lite'),
  ],
  ollama: [model('llama3.2', 'Llama 3.2'), model('mistral', 'Mistral'), model('gemma2', 'Gemma 2')],
  custom: [],
}

/** Each provider keeps its own key and address: another one never gets them. */
export function withProvider(config: AiConfig, provider: AiProvider): AiConfig {
  const { apiKey, baseUrl, accounts } = config
  const kept = { ...accounts, [config.provider]: { apiKey, baseUrl } }
  return {
    ...config,
    provider,
    apiKey: kept[provider]?.apiKey ?? '',
    baseUrl: kept[provider]?.baseUrl ?? '',
    model: aiModelCatalog[provider][0]?.id ?? config.model,
    accounts: kept,
  }
}

/** Another server doesn't get the key of the one before. */
export function withBaseUrl(config: AiConfig, baseUrl: string): AiConfig {
  const host = hostOf(config.baseUrl)
  return { ...config, baseUrl, apiKey: !host || host === hostOf(baseUrl) ? config.apiKey : '' }
}

/** What is typed for one provider or server stays with it, though sealing takes a moment in which another may be chosen. */
export function withApiKey(config: AiConfig, typedFor: AiConfig, apiKey: string): AiConfig {
  const { provider, baseUrl } = typedFor
  if (config.provider !== provider)
    return { ...config, accounts: { ...config.accounts, [provider]: { apiKey, baseUrl } } }
  return hostOf(config.baseUrl) === hostOf(baseUrl) ? { ...config, apiKey } : config
}
