import { hasLocks } from '../../platform/locks'
import { isResetInProgress } from '../../platform/resetFlag'
import { hasRoomFor } from '../../platform/storageSize'
import { readTombstones } from '../../platform/tombstones'
import { deletedTaskIdsKey } from '../../tasks'
import { pageStores } from './accountState'
import { todoistSyncRequest } from './request'
import type { TodoistWorld } from './run'

// All that is fetched once somebody connects an account.

export { blockedWrites } from '../completions'
export { selectedItems } from '../rules/scope'
export { dropTodoistAccountState } from './accountState'
export { runTodoist } from './run'
export { TodoistError } from './todoistError'

export const pageWorld: Omit<TodoistWorld, 'listsNow' | 'changeLists'> = {
  stores: pageStores,
  ask: todoistSyncRequest,
  // Reads the tombstones anew at each call, so that a run also sees tasks deleted since the page
  // started.
  deletedIds: () => readTombstones(deletedTaskIdsKey),
  hasLocks,
  isResetInProgress,
  hasRoomFor,
  now: () => new Date(),
  makeUuid: () => crypto.randomUUID(),
}
