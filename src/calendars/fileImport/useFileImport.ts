import type { TFunction } from 'i18next'
import type { ChangeEvent } from 'react'
import {
  parseLike,
  type SharedSetter,
  type SyncNotification,
  useCommands,
  useSharedState,
  type Watchable,
} from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { readText, unsavedTexts } from '../../platform/localStore'
import { hasRoomFor } from '../../platform/storageSize'
import { readTombstones, recordTombstones } from '../../platform/tombstones'
import {
  deletedTaskIdsKey,
  isFileImportOfKind,
  scheduledTasksKey,
  storedRecords,
  type Task,
  taskTombstone,
} from '../../tasks'
import { firstShownDate } from '../dateWindow'
import { type EventNotes, eventNotesKey, overlayEventNotes } from '../eventNotes'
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

/** Of what the planner notes down in each new item: when it was changed, and its first plan. */
const bookkeepingLength = 116

/**
 * Whether the store can hold these items and the ids of those that go. It is asked what it has: after an "Undo" for which
 * it had no room, that is less than what is shown.
 */
function hasRoomForItems(items: Task[], going: Task[], isReplaced: (task: Task) => boolean): boolean {
  const deletedIds = readTombstones(deletedTaskIdsKey) ?? {}
  const nextIds = { ...deletedIds, ...Object.fromEntries(going.map(({ id }) => [id, new Date()])) }
  const stored = storedRecords(scheduledTasksKey, isReplaced) ?? []
  const bare = stored.map(({ lastModified, originalPlan, subtasks, ...item }) => item)
  const idsLength = JSON.stringify(nextIds).length - JSON.stringify(deletedIds).length
  return hasRoomFor(items, bare, idsLength + bookkeepingLength * (items.length - bare.length))
}

/** Also those that a full store has refused. None where they can't be read: no file has to wait for that. */
function notesNow(): EventNotes {
  try {
    return parseLike<EventNotes>(unsavedTexts()[eventNotesKey] ?? readText(eventNotesKey) ?? '{}', {})
  } catch {
    return {}
  }
}

/** What the store would hold of all tasks with these items in place of others. */
function storedWith(items: Task[], isReplaced: (task: Task) => boolean): Record<string, string> {
  const rest = storedRecords(scheduledTasksKey, task => !isReplaced(task))
  return rest ? { [scheduledTasksKey]: JSON.stringify([...rest, ...items]) } : {}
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
  /**
   * Which past events come with a file: those that came earlier, present or deleted. Where these have no room, only the
   * present ones, then only those with a note of the user, and at last none.
   */
  function knownEventIds() {
    const since = firstShownDate(toDateKey(new Date()), syncRetentionDays)
    const present = overlayEventNotes(setTasks.now(), notesNow(), since).filter(isFileEvent)
    const ids = present.map(({ id }) => id)
    const notedIds = present.flatMap(({ id, eventNote }) => (eventNote ? id : []))
    return [[...ids, ...Object.keys(readTombstones(deletedTaskIdsKey) ?? {})], ids, notedIds, []]
  }

  /**
   * Answers how many have come and gone, and the step of undo, if anything has changed. Null when there is no room for
   * them, or for noting down the deletions: other devices would bring the items back.
   */
  function replaceItems(isReplaced: (task: Task) => boolean, items: Task[]) {
    const now = new Date()
    const [ids, earlier] = [new Set(items.map(({ id }) => id)), setTasks.now().filter(isReplaced)]
    const known = new Set(earlier.map(({ id }) => id))
    const [gone, added] = [earlier.filter(({ id }) => !ids.has(id)), items.filter(({ id }) => !known.has(id))]
    const noteDeletions = (rest?: Record<string, string>) => recordTombstones(deletedTaskIdsKey, gone, now, rest)
    if (!hasRoomForItems(items, gone, isReplaced)) return null
    if (gone.length > 0 && !noteDeletions()) {
      // "Undo" has to note down the new ones.
      const canUndo = hasRoomForItems(items, [...gone, ...added], isReplaced)
      // Together with the new ones: a file sync keeps the words of what has gone, and would take their room.
      if (!canUndo || !noteDeletions(storedWith(items, isReplaced))) return null
    }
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

  function tellOfImport({ count, removed, step }: NonNullable<ReturnType<typeof replaceItems>>) {
    const imported = count > 0 ? t('sync.icalImportedCount', { count }) : t('sync.icalImportEmpty')
    const gone = removed > 0 ? ` · ${t('sync.icalRemovedCount', { count: removed })}` : ''
    tell(count > 0 ? 'success' : 'info', imported + gone, step)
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
      const choices = asTaskCalendar ? [[]] : knownEventIds()
      for (const knownIds of choices) {
        const shown = await calendarThread
          .readFile(file, source, syncRetentionDays, knownIds)
          .catch((error: Error) => error)
        // Meanwhile another file was chosen, or none.
        if (setPendingImportFile.now() !== file) return
        // Only what had no room is left out now.
        if (typeof shown === 'string' && knownIds !== choices[0]) break
        if (typeof shown === 'string') return tell('error', t(`sync.${shown}`))
        if (shown instanceof Error)
          return tell('error', t(shown.message === tooLarge ? 'sync.calendarTooLarge' : 'settings.syncFailed'))
        const replaced = replaceItems(task => isFileImportOfKind(task, asTaskCalendar), shown)
        if (!replaced) continue
        setPendingImportFile(null)
        return tellOfImport(replaced)
      }
      tell('error', t('sync.icalNoRoom'))
    },

    cancelImport: () => setPendingImportFile(null),

    removeFileImportedEvents() {
      const count = setTasks.now().filter(isFileEvent).length
      if (count === 0) return
      if (replaceItems(isFileEvent, [])) tell('success', t('sync.icalRemovedCount', { count }))
      else tell('error', t('task.nothingDeleted'))
    },
  })
  return { pendingImportFile, importColor, setImportColor, ...commands }
}
