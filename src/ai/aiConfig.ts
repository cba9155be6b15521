import { flag, listOf, mapOf, record, text, type ValueOf } from '../lib/recordKinds'

// Which model the user asks, with whose key, and for what.

export const aiConfigKey = 'dar-adarave-ai-config'

/** Models without such a dial, one a line. Each device finds out for itself. */
export const temperatureRefusedKey = 'tolvane-ai-no-temperature'

export type AiProvider = 'openai' | 'openrouter' | 'anthropic' | 'gemini' | 'ollama' | 'custom'

export interface AiModel {
  id: string
  label: string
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

/** Whoever has the planner next asks by no account of others, and reads nothing that was written of their days. */
export const aiEnding = {
  keys: [
    aiConfigKey,
    temperatureRefusedKey,
    ...['morning-zelvo', 'evening-zelvo', 'mz-dismissed', 'ez-dismissed'].map(name => `dar-adarave-${name}`),
  ],
}
