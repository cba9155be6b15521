/*
 * Connects simulated planners to one folder, each through a place and a store of its own, and runs
 * the real sync round for them. A sync first carries the place and takes in conflict copies, then
 * runs the round with the chosen write fate, and carries again. What others do `meanwhile` falls
 * before the round's second read, or after the round if there was none.
 */
import { decryptData, isEncryptedEnvelope } from '../crypto/fileKey'
import { memoryStore } from '../payload/slices.fixture'
import { mergeAndApply, openFile, type PlannerSide } from '../roundSteps'
import { directAccessPlace, noteEdits } from '../sharedFile'
import { type Fate, plannerSideOf, type Transport } from '../simulation/history.fixture'
import { Folder, ioOf, Place } from './folder.fixture'
import { holdsAllOf, noteWrites } from './lineage'
import { runSnapshotSyncCycle } from './round'
import type { SnapshotIo, SnapshotState } from './snapshotFile'

interface Circumstances {
  keepsCopies: boolean
  isEncrypted: boolean
  /** Somebody opens the planner for a minute at a time. */
  isClosedAfterwards: boolean
}

/**
 * Fates that are not listed store the whole text and are heard; 'unreachable' merely keeps the
 * folder from being carried.
 */
const writeFates: Partial<Record<Fate, Place['fate']>> = {
  'request lost': { stored: 0, isHeard: false },
  'answer lost': { stored: 1, isHeard: false },
  'half stored': { stored: 0.5, isHeard: false },
}

/** What the sweep does with the copies beside the file. */
async function takeCopies(folder: Folder, planner: PlannerSide, { store, now }: SnapshotIo): Promise<void> {
  // The list is emptied at once, so each copy is taken by one device, and one that is no JSON is
  // dropped for good.
  for (const text of folder.copies.splice(0)) {
    let value: unknown
    try {
      value = JSON.parse(text)
    } catch {
      continue
    }
    const { file } = openFile(isEncryptedEnvelope(value) ? await decryptData(value) : value)
    if (holdsAllOf(store, directAccessPlace, file)) continue
    await mergeAndApply(planner, file, { now: now().getTime(), retentionDays: 30 })
    // Noted only after the merge, so that a merge that throws leaves these writes unclaimed.
    noteWrites(store, directAccessPlace, file)
  }
}

/** The real rounds over a folder. */
export function sharedFolder({ keepsCopies, isEncrypted, isClosedAfterwards }: Circumstances): Transport {
  const folder = new Folder(keepsCopies)
  let devices = 0
  let waits = 0
  return {
    isUnsure: () => folder.hasCrossed,
    // Who waits for a turn is not at rest either, nor is a folder that carries something.
    writes: () => waits + folder.version,
    connect(planner, store = memoryStore()) {
      devices++
      const place = new Place()
      // Only the first device asks for encryption. The others come to it through what they have
      // read.
      place.encrypts = isEncrypted && devices === 1
      const side = plannerSideOf(planner, store)
      const io = ioOf(`device ${devices}`, { store, planner: side, now: () => new Date(planner.now()) })
      let state: SnapshotState | undefined
      return {
        noticeEdit(before, after) {
          noteEdits(store, before, after)
          store.write('dar-adarave-local-edit-at', io.now().toISOString())
        },
        async sync(fate, meanwhile) {
          const isOnline = fate !== 'unreachable'
          if (isOnline) folder.carry(place)
          if (isOnline && folder.copies.length > 0) await takeCopies(folder, side, io)
          place.fate = writeFates[fate] ?? { stored: 1, isHeard: true }
          let isOver = false
          const first = place.reads + 1
          place.beforeRead = async count => {
            // The second read is the check just before a write, so a change made here can overtake
            // the round. `isOver` is set before the wait, which keeps later reads from running it
            // again.
            if (isOver || count === first) return
            isOver = true
            await meanwhile()
            if (isOnline) folder.carry(place)
          }
          const answer = await runSnapshotSyncCycle({ transport: place.transport, io, state })
          // Without the state the next round has only the store to go by.
          state = isClosedAfterwards ? undefined : answer.state
          if (!isOver) await meanwhile()
          if (isOnline) folder.carry(place)
          const { outcome } = answer
          // Only a merge that neither wrote nor put off a write counts as rest.
          if (outcome.kind !== 'merged' || outcome.wrote || outcome.deferred) waits++
        },
      }
    },
  }
}
