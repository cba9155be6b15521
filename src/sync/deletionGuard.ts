import { readText } from '../platform/localStore'
import type { TextStore } from '../platform/textStore'
import type { SyncData } from './merge/syncData'
import { countPlans, storedTexts, type TakenRecords, takenAway } from './payload/takenAway'
import { takenTodayKey } from './sharedFile'
import { SyncError } from './syncError'

// Whoever may delete rows of a sync server, or write a shared file, can empty every device. No rule tells such deletions from
// the user's own. So they count, but before much is gone, a backup is made: one a day, or many would push the good one out.

const dayMs = 24 * 60 * 60_000
const retryMs = 60_000
const mostTaken = 50

/** Whether other devices have ever deleted anything here. */
export const hasLostToSync = () => readText(takenTodayKey) !== null

interface Day {
  /** In ms. */
  begunAt: number
  /** What was taken away since then, or since its backup: many small steps are as bad as a big one. */
  taken: TakenRecords
  isBackedUp?: boolean
}

/**
 * Adds a backup of the planner to those on this device. `taken`: by stored key, what belongs to it as well. `replacesLast`:
 * it goes on from the last one, which is of today.
 */
export type SaveBackup = (taken: Record<string, string>, replacesLast: boolean) => Promise<unknown>

interface GuardParts {
  store: TextStore
  now(): Date
  saveBackup: SaveBackup
}

const count = (taken: TakenRecords) =>
  Object.values(taken).reduce((sum, records) => sum + Object.keys(records).length, 0)

const joined = (one: TakenRecords, other: TakenRecords): TakenRecords => ({
  ...one,
  ...Object.fromEntries(Object.entries(other).map(([key, records]) => [key, { ...one[key], ...records }])),
})

export type DeletionGuard = ReturnType<typeof createDeletionGuard>

export function createDeletionGuard({ store, now, saveBackup }: GuardParts) {
  /** What a full store has refused. */
  let unsaved: Day | null = null
  let lastFailure: { at: number; error: SyncError } | null = null

  function readDay(): Day {
    const today: Day = { begunAt: now().getTime(), taken: {} }
    try {
      const day: Day | null = unsaved ?? JSON.parse(store.read(takenTodayKey) ?? 'null')
      const age = today.begunAt - Number(day?.begunAt)
      return day && age >= 0 && age < dayMs ? day : today
    } catch {
      return today
    }
  }
  function writeDay(day: Day): void {
    unsaved = day
    try {
      store.write(takenTodayKey, JSON.stringify(day))
      unsaved = null
    } catch (error) {
      console.error('Error saving data:', takenTodayKey, error)
    }
  }

  return {
    /** Whether an exchange may turn the planner's data from one into the other. Else a backup has to be made first. */
    mayTake(before: SyncData, after: SyncData): boolean {
      const news = takenAway(before, after)
      if (count(news) === 0) return true
      const day = readDay()
      const taken = joined(day.taken, news)
      if (count(taken) > Math.min(mostTaken, (countPlans(before) + count(day.taken)) / 2)) return false
      writeDay({ ...day, taken })
      return true
    },
    /** Fails while there is no room for it. */
    async backUp(): Promise<void> {
      const at = now().getTime()
      // It is as long as the planner, and rounds come every few seconds.
      if (lastFailure && Math.abs(at - lastFailure.at) < retryMs) throw lastFailure.error
      const { begunAt, taken, isBackedUp = false } = readDay()
      try {
        await saveBackup(storedTexts(taken), isBackedUp)
      } catch (cause) {
        lastFailure = { at, error: new SyncError('NO_BACKUP', 'No backup could be made before deletions.', { cause }) }
        throw lastFailure.error
      }
      writeDay({ begunAt, taken: {}, isBackedUp: true })
    },
  }
}
