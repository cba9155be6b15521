/*
 * Runs a roster sync at once and then every minute while the planner is loaded, shared and not
 * resting, outside the tray window. The sync code is loaded only when a round starts. The same
 * `rosterToSync` that the rounds use is returned for callers who sync by themselves.
 */
import { useEffect } from 'react'
import { useCommands } from '../core'
import { isTrayWindow } from '../platform/trayWindow'
import type { UserRosterEntry } from './roster'
import type { RosterFile } from './rosterFile/rosterFile'

const everyMs = 60_000

interface RosterSyncInput {
  dataLoaded: boolean
  multiUserEnabled: boolean
  users: UserRosterEntry[]
  usersPath: string | undefined
  takeInRoster(file: RosterFile): UserRosterEntry[]
  takeIn(step: () => void): boolean
  cloudSyncLastSynced: string | null
  /** While somebody is signed in. */
  isCloudSyncResting: boolean
}

/** Keeps the people of a household the same on all devices, wherever these share files. */
export function useRosterSync(input: RosterSyncInput) {
  const { dataLoaded, multiUserEnabled, users, usersPath, cloudSyncLastSynced, isCloudSyncResting } = input
  const isActive = dataLoaded && multiUserEnabled && !isCloudSyncResting && !isTrayWindow()

  const rosterToSync = useCommands({
    usersPath: () => input.usersPath,
    join(file: RosterFile): UserRosterEntry[] {
      let everybody: UserRosterEntry[] = []
      const isTaken = input.takeIn(() => {
        everybody = input.takeInRoster(file)
      })
      // Without this the empty list would go back to the exchange as the whole household, and
      // could be written over the file.
      if (!isTaken) throw new Error('this planner was closed')
      return everybody
    },
  })

  useEffect(() => {
    if (!isActive) return
    async function sync() {
      try {
        const { syncRosterEverywhere } = await import('./rosterFile/rosterSync')
        await syncRosterEverywhere(rosterToSync)
      } catch (error) {
        // Catches a failed import or check of a place; a failing exchange is logged by
        // `syncRosterEverywhere` itself.
        console.warn('[shared-users] sync could not start:', error)
      }
    }
    // A change to the people, the folder or the last cloud sync runs the effect again, so it syncs
    // immediately and the minute starts anew.
    sync()
    const timer = setInterval(sync, everyMs)
    return () => clearInterval(timer)
  }, [isActive, users, usersPath, cloudSyncLastSynced, rosterToSync])

  return { rosterToSync }
}
