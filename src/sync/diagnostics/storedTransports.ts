/*
 * Summarizes what the local store holds about the tasks, WebDAV and the vault. The summaries read
 * through small tolerant readers, in which a missing key, broken JSON or a value of the wrong
 * shape ends as null or as a count of 0. Secrets are reduced to whether they are there, and the
 * vault's address to its host.
 */
import { isMap } from '../../lib/isMap'
import { readText } from '../../platform/localStore'
import { lastSyncedKey } from '../sharedFile'
import { cloudSyncConfigKey } from '../webdav/storedConfig'

// What the local store tells of the plans and of each way in which they travel. Nothing is mended or restored here: a
// check leaves everything as it is.

function readJson(key: string): unknown {
  try {
    // A missing key is parsed as the text 'null', and so gives the same null as broken JSON does.
    return JSON.parse(readText(key) ?? 'null')
  } catch {
    return null
  }
}

function readMap(key: string): Record<string, unknown> | null {
  const value = readJson(key)
  return isMap(value) ? value : null
}

function countList(key: string): number {
  const list = readJson(key)
  return Array.isArray(list) ? list.length : 0
}

/**
 * Only null and undefined stay null: 0 becomes '0', and false becomes 'false'.
 */
const textOf = (value: unknown) => (value == null ? null : String(value))

export const summarizeLocalTasks = () => ({
  taskCount: countList('dar-adarave-tasks'),
  inboxCount: countList('dar-adarave-unscheduled'),
})

export function summarizeWebdav() {
  const config = readMap(cloudSyncConfigKey)
  return {
    configured: config?.enabled === true,
    provider: textOf(config?.provider),
    lastSynced: readText(lastSyncedKey),
  }
}

/** Never the address as it was typed: it may hold a password. */
function hostOf(address: string): string {
  // The constructor throws on an invalid address, hence the test before it. The host keeps a port
  // but drops user name, password and path. An address can be valid and still have no host, as
  // with 'mailto:', and then the placeholder below is used.
  const host = URL.canParse(address) ? new URL(address).host : ''
  return host || '(unparseable URL)'
}

const vaultKey = (name: string) => `tolvane-vault-db-sync-${name}`

export type VaultSummary = ReturnType<typeof summarizeVault>

export function summarizeVault() {
  const connection = readMap('tolvane-vault-config')
  const address = textOf(connection?.vaultUrl)
  // All of these together decide configured below, so a flag added here becomes one more condition
  // for it.
  const flags = {
    enabled: connection?.enabled === true,
    hasUrl: Boolean(address),
    hasToken: Boolean(connection?.vaultToken),
    hasAccountId: Boolean(connection?.accountId),
  }
  const halt = readMap(vaultKey('credential-halt'))
  return {
    hasConfig: connection !== null,
    ...flags,
    configured: Object.values(flags).every(Boolean),
    host: address ? hostOf(address) : null,
    lastSynced: readText(vaultKey('last-synced')),
    highWaterMark: readText(vaultKey('hwm')),
    pushAck: readText(vaultKey('push-ack')),
    dirtyCount: Number(readText(vaultKey('unsent-count'))),
    quarantineCount: countList(vaultKey('quarantine')),
    credentialHalt: halt && { message: textOf(halt.message), at: textOf(halt.at) },
  }
}
