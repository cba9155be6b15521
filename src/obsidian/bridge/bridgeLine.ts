import { fromBase64 } from '../../lib/base64'
import { readText } from '../../platform/localStore'
import type { TextStore } from '../../platform/textStore'
import {
  createVaultClient,
  getVaultConnection,
  readRootKey,
  type VaultClient,
  vaultConnectionKey,
} from '../../syncServer'
import { deriveBridgeKey } from '../../vaultText/rows/bridgeKey'
import {
  bridgeApp,
  bridgeRowIds,
  type PairingMeta,
  pairingMetaOf,
  readPlainBridgeRow,
} from '../../vaultText/rows/bridgeRows'
import { keepPairing, knownPairing } from './pairingMeta'

// How this device reaches what planner and plugin write for each other: the server, the account and the keys.

export interface BridgeClient {
  client: VaultClient
  accountId: string
  /** Server and account. */
  owner: string
}

/** By the connection's stored text: each pass asks for it, and to open its token takes a database. */
let opened: { text: string; client: BridgeClient } | null = null

/** Null while the planner doesn't sync with a server. */
export async function bridgeClient(): Promise<BridgeClient | null> {
  const text = readText(vaultConnectionKey)
  if (text !== null && opened?.text === text) return opened.client
  const connection = await getVaultConnection()
  if (!connection?.enabled) return null
  const { vaultUrl, vaultToken, accountId } = connection
  const client: BridgeClient = {
    client: createVaultClient({ vaultUrl, vaultToken }),
    accountId,
    owner: `${vaultUrl.trim().replace(/\/+$/, '')} ${accountId}`,
  }
  opened = text === null ? null : { text, client }
  return client
}

export interface BridgeLine extends BridgeClient {
  meta: PairingMeta
  key: CryptoKey
  /** That of a former pairing, too: edits that were on their way during a new one were sealed with it. */
  keyOf(generation: unknown): Promise<CryptoKey | null>
}

const freshMs = 5 * 60_000
let fetching: Promise<PairingMeta | null> | null = null

async function fetchMeta(store: TextStore, { client, accountId, owner }: BridgeClient, now: number) {
  const row = await client.getRow(bridgeApp, bridgeRowIds.pairing, accountId)
  const meta = row && !row.deleted ? pairingMetaOf(readPlainBridgeRow(row.envelope)) : null
  keepPairing(store, { meta, fetchedAt: now, owner })
  return meta
}

/** Null when the vault is not paired. Out of reach of the server, what was last known counts. */
export async function fetchBridgePairingMeta(
  store: TextStore,
  server: BridgeClient,
  now: number,
  isForced = false,
): Promise<PairingMeta | null> {
  const known = knownPairing(store)
  const isOwn = known.owner === server.owner
  const age = now - known.fetchedAt
  if (isOwn && !isForced && age >= 0 && age < freshMs) return known.meta
  fetching ??= fetchMeta(store, server, now).finally(() => {
    fetching = null
  })
  return fetching.catch(() => (isOwn ? known.meta : null))
}

const keys = new Map<string, Promise<CryptoKey>>()

/** The key of each pairing. Null while the passphrase has not been typed. */
export async function openBridgeKeys(server: BridgeClient): Promise<BridgeLine['keyOf'] | null> {
  const rootKey = await readRootKey()
  if (!rootKey) return null
  return async generation => {
    if (typeof generation !== 'string' || !generation) return null
    // Another passphrase has another salt.
    const name = `${server.owner} ${rootKey.salt.join()} ${generation}`
    try {
      const key = keys.get(name) ?? deriveBridgeKey(rootKey.key, fromBase64(generation))
      keys.set(name, key)
      return await key
    } catch {
      return null
    }
  }
}

export async function openBridgeLine(server: BridgeClient, meta: PairingMeta): Promise<BridgeLine | null> {
  const keyOf = await openBridgeKeys(server)
  const key = keyOf && (await keyOf(meta.pairingSalt))
  return key && { ...server, meta, key, keyOf }
}
