import { hostOf } from '../lib/hostOf'
import { flag, record, text, type ValueOf } from '../lib/recordKinds'

export const trmnlConfigKey = 'dar-adarave-trmnl-config'
export const trmnlPushStateKey = 'dar-adarave-trmnl-push-state'
export const trmnlLastSyncedKey = 'dar-adarave-trmnl-last-synced'

export const trmnlConfigKind = record(
  {
    enabled: flag,
    webhookUrl: text,
    /** Sealed, where the browser can. */
    apiKey: text,
  },
  [],
  { enabled: false, webhookUrl: '', apiKey: '' },
)
export type TrmnlConfig = Required<ValueOf<typeof trmnlConfigKind>>

export const noTrmnl: TrmnlConfig = { enabled: false, webhookUrl: '', apiKey: '' }

/** Another server doesn't get the key of the one before. */
export function withWebhook(config: TrmnlConfig, webhookUrl: string): TrmnlConfig {
  const host = hostOf(config.webhookUrl)
  return { ...config, webhookUrl, apiKey: !host || host === hostOf(webhookUrl) ? config.apiKey : '' }
}

/** Whoever has the planner next must not appear on this display. */
export const trmnlEnding = { keys: [trmnlConfigKey, trmnlPushStateKey, trmnlLastSyncedKey] }
