import { isMap } from '../lib/isMap'
import { type CloudSyncConfig, defaultSyncFolder, withFolder } from '../sync'
import { autoBackupConfigKey } from './backupConfig'
import type { StoredTexts } from './backupMembers'
import { isOwnSetting, withoutSecrets } from './backupSecrets'
import { parseMap } from './parseStored'
import { aiConfigKey } from './restoredAiConfig'

// A backup may be anybody's, and each change of the plans would go where it says. What sends them comes back switched off,
// unless this device sends to the same place already.

interface Sender {
  key: string
  /** Of what stands under the key. */
  part?: string
}

const senders = {
  cloudSync: { key: 'dar-adarave-cloud-sync-config' },
  remoteBackups: { key: autoBackupConfigKey, part: 'remote' },
  trmnl: { key: 'dar-adarave-trmnl-config' },
} satisfies Record<string, Sender>

const placeFields = ['provider', 'nextcloudUrl', 'webdavUrl', 'username', 'syncFolder', 'webhookUrl']

type Config = Record<string, unknown>

export const isSamePlace = (config: Config, own: Config) =>
  placeFields.every(field => isOwnSetting(config[field], own[field]))

function configOf(texts: StoredTexts, sender: Sender): Config {
  const { key, part } = sender
  const whole = parseMap(texts[key])
  const config = part ? whole[part] : whole
  if (!isMap(config)) return {}
  // Switched off, an earlier version's settings would no longer tell which folder they mean.
  return sender === senders.cloudSync ? withFolder(config as Partial<CloudSyncConfig>) : config
}

/** Backups lie beside the synced file: who names its folder names theirs. */
function areBackupsMoved(texts: StoredTexts, stored: StoredTexts): boolean {
  const [folder, own] = [texts, stored].map(of => configOf(of, senders.cloudSync).syncFolder || defaultSyncFolder)
  return senders.cloudSync.key in texts && folder !== own
}

/** With the backups of this device, if they would lie elsewhere from now on. */
export const withMovedBackups = (texts: StoredTexts, stored: StoredTexts): StoredTexts =>
  stored[autoBackupConfigKey] && areBackupsMoved(texts, stored)
    ? { [autoBackupConfigKey]: stored[autoBackupConfigKey], ...texts }
    : texts

/** Address, user and folder stay in their fields; a login comes from this device alone. */
export function withKnownPlaces(texts: StoredTexts, stored: StoredTexts): StoredTexts {
  const moved = areBackupsMoved(texts, stored) && senders.remoteBackups
  const known = Object.values<Sender>(senders).flatMap(sender => {
    const { key, part } = sender
    const [config, own] = [configOf(texts, sender), configOf(stored, sender)]
    if (Object.keys(config).length === 0) return []
    const settled = parseMap(withoutSecrets(JSON.stringify(config)))
    // Where it sends already, a file may not have it send what others can read, either.
    if (own.enabled && isSamePlace(config, own) && sender !== moved) settled.encryptionEnabled = own.encryptionEnabled
    else if (settled.enabled) settled.enabled = false
    return [[key, JSON.stringify(part ? { ...parseMap(texts[key]), [part]: settled } : settled)]]
  })
  return { ...texts, ...Object.fromEntries(known) }
}

const toldOf = { ...senders, ai: { key: aiConfigKey } }
export type SwitchedOff = keyof typeof toldOf

/** What sends plans by the file, and doesn't by what is restored. */
export const switchedOff = (file: StoredTexts, restored: StoredTexts) =>
  Object.entries<Sender>(toldOf).flatMap(([name, sender]) =>
    configOf(file, sender).enabled && !configOf(restored, sender).enabled ? [name] : [],
  )

/** What of a stored list is off to this day. */
export function stillOff(names: unknown, read: (key: string) => string | null): string[] {
  const isOn = (sender: Sender) => configOf({ [sender.key]: read(sender.key) ?? '' }, sender).enabled
  return Object.entries<Sender>(toldOf).flatMap(([name, sender]) =>
    Array.isArray(names) && names.includes(name) && !isOn(sender) ? [name] : [],
  )
}
