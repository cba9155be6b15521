import { useMemo } from 'react'
import { useCommands, useSharedState } from '../core'
import { phoneBridge } from '../platform/bridges'
import { listWriter } from './listWriter'
import type { RecycleBinEntry, TaskId } from './records'
import { withRestoredTask } from './taskChanges'
import type { TasksInput } from './tasksInput'
import { recycleBinKey, storedWithout, taskTombstone } from './tombstones'

/** The phone's own search forgets them. */
function removeFromPhoneSearch(entries: RecycleBinEntry[]) {
  try {
    if (entries.length) phoneBridge()?.deindexSpotlight?.(JSON.stringify(entries.map(entry => String(entry.id))))
  } catch {
    // The phone's search then finds a task that is gone: that is all.
  }
}

export function useRecycleBin(input: TasksInput) {
  const { listsNow, playUISound, isVisibleForUser, recycleBin } = input
  const { change, mayDelete } = listWriter(input)
  const [showEmptyBinConfirm, setShowEmptyBinConfirm] = useSharedState(false)
  const [showMobileRecycleBin, setShowMobileRecycleBin] = useSharedState(false)

  /** Of a household, each user's bin holds what they may see. */
  const deletedTasks = useMemo(() => recycleBin.filter(isVisibleForUser), [recycleBin, isVisibleForUser])

  const commands = useCommands({
    undeleteTask(id: TaskId) {
      if (change(withRestoredTask(listsNow(), id, new Date(), taskTombstone(id)))) playUISound('restore')
    },
    /** Asks first. */
    emptyRecycleBin: () => setShowEmptyBinConfirm(true),
    confirmEmptyBin() {
      const { recycleBin } = listsNow()
      const entries = recycleBin.filter(isVisibleForUser)
      setShowEmptyBinConfirm(false)
      const ids = entries.map(entry => entry.id)
      // Whoever has a full store makes room here.
      if (entries.length && !mayDelete(ids, storedWithout(recycleBinKey, ids))) return
      change({ recycleBin: recycleBin.filter(entry => !isVisibleForUser(entry)) })
      setShowMobileRecycleBin(false)
      removeFromPhoneSearch(entries)
      playUISound('crumple')
    },
  })

  return {
    deletedTasks,
    showEmptyBinConfirm,
    setShowEmptyBinConfirm,
    showMobileRecycleBin,
    setShowMobileRecycleBin,
    ...commands,
  }
}
