import { codeOf, createWaits } from '../sync'
import { type AutoBackupConfig, type BackupPlace, backupLock, backupPlaces } from './backupConfig'
import { type BackupFrequency, isDue } from './schedule'

// The runs of automatic backups: on this device and on a server, each when it is due or when the user wants one.

export interface BackupState {
  /** When the last one that succeeded was made. */
  lastBackup: string | null
  status: 'idle' | 'backing-up' | 'success' | 'error'
  /** Why the last one has failed, until one succeeds. */
  error: string | null
}

interface PlaceParts {
  isSetUp(): boolean
  /** Makes a backup there. Answers how to remove the outdated ones. */
  save(frequency: BackupFrequency): Promise<() => Promise<unknown>>
  readLast(): string | null
  writeLast(time: string): void
  show(change: Partial<BackupState>): void
}

interface RunParts extends Record<BackupPlace, PlaceParts> {
  config(): AutoBackupConfig
  /** In words for the user. */
  reasonOf(error: unknown): string
  /** Runs the work while no other window runs any of this name. */
  underLock(name: string, work: () => Promise<void>): Promise<void>
  runAfter(action: () => void, ms: number): unknown
  now(): Date
}

const successMs = 3000

export function createBackupRuns(parts: RunParts) {
  const { config, now } = parts
  const running = new Set<BackupPlace>()
  const waits = { local: createWaits(now), remote: createWaits(now) }
  /** The settings with which the last run has failed. */
  const failed: Partial<AutoBackupConfig> = {}
  let seen = config().remote

  function isWanted(place: BackupPlace): boolean {
    const { enabled, frequency } = config()[place]
    return enabled && isDue(parts[place].readLast(), frequency, now())
  }

  async function backUp(place: BackupPlace, frequency: BackupFrequency): Promise<void> {
    const { save, writeLast, show } = parts[place]
    show({ status: 'backing-up' })
    try {
      const prune = await save(frequency)
      // The new backup stands, whatever becomes of outdated ones: else the whole planner would go out again every minute.
      const lastBackup = now().toISOString()
      writeLast(lastBackup)
      await prune().catch(error => console.error('Outdated backups could not be deleted:', error))
      waits[place].forget()
      show({ lastBackup, status: 'success', error: null })
      parts.runAfter(() => running.has(place) || show({ status: 'idle' }), successMs)
    } catch (error) {
      console.error(`${place === 'local' ? 'Local' : 'Remote'} auto-backup failed:`, error)
      waits[place].noteFailure(codeOf(error), true)
      Object.assign(failed, { [place]: config()[place] })
      show({ status: 'error', error: parts.reasonOf(error) })
    }
  }

  async function run(place: BackupPlace, frequency: BackupFrequency, isStillWanted = () => true): Promise<void> {
    if (running.has(place) || !parts[place].isSetUp()) return
    running.add(place)
    await parts.underLock(backupLock(place), async () => {
      if (isStillWanted()) await backUp(place, frequency)
    })
    running.delete(place)
  }

  return {
    /** At the user's wish. */
    run: (place: BackupPlace, frequency: BackupFrequency) => run(place, frequency),

    /** Asked once a minute. */
    async runDue(): Promise<void> {
      const { remote } = config()
      // The address may still be half typed: it has to stay the same from one look to the next.
      const isTyped = seen === remote
      seen = remote
      for (const place of backupPlaces) {
        const mayRun = waits[place].areOver() || failed[place] !== config()[place]
        if (isWanted(place) && mayRun && (place === 'local' || isTyped)) {
          // Another window may have made it meanwhile.
          await run(place, config()[place].frequency, () => isWanted(place))
        }
      }
    },
  }
}
