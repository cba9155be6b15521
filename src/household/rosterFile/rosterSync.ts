import { isIcloudAvailable } from '../../platform/icloudFiles'
import { underLock } from '../../platform/locks'
import { messageOf } from '../../platform/shellAnswers'
import { directAccessTransport, readCloudSyncConfig, readStoredConfig } from '../../sync'
import type { JoinRoster } from './exchange'
import { syncRosterIcloud } from './icloud'
import { createFolderRoster } from './sharedFolder'
import { syncRosterWebdav } from './webdav'

// Only a device of a household fetches this.

/** The people as this planner has them. */
interface Household {
  usersPath(): string | undefined
  join: JoinRoster
}

async function isFolderUsable(): Promise<boolean> {
  const { isSupported, isAvailable, isEnabled, getSnapshot } = directAccessTransport
  // Where the roster's file has to be chosen by itself, it may not be yet.
  return isSupported() && isEnabled() && (await isAvailable()) && getSnapshot().roster?.configured !== false
}

/** In the order in which the user's own wish to sync takes them. */
const ways = [
  {
    name: 'WebDAV',
    isUsable: async () => readStoredConfig()?.enabled === true,
    async sync(usersPath: string | undefined, join: JoinRoster) {
      const config = await readCloudSyncConfig()
      if (config) await syncRosterWebdav(config, usersPath, join)
    },
  },
  { name: 'Direct Access', isUsable: isFolderUsable, sync: createFolderRoster(directAccessTransport) },
  { name: 'iCloud', isUsable: async () => isIcloudAvailable(), sync: syncRosterIcloud },
]

/** One window at a time. */
const syncBy = ({ name, sync }: (typeof ways)[number], { usersPath, join }: Household) =>
  underLock(`roster: ${name}`, () => sync(usersPath(), join))

export async function syncRosterEverywhere(household: Household): Promise<void> {
  for (const way of ways) {
    if (!(await way.isUsable())) continue
    syncBy(way, household).catch(error => console.warn(`[shared-users] ${way.name} sync error:`, messageOf(error)))
  }
}

/** Fails when nothing could be read or written. */
export async function syncRosterNow(household: Household): Promise<void> {
  for (const way of ways) if (await way.isUsable()) return syncBy(way, household)
  throw new Error('no place for the roster')
}
