import { isMap } from '../../lib/isMap'
import type { TextStore } from '../../platform/textStore'
import type { PairingMeta } from '../../vaultText/rows/bridgeRows'

// The pairing of the vault with this account, as this device last heard of it.

export const pairingMetaKey = 'tolvane-bridge-pairing-meta'
/** Up to which number the rows are known. */
export const observationMarkKey = 'tolvane-bridge-obs-hwm'
export const copiesKey = 'tolvane-bridge-copies'
export const sentKey = 'tolvane-bridge-sent'
/** The rows of edits, of any planner, that the vault had not taken when it was last heard of. */
export const standingKey = 'tolvane-bridge-standing'
export const deliveryKey = 'tolvane-bridge-delivery'

interface KnownPairing {
  meta: PairingMeta | null
  /** In ms. */
  fetchedAt: number
  /** Server and account. */
  owner?: string
}

export function readStoredJson(store: Pick<TextStore, 'read'>, key: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(store.read(key) ?? '{}')
    return isMap(value) ? value : {}
  } catch {
    return {}
  }
}

/** What can be learnt anew is not worth a full store's refusal. */
export function writeStoredJson(store: TextStore, key: string, value: unknown): void {
  try {
    store.write(key, JSON.stringify(value))
  } catch (error) {
    console.error('Error saving data:', key, (error as Error).name)
  }
}

export const knownPairing = (store: Pick<TextStore, 'read'>): KnownPairing =>
  ({ meta: null, fetchedAt: 0, ...readStoredJson(store, pairingMetaKey) }) as KnownPairing

/** Under another server, account or pairing, everything that was known of the rows begins anew. */
export function keepPairing(store: TextStore, next: KnownPairing): void {
  const { meta, owner } = knownPairing(store)
  if (owner !== next.owner || meta?.generation !== next.meta?.generation) store.remove(observationMarkKey)
  if (owner !== next.owner) for (const key of [copiesKey, sentKey, deliveryKey]) store.remove(key)
  writeStoredJson(store, pairingMetaKey, next)
}
