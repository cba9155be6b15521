import { number, record, text } from '../lib/recordKinds'
import { readText, removeText, writeText } from '../platform/localStore'
import { seal, unseal } from '../platform/secrets'

// What the user has set for each way in which events travel. Light: every start reads it.

/** The settings of the event files on a WebDAV server. Folder and retention also hold for the other ways. */
export interface IntentConfig {
  webdavUrl: string
  username: string
  appPassword: string
  eventsPath: string
  /** In ms: how often the folder is looked into while the page is visible, and while it is hidden. */
  foregroundInterval: number
  backgroundInterval: number
  gcRetentionDays: number
  encryptionEnabled: boolean
}

/** The settings of the events on a sync server. */
interface VaultIntentsConfig {
  enabled: boolean
  pollIntervalMinutes: number
  /** How long the server keeps an event, in ms. */
  ttlMs: number
}

const minute = 60_000
const day = 24 * 60 * minute
const longestRetentionDays = 365

export const intentConfigKey = 'tolvane-intent-config'
export const vaultIntentsConfigKey = 'tolvane-db-intents-config'
export const icloudIntentsKey = 'tolvane-icloud-intents-enabled'
/** Up to where the sync server's events were handled. */
export const vaultCursorKey = 'tolvane-db-intent-cursor'
export const directAccessIntentsKey = 'tolvane-direct-access-intents-enabled'

export const defaultIntentConfig: IntentConfig = {
  webdavUrl: '',
  username: '',
  appPassword: '',
  eventsPath: '/ZELVO/events/',
  foregroundInterval: 2 * minute,
  backgroundInterval: 15 * minute,
  gcRetentionDays: 30,
  encryptionEnabled: false,
}

export const defaultVaultConfig: VaultIntentsConfig = { enabled: false, pollIntervalMinutes: 2, ttlMs: 30 * day }

const positive = (value: unknown) => (Number(value) > 0 ? number(value) : undefined)
const isOn = (value: unknown) => value === true

const configKind = record({
  webdavUrl: text,
  username: text,
  appPassword: text,
  eventsPath: (value: unknown) => text(value) || undefined,
  foregroundInterval: positive,
  backgroundInterval: positive,
  gcRetentionDays: positive,
  encryptionEnabled: isOn,
})
const vaultKind = record({ enabled: isOn, pollIntervalMinutes: positive, ttlMs: positive })

function read<Value>(key: string, kind: (value: unknown) => Partial<Value> | undefined, defaults: Value): Value | null {
  try {
    const stored = kind(JSON.parse(readText(key) ?? 'null'))
    return stored ? { ...defaults, ...stored } : null
  } catch {
    return null
  }
}

/** With the password as it is stored. */
export const readStoredIntentConfig = () => read(intentConfigKey, configKind, defaultIntentConfig)

/** Without the password when the browser has lost the key to it. */
export async function readIntentConfig(): Promise<IntentConfig | null> {
  const config = readStoredIntentConfig()
  return config && { ...config, appPassword: (await unseal(config.appPassword)) ?? '' }
}

export const hasWebdavLogin = (config: IntentConfig | null): config is IntentConfig =>
  Boolean(config?.webdavUrl && config.username && config.appPassword)

/** Settings that name no server at all are forgotten. */
export async function saveIntentConfig(config: IntentConfig | null): Promise<void> {
  if (!config || !(config.webdavUrl || config.username || config.appPassword)) return removeText(intentConfigKey)
  writeText(intentConfigKey, JSON.stringify({ ...config, appPassword: await seal(config.appPassword) }))
}

/** The path of the events folder, without a slash at either end. */
export const eventsFolder = (config: IntentConfig | null) =>
  (config ?? defaultIntentConfig).eventsPath.replace(/^\/+|\/+$/g, '')

/** How long an event counts. */
export const intentRetentionMs = (config = readStoredIntentConfig()) =>
  Math.min(config?.gcRetentionDays ?? defaultIntentConfig.gcRetentionDays, longestRetentionDays) * day

export const readVaultIntentsConfig = () => read(vaultIntentsConfigKey, vaultKind, defaultVaultConfig)

export function saveVaultIntentsConfig(config: VaultIntentsConfig | null): void {
  if (config) writeText(vaultIntentsConfigKey, JSON.stringify(config))
  else removeText(vaultIntentsConfigKey)
}

function createSwitch(key: string) {
  return {
    isOn: () => readText(key) === 'true',
    set(on: boolean): void {
      if (on) writeText(key, 'true')
      else removeText(key)
    },
  }
}
const icloud = createSwitch(icloudIntentsKey)
const directAccess = createSwitch(directAccessIntentsKey)
export const isIcloudIntentsEnabled = icloud.isOn
export const setIcloudIntentsEnabled = icloud.set
export const isDirectAccessIntentsEnabled = directAccess.isOn
export const setDirectAccessIntentsEnabled = directAccess.set
