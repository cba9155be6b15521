import { isMap } from '../../lib/isMap'

// The plugin rewrites a small file in the vault while the notes app runs there. By it, the planner knows who writes the vault.

const windowMs = 5 * 60_000

const stampings = ['armed', 'off', 'no-config'] as const
/** Whether the plugin gives new task lines their references. */
export type Stamping = (typeof stampings)[number]

export interface BridgeHeartbeat {
  paired: boolean
  accountId: string | null
  deviceId: string | null
  tsMs: number
  stamping: Stamping | null
  generation: string | null
  pairingStale: boolean
}

/** "plugin": it applies all edits. "holding": they wait for it. "direct": the planner writes the vault by itself. */
export type VaultPosture = 'plugin' | 'holding' | 'direct'

export interface HeartbeatState {
  obsidianRunning: boolean
  pluginAuthoritative: boolean
  stamping: Stamping | null
  generation: string | null
  pairingStale: boolean
  vaultPosture?: VaultPosture
}

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : null)

export function parseBridgeHeartbeat(text: unknown): BridgeHeartbeat | null {
  try {
    const beat: unknown = typeof text === 'string' && text ? JSON.parse(text) : null
    if (!isMap(beat)) return null
    const tsMs = new Date(beat.ts as string).getTime()
    if (!Number.isFinite(tsMs)) return null
    return {
      paired: beat.paired === true,
      accountId: textOf(beat.accountId),
      deviceId: textOf(beat.deviceId),
      tsMs,
      stamping: stampings.find(known => known === beat.stamping) ?? null,
      generation: textOf(beat.generation),
      pairingStale: beat.pairingStale === true,
    }
  } catch {
    return null
  }
}

export function assessBridgeHeartbeat(beat: BridgeHeartbeat | null, now: number): HeartbeatState {
  const fresh = beat && beat.tsMs <= now + windowMs && now - beat.tsMs < windowMs ? beat : null
  return {
    obsidianRunning: fresh !== null,
    pluginAuthoritative: fresh?.paired === true,
    stamping: fresh?.stamping ?? null,
    generation: fresh?.generation ?? null,
    pairingStale: fresh?.paired === true && fresh.pairingStale,
  }
}

/** Whether the copy of the vault on this device holds an older pairing than the vault. */
export const isPairingStale = (state: HeartbeatState, meta: { generation?: string } | null): boolean =>
  state.pairingStale || Boolean(state.generation && meta?.generation && state.generation !== meta.generation)

export function deriveVaultPosture(state: HeartbeatState, vaultPaired: boolean): VaultPosture {
  if (state.pluginAuthoritative) return 'plugin'
  return vaultPaired && !state.obsidianRunning ? 'holding' : 'direct'
}

export const routesThroughBridge = ({ vaultPosture, pluginAuthoritative }: HeartbeatState): boolean =>
  vaultPosture ? vaultPosture !== 'direct' : pluginAuthoritative
