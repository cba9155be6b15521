import { useCommands } from '../core'
import { useCloudSyncState } from './useCloudSyncState'
import { useDirectAccessConflictSweep } from './useDirectAccessConflictSweep'
import { type PlannerSideInput, usePlannerSide } from './usePlannerSide'
import { useSnapshotSync } from './useSnapshotSync'

type Input = PlannerSideInput &
  Omit<Parameters<typeof useCloudSyncState>[0], 'fetchPlannerSide'> &
  Pick<Parameters<typeof useDirectAccessConflictSweep>[0], 'sharedRoster'>

/** Every way in which the planner is brought together with a file that other devices read, too. */
export function useFileSync(input: Input) {
  const { fetchPlannerSide, isRemoteApply } = usePlannerSide(input)
  const parts = { ...input, fetchPlannerSide }
  const cloud = useCloudSyncState(parts)
  const icloud = useSnapshotSync('icloud', parts)
  const directAccess = useSnapshotSync('direct-access', parts)

  const { sweepConflictCopies } = useDirectAccessConflictSweep(parts)
  const ways = [cloud, icloud, directAccess]

  const commands = useCommands({
    /** One passphrase serves all files. False while one of them stays closed to it. */
    async unlockSync(passphrase: string): Promise<boolean> {
      const locked = ways.filter(({ isUnlockOpen }) => isUnlockOpen)
      const answers = await Promise.all(locked.map(({ unlockSync }) => unlockSync(passphrase)))
      return !answers.includes(false)
    },
    closeUnlock() {
      for (const { closeUnlock } of ways) closeUnlock()
    },
  })
  return {
    isRemoteApply,
    sync: {
      ...cloud,
      icloudFailure: icloud.failure,
      icloudLastSynced: icloud.lastSynced,
      icloudFirstRun: icloud.firstRun,
      answerIcloudFirstRun: icloud.answerFirstRun,
      runIcloudSync: icloud.syncNow,
      directAccessFailure: directAccess.failure,
      directAccessLastSynced: directAccess.lastSynced,
      runDirectAccessSync: directAccess.syncNow,
      fetchPlannerSide,
      sweepConflictCopies,
      isUnlockOpen: ways.some(({ isUnlockOpen }) => isUnlockOpen),
      ...commands,
    },
  }
}
