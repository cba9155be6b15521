import type { TFunction } from 'i18next'
import type { ChangeEvent } from 'react'
import { type SharedSetter, type SyncNotification, useCommands, useSharedState } from '../../core'
import { stampAfter } from '../../lib/mergeStamp'
import { hasRoomFor } from '../../platform/storageSize'
import { recordTombstones } from '../../platform/tombstones'
import { deletedTaskIdsKey, isFileImportOfKind, type Task, taskTombstone } from '../../tasks'
import { calendarThread } from '../feeds/calendarThread'
import { tooLarge } from '../ical/countUpTo'

export interface FileImportInput {
  setTasks: SharedSetter<Task[]>
  pushUndo(change: () => void): void
  setSyncNotification(notification: SyncNotification): void
  t: TFunction
  syncRetentionDays: number
  completedTaskUids: ReadonlySet<string>
}

/** What was deleted earlier and is in the file comes back, on other devices as well. */
function revived(item: Task, now: Date): Task {
  const tombstone = taskTombstone(item.id)
  return tombstone ? { ...item, lastModified: stampAfter(now, tombstone) } : item
}

/** Loads a calendar from a file, once. Its items take the place of the last file's of the same kind. */
export function useFileImport(input: FileImportInput) {
  const { setTasks, pushUndo, setSyncNotification, t, syncRetentionDays, completedTaskUids } = input
  /** The file whose import the user is asked about, or that is being imported. */
  const [pendingImportFile, setPendingImportFile] = useSharedState<File | null>(null)
  const [importColor, setImportColor] = useSharedState('bg-gray-600')

  const tell = (type: SyncNotification['type'], message: string) =>
    setSyncNotification({ type, title: t('sync.icalImportTitle'), message })

  /** False when there is no room for them, or for noting down the deletions: other devices would bring the items back. */
  function replaceItems(isReplaced: (task: Task) => boolean, items: Task[]): boolean {
    const now = new Date()
    const [ids, earlier] = [new Set(items.map(({ id }) => id)), setTasks.now().filter(isReplaced)]
    const gone = earlier.filter(({ id }) => !ids.has(id))
    if (!hasRoomFor(items, earlier)) return false
    if (gone.length > 0 && !recordTombstones(deletedTaskIdsKey, gone, now)) return false
    const known = new Set(earlier.map(({ id }) => id))
    pushUndo(() =>
      setTasks(tasks => [
        ...tasks.filter(task => !isReplaced(task)),
        ...items.map(item => (known.has(item.id) ? item : revived(item, now))),
      ]),
    )
    return true
  }

  const commands = useCommands({
    handleFileUpload({ target }: ChangeEvent<HTMLInputElement>) {
      const file = target.files?.[0]
      if (!file) return
      setImportColor('bg-gray-600')
      setPendingImportFile(file)
      // So that the same file can be chosen again.
      target.value = ''
    },

    async processImportFile(asTaskCalendar: boolean) {
      const file = setPendingImportFile.now()
      if (!file) return
      const source = {
        now: new Date(),
        asTaskCalendar,
        freshCompletedUids: completedTaskUids,
        color: importColor,
        importSource: 'file' as const,
      }
      const shown = await calendarThread.readFile(file, source, syncRetentionDays).catch((error: Error) => error)
      // Meanwhile another file was chosen, or none.
      if (setPendingImportFile.now() !== file) return
      if (shown instanceof Error && shown.message === tooLarge) return tell('error', t('sync.calendarTooLarge'))
      if (shown instanceof Error || !replaceItems(task => isFileImportOfKind(task, asTaskCalendar), shown))
        return tell('error', t('settings.syncFailed'))
      setPendingImportFile(null)
      const { length: count } = shown
      if (count > 0) tell('success', t('sync.icalImportedCount', { count }))
      else tell('info', t('sync.icalImportEmpty'))
    },

    cancelImport: () => setPendingImportFile(null),

    removeFileImportedEvents() {
      const isFileEvent = (task: Task) => isFileImportOfKind(task, false)
      const count = setTasks.now().filter(isFileEvent).length
      if (count === 0) return
      if (replaceItems(isFileEvent, [])) tell('success', t('sync.icalRemovedCount', { count }))
      else tell('error', t('settings.syncFailed'))
    },
  })
  return { pendingImportFile, importColor, setImportColor, ...commands }
}
