import type { SyncData } from '../../sync/merge/syncData'
import { inOnePlace, type TaskPlaces } from '../../sync/merge/taskLists'
import { changedRows } from './changedRows'

/** Leaves each task in the list where it came last. A task that `isSuppressed` keeps both its copies. */
export function reconcileCrossListDuplicates(
  data: SyncData,
  isSuppressed: (id: string) => boolean,
): { data: SyncData; dirty: string[] } {
  const reconciled = inOnePlace(data as SyncData & TaskPlaces, isSuppressed)
  return { data: reconciled, dirty: changedRows(data, reconciled).vanished }
}
