import { flag, listOf, mapOf, record, text, type ValueOf } from '../lib/recordKinds'

// Which model the user asks, with whose key, and for what.

export const aiProviderLabels = {
  openai: 'OpenAI',
  openrouter: 'OpenRouter',
  anthropic: 'Anthropic',
  gemini: 'Google Gemini',
  ollama: 'Ollama (Local)',
  custom: 'Custom (OpenAI-compatible)',
} as const
export type AiProvider = keyof typeof aiProviderLabels

export interface AiModel {
  id: string
  label: string
}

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

export const aiFeatures = [
  'voiceTaskInput',
  'morningSummary',
  'eveningReflection',
  'weeklySummary',
  'smartScheduling',
  'durationEstimate',
  'frameNudge',
  'aiReschedule',
  'aiSubtasks',
] as const
export type AiFeature = (typeof aiFeatures)[number]

const accountKind = record({ apiKey: text, baseUrl: text })

export const aiConfigKind = record({
  enabled: flag,
  provider: text<AiProvider>,
  /** Sealed, where the browser can. */
  apiKey: text,
  model: text,
  /** Of a server of the user's own. */
  baseUrl: text,
  features: mapOf(flag),
  /** By provider what it was asked for last. */
  modelLists: mapOf(listOf<AiModel>(record({ id: text, label: text }, ['id', 'label']))),
  /** Key and address of the providers that aren't chosen now. */
  accounts: mapOf(accountKind),
})

export interface AiConfig extends ValueOf<typeof aiConfigKind> {
  enabled: boolean
  provider: AiProvider
  apiKey: string
  model: string
  baseUrl: string
  features: Record<string, boolean>
}

export const defaultAiConfig: AiConfig = {
  enabled: false,
  provider: 'openai',
  apiKey: '',
  model: 'gpt-6-luna',
  baseUrl: '',
  features: Object.fromEntries(aiFeatures.map(feature => [feature, true])),
}

/** Completes what is stored, also by older versions. */
export const withAiDefaults = (stored: Partial<AiConfig>): AiConfig => ({
  ...defaultAiConfig,
  ...stored,
  features: { ...defaultAiConfig.features, ...stored.features },
})

/** A server of the user's own needs no key, but for "custom" an address. */
export const isAiConfigured = ({ enabled, provider, apiKey, baseUrl }: AiConfig) =>
  enabled && (provider === 'ollama' || Boolean(provider === 'custom' ? baseUrl : apiKey))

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

const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).host : '')

/** Another server doesn't get the key of the one before. */
export const withBaseUrl = (config: AiConfig, baseUrl: string): AiConfig => ({
  ...config,
  baseUrl,
  apiKey: hostOf(baseUrl) === hostOf(config.baseUrl) ? config.apiKey : '',
})
