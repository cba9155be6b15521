import type { TFunction } from 'i18next'
import type { ChangeEvent } from 'react'
import { type SharedSetter, type SyncNotification, useCommands, useSharedState, type Watchable } from '../../core'
import { stampAfter } from '../../lib/mergeStamp'
import { hasRoomFor } from '../../platform/storageSize'
import { readTombstones, recordTombstones } from '../../platform/tombstones'
import { deletedTaskIdsKey, isFileImportOfKind, type Task, taskTombstone } from '../../tasks'
import { calendarThread } from '../feeds/calendarThread'
import { tooLarge } from '../ical/countUpTo'

export interface FileImportInput {
  setTasks: SharedSetter<Task[]>
  pushUndo(change: () => void): void
  newestUndoStep: Watchable<object | undefined>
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
  const { setTasks, pushUndo, newestUndoStep, setSyncNotification, t, syncRetentionDays, completedTaskUids } = input
  /** The file whose import the user is asked about, or that is being imported. */
  const [pendingImportFile, setPendingImportFile] = useSharedState<File | null>(null)
  const [importColor, setImportColor] = useSharedState('bg-gray-600')

  const tell = (type: SyncNotification['type'], message: string, step?: object) =>
    setSyncNotification({ type, title: t('sync.icalImportTitle'), message, step })

  const isFileEvent = (task: Task) => isFileImportOfKind(task, false)
  /** Of the events that came from a file, and of all that was deleted. */
  const knownEventIds = () => [
    ...setTasks.now().flatMap(task => (isFileEvent(task) ? task.id : [])),
    ...Object.keys(readTombstones(deletedTaskIdsKey) ?? {}),
  ]

  /**
   * Answers how many have come and gone, and the step of undo, if anything has changed. Null when there is no room for
   * them, or for noting down the deletions: other devices would bring the items back.
   */
  function replaceItems(isReplaced: (task: Task) => boolean, items: Task[]) {
    const now = new Date()
    const [ids, earlier] = [new Set(items.map(({ id }) => id)), setTasks.now().filter(isReplaced)]
    const gone = earlier.filter(({ id }) => !ids.has(id))
    if (!hasRoomFor(items, earlier)) return null
    if (gone.length > 0 && !recordTombstones(deletedTaskIdsKey, gone, now)) return null
    const known = new Set(earlier.map(({ id }) => id))
    const stepBefore = newestUndoStep.now()
    pushUndo(() =>
      setTasks(tasks => [
        ...tasks.filter(task => !isReplaced(task)),
        ...items.map(item => (known.has(item.id) ? item : revived(item, now))),
      ]),
    )
    const step = newestUndoStep.now()
    return { count: items.length, removed: gone.length, step: step === stepBefore ? undefined : step }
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
      // Old to-dos go: their ticks are forgotten, and what was done would be open again.
      const knownIds = asTaskCalendar ? [] : knownEventIds()
      const shown = await calendarThread
        .readFile(file, source, syncRetentionDays, knownIds)
        .catch((error: Error) => error)
      // Meanwhile another file was chosen, or none.
      if (setPendingImportFile.now() !== file) return
      if (typeof shown === 'string') return tell('error', t(`sync.${shown}`))
      if (shown instanceof Error && shown.message === tooLarge) return tell('error', t('sync.calendarTooLarge'))
      const isReplaced = (task: Task) => isFileImportOfKind(task, asTaskCalendar)
      const replaced = shown instanceof Error ? null : replaceItems(isReplaced, shown)
      if (!replaced) return tell('error', t('settings.syncFailed'))
      setPendingImportFile(null)
      const { count, removed, step } = replaced
      const imported = count > 0 ? t('sync.icalImportedCount', { count }) : t('sync.icalImportEmpty')
      const gone = removed > 0 ? ` · ${t('sync.icalRemovedCount', { count: removed })}` : ''
      tell(count > 0 ? 'success' : 'info', imported + gone, step)
    },

    cancelImport: () => setPendingImportFile(null),

    removeFileImportedEvents() {
      const count = setTasks.now().filter(isFileEvent).length
      if (count === 0) return
      if (replaceItems(isFileEvent, [])) tell('success', t('sync.icalRemovedCount', { count }))
      else tell('error', t('settings.syncFailed'))
    },
  })
  return { pendingImportFile, importColor, setImportColor, ...commands }
}
