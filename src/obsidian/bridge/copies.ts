/*
 * Derives what is said about the plugin from a status read elsewhere. One path reduces heartbeat
 * and pairing to a single state; the other turns raw records of copies into a sorted list with
 * those behind picked out, from which the notices draw as well. The time comes in as an argument,
 * so nothing here reads the clock.
 */
import type { TFunction } from 'i18next'
import type { PairingMeta } from '../../vaultText/rows/bridgeRows'
import { type HeartbeatState, isPairingStale, type Stamping } from '../../vaultText/rows/heartbeat'
import type { BridgeStatus } from './pluginPass'

// What the cards tell of the vault's plugin and of the copies in which it runs.

const dayMs = 24 * 60 * 60_000
const lastingMs = 7 * dayMs

export interface BridgeCopy {
  deviceId: string
  name: string
  pairedAt: string | null
  stale: boolean
  /** How many changes it holds back. */
  held: number
}

export interface BridgeCopies {
  copies: BridgeCopy[]
  behind: BridgeCopy[]
}

/**
 * Blank text counts as missing, so that a name of spaces gives way to the next candidate.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value.trim() ? value.trim() : null)

export function listBridgeCopies(
  known: Record<string, unknown>,
  meta: Pick<PairingMeta, 'generation'> | null,
  now: number,
): BridgeCopies {
  const copies = Object.entries(known).flatMap(([deviceId, value]): BridgeCopy[] => {
    // The records are untyped, so the fields are checked or converted before use. A null record
    // becomes an empty one and drops out for want of a `ts`.
    const { ts, stale, generation, held, name, platform, pairedAt } = (value ?? {}) as Record<string, unknown>
    // The negation matters: an unreadable `ts` gives NaN, for which `<=` is false, so the copy is
    // left out. Turned round to `>`, the test would let it in.
    if (!(now - Date.parse(String(ts)) <= lastingMs)) return []
    // Takes two known generations that differ. If either is missing, only the copy's own `stale`
    // flag counts.
    const isBehind = Boolean(meta?.generation && textOf(generation) && generation !== meta.generation)
    return [
      {
        deviceId,
        name: textOf(name) ?? textOf(platform) ?? deviceId,
        pairedAt: textOf(pairedAt),
        stale: stale === true || isBehind,
        held: Math.max(0, Math.floor(Number(held) || 0)),
      },
    ]
  })
  // The id settles equal names. Sorting precedes the filter, so `behind` has the same order.
  copies.sort((one, other) => one.name.localeCompare(other.name) || one.deviceId.localeCompare(other.deviceId))
  return { copies, behind: copies.filter(({ stale }) => stale) }
}

export interface BridgeState {
  state: 'stalePairing' | 'active' | 'unpairedHere' | 'waiting' | 'notDetected'
  vaultPaired: boolean
  /** Null when that isn't known. */
  pairedDays: number | null
  stamping: Stamping | null
  /** In ms. */
  lastBeatMs: number | null
}

/**
 * The first test that holds decides, so a stale pairing shows only while the plugin is
 * authoritative. A known pairing with a 'direct' posture gives 'notDetected', not 'waiting'.
 */
function stateOf(heartbeat: HeartbeatState, meta: PairingMeta | null): BridgeState['state'] {
  if (heartbeat.pluginAuthoritative) return isPairingStale(heartbeat, meta) ? 'stalePairing' : 'active'
  if (heartbeat.obsidianRunning) return 'unpairedHere'
  return meta && heartbeat.vaultPosture !== 'direct' ? 'waiting' : 'notDetected'
}

export function deriveBridgeState({ heartbeat, lastBeatMs, meta }: BridgeStatus, now: number): BridgeState {
  const state = stateOf(heartbeat, meta)
  // Without a readable `pairedAt` this is NaN, which becomes null below. A pairing dated after
  // `now` counts as 0 days.
  const days = Math.floor((now - Date.parse(meta?.pairedAt ?? '')) / dayMs)
  return {
    state,
    vaultPaired: meta !== null,
    pairedDays: Number.isNaN(days) ? null : Math.max(0, days),
    stamping: state === 'active' ? heartbeat.stamping : null,
    lastBeatMs,
  }
}

/** What somebody has to do about a copy of the vault, or about edits that don't arrive. */
export function bridgeNotices(
  { heartbeat, meta, copies, delivery }: BridgeStatus,
  t: TFunction,
  now: number,
): string[] {
  const { behind } = listBridgeCopies(copies, meta, now)
  const names = behind.map(({ name }) => name).join(', ')
  // Notices that don't apply leave a blank, which the filter takes out.
  return [
    heartbeat.pairingStale ? t('settings.obsidianBridgeStalePairing') : '',
    names && t('settings.obsidianBridgeFleetBehind', { names }),
    delivery.waiting ? t('settings.obsidianBridgeDeliveryWaiting', { count: delivery.waiting }) : '',
  ].filter(Boolean)
}

/** "2 hours ago" from the second hour on. */
export function formatTimeAgo(then: number, now: number, language: string): string {
  const minutes = Math.max(0, now - then) / 60_000
  // Both are rounded from the minutes, not one from the other: 35 hours are 1.46 days and stay
  // hours, 36 are 1.5 and become 2 days.
  const [hours, days] = [Math.round(minutes / 60), Math.round(minutes / 60 / 24)]
  const format = new Intl.RelativeTimeFormat(language, { numeric: 'auto' })
  if (days >= 2) return format.format(-days, 'day')
  return hours >= 2 ? format.format(-hours, 'hour') : format.format(-Math.round(minutes), 'minute')
}
