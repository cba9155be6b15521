import { isMap } from '../../lib/isMap'
import type { TextStore } from '../../platform/textStore'
import type { PendingWrite } from '../sharedFile'

// How devices keep out of each other's way that share nothing but a file in a folder.

const missingGraceMs = 10 * 60_000
const settleMs = 90_000
const settleStepMs = 60_000
const mostWriters = 32

type SnapshotRead =
  | { kind: 'absent' }
  | { kind: 'downloading' }
  | { kind: 'error'; error: string }
  | { kind: 'unparseable'; text: string }
  | { kind: 'snapshot'; text: string; remote: unknown }

/** What a transport has read. */
export function classifySnapshotRead(text: string | null): SnapshotRead {
  if (!text || text === 'null') return { kind: 'absent' }
  try {
    const remote: unknown = JSON.parse(text)
    if (isMap(remote) && remote.downloading) return { kind: 'downloading' }
    if (isMap(remote) && remote.error) return { kind: 'error', error: String(remote.error) }
    return { kind: 'snapshot', text, remote }
  } catch {
    return { kind: 'unparseable', text }
  }
}

/** Whether the text may be the beginning of a sync file, or the zeros that a crash leaves. Others' texts never are. */
export const isCutOff = (text: string) => /^(\{"|\{?\0*$)/.test(text)

interface MissingFile {
  hasSyncedBefore: boolean
  /** In ms, 0 while it was not missing. */
  missingSince: number
  now: number
  graceMs?: number
}

/** Whether the app that carries the folder has left this beside a shared file, as "tolvane-sync (1).json". */
export function isConflictCopyName(name: string, baseName: string): boolean {
  const stem = baseName.replace(/\.json$/, '')
  return name !== baseName && name.startsWith(stem) && /^[ .(-].*\.json$/.test(name.slice(stem.length))
}

/** A file that others know may be on its way still. A clock that was set back begins the grace anew. */
export function checkMissingGrace({ hasSyncedBefore, missingSince, now, graceMs = missingGraceMs }: MissingFile) {
  if (!hasSyncedBefore) return { skip: false, missingSince: 0 }
  if (!missingSince || missingSince > now) return { skip: true, missingSince: now }
  return now - missingSince < graceMs ? { skip: true, missingSince } : { skip: false, missingSince: 0 }
}

interface FirstMeeting {
  decided: boolean
  remoteHasData: boolean
  localHasData: boolean
}

export const shouldPromptFirstRun = ({ decided, remoteHasData, localHasData }: FirstMeeting) =>
  !decided && remoteHasData && !localHasData

/** A difference that comes from others' plans is written when it has stood for the settle time: others may be quicker. */
export function decideSettledWrite(
  pending: PendingWrite | undefined,
  fingerprint: string,
  now: number,
  settleTime = settleMs,
): { write: boolean; pending: PendingWrite } {
  if (pending?.fingerprint !== fingerprint || pending.at > now)
    return { write: false, pending: { fingerprint, at: now } }
  return { write: now - pending.at >= settleTime, pending }
}

function readSnapshotWriters(store: TextStore, key: string): string[] {
  try {
    const writers: unknown = JSON.parse(store.read(key) ?? '[]')
    return Array.isArray(writers) ? writers.filter(writer => typeof writer === 'string') : []
  } catch {
    return []
  }
}

export function rememberSnapshotWriter(store: TextStore, key: string, writer: string): void {
  const writers = readSnapshotWriters(store, key)
  if (!writer || writers.includes(writer)) return
  try {
    store.write(key, JSON.stringify([...writers, writer].slice(-mostWriters)))
  } catch {
    // Without room for it, two devices may write at once.
  }
}

/** Devices that know each other write a minute apart. */
export function settleWindowMs(store: TextStore, key: string, device: string): number {
  const writers = new Set([...readSnapshotWriters(store, key), device])
  return settleMs + settleStepMs * [...writers].sort().indexOf(device)
}
