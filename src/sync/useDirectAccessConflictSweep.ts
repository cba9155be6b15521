/*
 * Starts the search for conflict copies while direct access can be used here, and offers the same
 * search on request. Both ways first fetch the planner side and the sweep code, then pass them the
 * shared roster.
 */
import { useEffect } from 'react'
import { useCommands } from '../core'
import { hasDirectAccess } from '../platform/bridges'
import { isTrayWindow } from '../platform/trayWindow'
import type { SharedRoster } from './snapshot/conflictCopies'
import type { SnapshotSyncInput } from './useSnapshotSync'

interface SweepInput extends Pick<SnapshotSyncInput, 'dataLoaded' | 'fetchPlannerSide' | 'isSignedIn'> {
  sharedRoster: SharedRoster
}

/** Looks now and then for what two devices have written at once into the folder that they share. */
export function useDirectAccessConflictSweep({ dataLoaded, fetchPlannerSide, isSignedIn, sharedRoster }: SweepInput) {
  const isActive = hasDirectAccess() && dataLoaded && !isSignedIn && !isTrayWindow()

  useEffect(() => {
    if (!isActive) return
    let end = () => {}
    let isOver = false
    async function begin() {
      const [side, { startSweeps }] = await Promise.all([fetchPlannerSide(), import('./snapshot/conflictSweep')])
      // The effect may be over before both fetches end. Its cleanup then had only the empty `end`
      // to call, so sweeps started now would never be stopped.
      if (!isOver) end = startSweeps(side, sharedRoster)
    }
    begin().catch(error => console.error('[direct-access] conflict sweeps could not start:', error))
    return () => {
      isOver = true
      end()
    }
  }, [isActive, fetchPlannerSide, sharedRoster])

  return useCommands({
    /** Null when there was nothing to do. */
    async sweepConflictCopies() {
      // Answered before anything is fetched, so an inactive device loads no sweep code.
      if (!isActive) return null
      const [side, { sweepNow }] = await Promise.all([fetchPlannerSide(), import('./snapshot/conflictSweep')])
      return sweepNow(side, sharedRoster)
    },
  })
}
