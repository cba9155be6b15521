/*
 * Runs the user's own server, iCloud and direct access side by side on the same input, and hands
 * their state and commands on as one flat object. The three unlock members of each way are joined
 * into one question for the user.
 */
import { useCommands } from '../core'
import { useCloudSyncState } from './useCloudSyncState'
import { useDirectAccessConflictSweep } from './useDirectAccessConflictSweep'
import { useSnapshotSync } from './useSnapshotSync'

type Input = Parameters<typeof useCloudSyncState>[0] &
  Pick<Parameters<typeof useDirectAccessConflictSweep>[0], 'sharedRoster'>

/** Every way in which the planner is brought together with a file that other devices read, too. */
export function useFileSync(input: Input) {
  const { isUnlockOpen, unlockSync, closeUnlock, ...cloud } = useCloudSyncState(input)
  const icloud = useSnapshotSync('icloud', input)
  const directAccess = useSnapshotSync('direct-access', input)

  const { sweepConflictCopies } = useDirectAccessConflictSweep(input)
  const ways = [{ isUnlockOpen, unlockSync, closeUnlock }, icloud, directAccess]

  const commands = useCommands({
    /** One passphrase serves all files. False while one of them stays closed to it. */
    async unlockFiles(passphrase: string, isTried: boolean): Promise<boolean> {
      // Only ways that are asking get the passphrase. With none asking, `answers` is empty and the
      // result is true; answers of true and false give false.
      const locked = ways.filter(({ isUnlockOpen }) => isUnlockOpen)
      const answers = await Promise.all(locked.map(({ unlockSync }) => unlockSync(passphrase, isTried)))
      return !answers.includes(false)
    },
    // Closes the question of each way, open or not, since `isFileUnlockOpen` stays true while a
    // single one is open.
    closeFileUnlock() {
      for (const { closeUnlock } of ways) closeUnlock()
    },
  })
  return {
    ...cloud,
    icloudFailure: icloud.failure,
    icloudLastSynced: icloud.lastSynced,
    icloudFirstRun: icloud.firstRun,
    answerIcloudFirstRun: icloud.answerFirstRun,
    runIcloudSync: icloud.syncNow,
    directAccessFailure: directAccess.failure,
    directAccessLastSynced: directAccess.lastSynced,
    runDirectAccessSync: directAccess.syncNow,
    sweepConflictCopies,
    isFileUnlockOpen: ways.some(({ isUnlockOpen }) => isUnlockOpen),
    ...commands,
  }
}
