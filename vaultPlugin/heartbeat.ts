import type { App } from 'obsidian'
import { type BridgeHeartbeat, parseBridgeHeartbeat } from '../src/vaultText/rows/heartbeat'
import { appFolder, heartbeatFile } from '../src/vaultText/rows/pairingOffer'

// By this file, a planner on the same machine knows that the notes app runs, and whether it applies edits.

/** More often than every five minutes, by which a beat is too old. */
const ownPauseMs = 2 * 60_000
/** What carries the notes about would make conflicts of two copies that both write. */
const othersPauseMs = 3.5 * 60_000

export type Beat = Omit<BridgeHeartbeat, 'tsMs'>

const withoutTime = ({ tsMs: _, ...beat }: BridgeHeartbeat): Beat => beat

const path = `${appFolder}/${heartbeatFile}`

const readBeat = async ({ vault }: App) => parseBridgeHeartbeat(await vault.adapter.read(path).catch(() => null))

/** What this copy has said last, if that was in the same pairing. Until the server answers, it goes on with it. */
export async function lastBeatOf(app: App, deviceId: string, generation: string): Promise<Beat | null> {
  const last = await readBeat(app)
  const isStanding = last?.paired && last.deviceId === deviceId && last.generation === generation
  return isStanding ? withoutTime(last) : null
}

export async function beatHeart(app: App, beat: Beat, now: number): Promise<void> {
  const { adapter } = app.vault
  const last = await readBeat(app)
  const age = last ? Math.abs(now - last.tsMs) : Number.POSITIVE_INFINITY
  const isOwn = last?.deviceId === beat.deviceId
  if (last && isOwn && age < ownPauseMs && JSON.stringify(withoutTime(last)) === JSON.stringify(beat)) return
  const isSameVault = !beat.paired || last?.generation === beat.generation
  if (last?.paired && !isOwn && isSameVault && age < othersPauseMs) return
  if (!(await adapter.exists(appFolder))) await adapter.mkdir(appFolder)
  await adapter.write(path, JSON.stringify({ ...beat, ts: new Date(now).toISOString() }))
}
