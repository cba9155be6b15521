import { sameData } from '../../lib/canonicalJson'
import type { TextStore } from '../../platform/textStore'
import { getSyncPassphrase, hasEncryptionReady } from '../crypto/fileKey'
import { noteSent, noteWritten, withWatchwords } from '../crypto/watchwords'
import { basesOf, noBases, withSent } from '../merge/bases'
import type { SyncData } from '../merge/syncData'
import { hasOtherWay } from '../otherWays'
import { type Merged, mergeAndApply, type PlannerSide, type SyncFile, sealText } from '../roundSteps'
import { readLastSynced, readSharedFile, type SharedFile, staysEncrypted, writeSharedFile } from '../sharedFile'
import { mergeOptionsFor, signed, withOwnWrite, withWritesOf } from './lineage'
import type { SnapshotTransport } from './transport'

// The planner and its file in a folder: how they are merged, and how the file is written.

export interface SnapshotIo {
  store: TextStore
  planner: PlannerSide
  deviceId(): string
  retentionDays(): number
  now(): Date
  /** What of the data may go into the file. The same object when all of it may. */
  outgoing(data: SyncData): SyncData
  /** Keeps records that no screen can show. */
  keepOdd(key: string, records: unknown[]): void
  /** Between two pieces of work: lets the page answer keys and draw. */
  pause(): Promise<void>
}

interface DatedMerge extends Merged {
  /** When the planner was read for it. */
  at: Date
}

export interface KnownSnapshot {
  text: string
  file: SyncFile
  /** What came of merging it last, and what it lacks of that. */
  merged?: DatedMerge & { news: string[] }
}

/** Spares a round what the last ones have done. Each goes on in the same object. */
export interface SnapshotState {
  lastWriteAt: number
  known: KnownSnapshot | null
}

export interface SnapshotParts {
  transport: SnapshotTransport
  io: SnapshotIo
  /** What the last round has answered. */
  state?: SnapshotState
}

/** `overtaken`: the file has changed since it was read. */
type Written = 'written' | 'failed' | 'throttled' | 'overtaken'

export function createSnapshotFile({ transport, io, state = { lastWriteAt: 0, known: null } }: SnapshotParts) {
  const { store, planner } = io
  const place = transport.lastSyncedKey
  // The user may have turned to another place since then.
  if (readLastSynced(store, place) === null) state.known = null

  const now = () => io.now().getTime()
  const readPlanner = () => planner.buildSyncPayload(io.now()).data
  const memory = () => readSharedFile(store, place)
  function remember(change: Partial<SharedFile>): void {
    const changed = { ...memory(), ...change }
    if (!sameData(changed, memory())) writeSharedFile(store, changed, place)
  }
  /** Some device wants it encrypted: this one, or whoever wrote what was read last. */
  const mustSeal = () => transport.encryptsWrites?.() || staysEncrypted(memory())

  /** The file holds all that the planner had at that time. */
  const noteHeld = (at: Date, { data }: SyncFile) =>
    remember({
      heldAt: at.toISOString(),
      ...basesOf(data, readPlanner()),
      pendingWrite: undefined,
    })

  return {
    state,
    readPlanner,
    memory,
    remember,
    noteHeld,
    lacksKey: () => mustSeal() && !hasEncryptionReady() && getSyncPassphrase() === null,

    /** Null where there is no file. */
    async merge(file: SyncFile | null): Promise<DatedMerge> {
      const at = io.now()
      const known = file && mergeOptionsFor(memory(), file, io.deviceId())
      const isUnsure = known?.isUnsure || hasOtherWay(store, place)
      const options = { now: at.getTime(), retentionDays: io.retentionDays(), isPlain: !mustSeal(), ...known, isUnsure }
      // It answers null only to whoever wants the user asked.
      const merged = (await mergeAndApply(planner, file, options)) as Merged
      if (file && !merged.refusal) {
        const isOfOthers = file.writtenBy !== undefined && file.writtenBy !== io.deviceId()
        remember({
          ...basesOf(file.data, merged.reading, noBases, known?.isUnsure),
          ...withWritesOf(memory(), file),
          ...(isOfOthers && { restedOn: noBases, restedSince: file.writes?.[io.deviceId()] ?? 0 }),
        })
      }
      return { ...merged, at, file: { ...merged.file, data: io.outgoing(merged.file.data) } }
    },

    /** `found`: the text that is to be replaced. */
    async write(found: string | null, merged: DatedMerge): Promise<Written> {
      const elapsed = now() - state.lastWriteAt
      if (elapsed >= 0 && elapsed < transport.writeThrottleMs) return 'throttled'
      const { at, reading, refusal } = merged
      const isEncrypted = mustSeal()
      const file = withWatchwords(signed(merged.file, memory(), io.deviceId()), memory(), isEncrypted)
      await io.pause()
      const text = await sealText(file, isEncrypted)
      // This device may have slept meanwhile, for hours.
      if ((await transport.read()) !== found) return 'overtaken'
      state.lastWriteAt = now()
      const replaced = state.known?.text === found ? state.known.file : null
      remember(withOwnWrite(memory(), replaced, file))
      if (!refusal) remember(withSent(memory(), file.data))
      if (isEncrypted) remember(noteSent(memory(), file))
      if (!(await transport.write(text))) {
        console.error(`[${transport.id}] snapshot write failed`)
        return 'failed'
      }
      remember({ ...noteWritten(file, isEncrypted), cutOff: undefined })
      if (refusal) {
        state.known = { text, file }
        // The file goes on from this planner's words, and they know nothing of what it has beside them.
        remember(basesOf(reading, file.data))
      } else {
        state.known = { text, file, merged: { ...merged, file, news: [] } }
        remember(withWritesOf(memory(), file))
        noteHeld(at, file)
      }
      return 'written'
    },
  }
}
