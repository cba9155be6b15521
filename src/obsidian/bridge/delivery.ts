import type { TextStore } from '../../platform/textStore'
import { type BridgeIntent, bridgeRowIds } from '../../vaultText/rows/bridgeRows'
import { deliveryKey, readStoredJson, sentKey, writeStoredJson } from './pairingMeta'

// Whether what was sent comes into the vault. While no copy of it is applying edits, waiting is as it should be.

const overdueMs = 10 * 60_000

export interface DeliveryState {
  /** In ms. */
  checkedAt?: number
  /** How many edits wait although they should not. */
  waiting?: number
  leaseLive?: boolean
}

export const readBridgeDeliveryState = (store: Pick<TextStore, 'read'>): DeliveryState =>
  readStoredJson(store, deliveryKey)

/** By id, the instant. An id leaves only when its row has gone. */
const readSent = (store: TextStore) => readStoredJson(store, sentKey) as Record<string, string>

export function noteSent(store: TextStore, intents: BridgeIntent[], now: number): void {
  const at = new Date(now).toISOString()
  writeStoredJson(store, sentKey, {
    ...readSent(store),
    ...Object.fromEntries(intents.map(({ intentId }) => [intentId, at])),
  })
}

/** `standing`: what has not reached the vault, of any planner. */
export function checkBridgeDelivery(
  store: TextStore,
  standing: BridgeIntent[],
  leaseLive: boolean,
  now: number,
): DeliveryState {
  const ids = new Set(standing.map(({ intentId }) => intentId))
  const sent = Object.entries(readSent(store))
  const left = sent.filter(([id]) => ids.has(id))
  if (left.length < sent.length) writeStoredJson(store, sentKey, Object.fromEntries(left))
  const overdue = left.filter(([, at]) => !(now - Date.parse(at) < overdueMs))
  const known = readBridgeDeliveryState(store)
  const state = { checkedAt: now, waiting: leaseLive ? overdue.length : 0, leaseLive }
  if (known.waiting !== state.waiting || known.leaseLive !== leaseLive) writeStoredJson(store, deliveryKey, state)
  return state
}

/** The ids of what this planner has sent, and may not have reached the vault. */
export const sentIds = (store: TextStore): string[] => Object.keys(readSent(store))

export const intentRowId = ({ intentId }: Pick<BridgeIntent, 'intentId'>) => bridgeRowIds.intent + intentId
