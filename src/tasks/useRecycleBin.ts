import { useCommands, useSharedState } from '../core'
import { phoneBridge } from '../platform/bridges'
import { listWriter } from './listWriter'
import type { RecycleBinEntry, TaskId } from './records'
import { withRestoredTask } from './taskChanges'
import type { TasksInput } from './tasksInput'
import { taskTombstone } from './tombstones'

/** The phone's own search forgets them. */
function removeFromPhoneSearch(entries: RecycleBinEntry[]) {
  try {
    if (entries.length) phoneBridge()?.deindexSpotlight?.(JSON.stringify(entries.map(entry => String(entry.id))))
  } catch {
    // The phone's search then finds a task that is gone: that is all.
  }
}

export function useRecycleBin(input: TasksInput) {
  const { listsNow, playUISound } = input
  const { change, mayDelete } = listWriter(input)
  const [showEmptyBinConfirm, setShowEmptyBinConfirm] = useSharedState(false)
  const [showMobileRecycleBin, setShowMobileRecycleBin] = useSharedState(false)

  const commands = useCommands({
    undeleteTask(id: TaskId) {
      if (change(withRestoredTask(listsNow(), id, new Date(), taskTombstone(id)))) playUISound('restore')
    },
    /** Asks first. */
    emptyRecycleBin: () => setShowEmptyBinConfirm(true),
    confirmEmptyBin() {
      const entries = listsNow().recycleBin
      setShowEmptyBinConfirm(false)
      if (entries.length && !mayDelete(entries.map(entry => entry.id))) return
      change({ recycleBin: [] })
      setShowMobileRecycleBin(false)
      removeFromPhoneSearch(entries)
      playUISound('crumple')
    },
  })

  return { showEmptyBinConfirm, setShowEmptyBinConfirm, showMobileRecycleBin, setShowMobileRecycleBin, ...commands }
}
