import i18n, { type TFunction } from 'i18next'
import { toDateKey } from '../lib/civilDate'
import { desktopBridge, isNativeShell } from '../platform/bridges'
import { mayWrite, observedStore } from '../platform/localStore'
import { underLock } from '../platform/locks'
import { runAfter } from '../platform/pageTime'
import { hasOwnWords, type Task, type TaskLists, toBinEntry, type VisibilityTest } from '../tasks'
import { blockTaskId } from '../vaultText/grammar/vaultTaskIds'
import type { NoteOperation } from '../vaultText/notes/applyNoteOperation'
import { asLine } from '../vaultText/notes/lineOfTask'
import { listUnportablePaths } from '../vaultText/notes/noteNames'
import type { NotePlace } from '../vaultText/notes/notePlace'
import { normalizeNewlines } from '../vaultText/notes/sections'
import type { HeartbeatState } from '../vaultText/rows/heartbeat'
import { type OpenVault, readNote, type VaultAccess } from './access/changeNote'
import { hasTasksPlugin, sortedNames, type VaultNotes } from './access/noteFiles'
import {
  clearNativeVault,
  hasTasksPluginNative,
  listNativeNotes,
  openNativeNote,
  readNativeVaultConfig,
} from './access/phoneNotes'
import { phoneVaultConfig, readShellChanges, tellShell } from './access/shellSettings'
import {
  checkVaultAccess,
  disconnectVault,
  pickVaultFolder,
  restoreVaultAccess,
  restoreVaultAccessWithPrompt,
} from './access/vaultAccess'
import { bridgeNotices } from './bridge/copies'
import { placeOfKey } from './bridge/observations'
import { cancelBridgePairing, startBridgePairing } from './bridge/pairing'
import { createBridge, isForPlugin } from './bridge/pluginPass'
import type { PublishedSettings } from './bridge/publish'
import { inFolder } from './folderThread'
import { type LoadedNote, linkedNotes } from './linked/linkedNotes'
import { notePathOf } from './linked/noteLinks'
import { moveToProjectNotes, type ProjectNotes, withoutLine } from './linked/projectTasks'
import { buildCompletionLogEntry, detectCompletionLogCandidates, type LoggedLists } from './log/completionLog'
import { followUndo, type NewLines } from './newLines'
import { createPass } from './pass/pass'
import { dateFormatOf, type ObsidianConfig, tasksPluginKey, vaultSettingsOf } from './settings/obsidianConfig'
import { deliverWaiting, withWaiting } from './waiting'
import { addWaiting, lastTyped, newTaskIds, readWaiting, type WaitingRecord, writeWaiting } from './waitingList'

// The vault as the running planner uses it. Fetched once somebody has connected one.

/** By then, a window knows what another has stored. */
const newsMs = 10_000
const retryMs = 60_000
/** Several ticks in a row are one visit to the note, and none makes the page wait. */
const soonMs = 2000

export const taskWriteFailedMessage = (title: string) => i18n.t('settings.obsidianTaskNotWritten', { title })

const noteFailure = (name: string | null | undefined, error: string) =>
  i18n.t('settings.obsidianNoteNotWritten', { name, error })

function failureMessage(record: WaitingRecord, error: unknown): string | null {
  const { reason, message } = error as Error & { reason?: string }
  if (record.type === 'task_append') return taskWriteFailedMessage(record.task.title)
  if (record.type === 'project_note_description') return noteFailure(record.path, message)
  if (record.type !== 'wiki_note_write') return null
  const { noteName: name } = record
  return reason ? i18n.t('settings.obsidianNoteNameRefused', { name, error: reason }) : noteFailure(name, message)
}

export interface VaultPlanner extends LoggedLists {
  config: ObsidianConfig | null
  recycleBin: unknown[]
  dailyNoteTemplate: string
  isVisibleForUser: VisibilityTest
  /** Whether a plan is for the vault's notes. */
  mayBeWritten: VisibilityTest
  defaultTaskHeading: string
  /** The project's name, or a link to its note. */
  projectReference(id: Task['projectId'] | null): string | null
}

export interface VaultScreen {
  /** As everything is now. */
  planner(): VaultPlanner
  showAccess(access: 'ok' | 'lost'): void
  /** Who writes the vault now. */
  showBridge(state: HeartbeatState): void
  /** Once the vault's plugin has been told where daily notes are. */
  noteTold(): void
  showFailure(message: string): void
  showNotes(notes: VaultNotes): void
}

export function openVault({ planner, showAccess, showBridge, noteTold, showFailure, showNotes }: VaultScreen) {
  let access: VaultAccess | null = null
  let cancelNext = () => {}
  let isPutOff = false

  const opened = (): OpenVault | null => access && { access, settings: vaultSettingsOf(planner().config) }
  const settings = (): PublishedSettings => {
    const { config, defaultTaskHeading } = planner()
    return {
      ...vaultSettingsOf(config),
      taskHeading: config?.taskHeading?.trim() || defaultTaskHeading,
      isUntold: config?.isUntold === true,
    }
  }
  const bridge = createBridge({
    store: observedStore,
    access: () => access,
    settings,
    onTold: noteTold,
    onReturned: () => deliverSoon(),
    waiting: () => waiting(),
    present,
    isUser: userSyncId => planner().isVisibleForUser({ assignedUserSyncIds: [userSyncId] }),
  })

  const pass = createPass({ store: observedStore, vault: opened, settings, bridge })

  /** The line of a new task is made of the task as it is by then. */
  function present(record: WaitingRecord): NoteOperation | null | undefined {
    if (record.type !== 'task_append' && record.type !== 'task_remove') return record
    const { tasks, unscheduledTasks } = planner()
    const id = record.type === 'task_append' ? (record.task as Partial<Task>).id : blockTaskId(String(record.blockId))
    const task = [...tasks, ...unscheduledTasks].find(other => other.id === id)
    // Another window may just have changed the task, and this one has yet to hear of it.
    const notYet = Date.now() - Date.parse(record.createdAt) < newsMs ? undefined : null
    // Undone, and made again.
    if (record.type === 'task_remove') return record.date && task?.obsidianFileDate === record.date ? notYet : record
    if (!task) return notYet
    return { ...record, task: asLine(task, dateFormatOf(observedStore)) }
  }

  /** What waits, as it will stand in the notes. */
  const waiting = (): WaitingRecord[] => [
    ...(bridge.intents() as unknown as WaitingRecord[]),
    ...readWaiting(observedStore).flatMap(record => {
      const operation = bridge.isHeldBack(record) ? null : present(record)
      if (operation === null) return []
      if (record.type === 'task_append')
        return { ...record, task: asLine(record.task as Task, dateFormatOf(observedStore)), ...operation }
      return record
    }),
  ]

  /** Brings what waits on its way into the vault. Only one window at a time does. */
  async function deliver(): Promise<void> {
    isPutOff = false
    if (!mayWrite() || readWaiting(observedStore).length === 0) return
    cancelNext()
    const next = await underLock('tolvane-vault-waiting', async () => {
      showBridge(await bridge.look())
      const isSent = await bridge.flush(
        record => !bridge.isHeldBack(record) && (bridge.isRouted() || isForPlugin(record)),
      )
      const vault = bridge.isRouted() ? null : opened()
      if (!vault) return bridge.isRouted() && !isSent ? retryMs : null
      return deliverWaiting({
        store: observedStore,
        vault,
        now: Date.now,
        present: record => (isForPlugin(record) || bridge.isHeldBack(record) ? undefined : present(record)),
        onFailure(record, error) {
          console.error('Obsidian: failed to write a note', record.type, (error as Error).name)
          const message = failureMessage(record, error)
          if (message) showFailure(message)
        },
      })
    })
    if (next !== null) cancelNext = runAfter(deliver, next)
  }

  function deliverSoon(): void {
    cancelNext()
    cancelNext = runAfter(deliver, soonMs)
    isPutOff = true
  }

  /** Stored first, so that nothing typed is lost while the vault is out of reach. All of them, or none. */
  function write(...operations: NoteOperation[]): void {
    const before = readWaiting(observedStore)
    try {
      for (const operation of operations) addWaiting(observedStore, operation, new Date())
    } catch (error) {
      writeWaiting(observedStore, before)
      throw error
    }
    deliver()
  }

  async function look(): Promise<boolean> {
    const state = await checkVaultAccess(access)
    showAccess(state)
    return state === 'ok'
  }

  async function readNotes(): Promise<void> {
    if (access === 'native') {
      const paths = listNativeNotes('') ?? []
      const names = paths.map(path => (path.split('/').at(-1) ?? '').replace(/\.md$/, ''))
      showNotes({ names: sortedNames(names), unportable: listUnportablePaths(paths) })
    } else if (access) {
      const { names, unportable } = await inFolder(access, 'listVaultNotes', access)
      showNotes({ names: sortedNames(names), unportable })
    }
    const hasPlugin = access === 'native' ? hasTasksPluginNative() : access && (await hasTasksPlugin(access))
    if (hasPlugin !== null) observedStore.write(tasksPluginKey, String(hasPlugin))
  }

  async function restore(isAsked: boolean): Promise<void> {
    if (isNativeShell()) access = readNativeVaultConfig()?.configured ? 'native' : null
    else if (isAsked) access = (await restoreVaultAccessWithPrompt()) ?? access
    else access ??= await restoreVaultAccess()
  }

  /** With what is not in the vault yet. */
  async function load(place: NotePlace): Promise<LoadedNote> {
    try {
      if (!access) await restore(false)
      const vault = opened()
      // Some notes are known by what the vault's plugin tells.
      const told = vault || 'date' in place ? null : pass.textOf(notePathOf(place.name))
      if (!vault && told === null) return null
      const note = vault ? await readNote(vault, place) : { text: told ?? '', lastModified: null }
      const text = withWaiting(waiting(), place, note && normalizeNewlines(note.text))
      return text === null ? { notFound: true } : { text, lastModified: note?.lastModified ?? null }
    } catch (error) {
      console.error('Obsidian: failed to read a note', (error as Error).name)
      return { unreadable: (error as Error).message }
    }
  }

  return {
    /** `isAsked`: right after a press, so the browser may ask for permission. */
    async open(isAsked = false): Promise<boolean> {
      await restore(isAsked)
      return look()
    },
    async sync(): Promise<void> {
      await deliver()
      await readNotes()
    },
    async pick(): Promise<string | null> {
      const folder = await pickVaultFolder()
      if (!folder) return null
      access = folder
      return folder.name
    },
    async disconnect(): Promise<void> {
      cancelNext()
      if (isNativeShell()) clearNativeVault()
      else await disconnectVault()
      access = null
    },
    pass,
    bridge,
    /** Who writes the vault now; answers whether it is its plugin. */
    async lookAtBridge(): Promise<boolean> {
      showBridge(await bridge.look())
      return bridge.isRouted()
    },
    /** What somebody has to do about the plugin; null when all is well. */
    bridgeNotices: (t: TFunction) => bridgeNotices(bridge.status(), t, Date.now()).join(' ') || null,
    startPairing: (deviceToken: string, userSyncId: string | null) =>
      startBridgePairing({ store: observedStore, access, deviceToken, userSyncId, now: new Date() }),
    cancelPairing: () => cancelBridgePairing(access),
    ...linkedNotes({
      load,
      typed: (place, type) => lastTyped(readWaiting(observedStore), place, type),
      write,
    }),
    async openInObsidian(path: string): Promise<void> {
      const note = path.replace(/\.md$/, '')
      const shell = desktopBridge()?.obsidian
      if (!access) await restore(false)
      if (access === 'native') openNativeNote(note)
      else if (shell?.openNote) shell.openNote(note)
      else if (access?.name) {
        const address = `obsidian://open?vault=${encodeURIComponent(access.name)}&file=${encodeURIComponent(note)}`
        window.open(address, '_blank', 'noopener')
      }
    },
    /** What becomes of the tasks of projects that have a note. */
    projectTasks: (wanted: Parameters<ProjectNotes['projectTasks']>[0]) => {
      const records = waiting()
      return moveToProjectNotes({
        ...wanted,
        // Who can't read notes keeps the words where they are.
        textOf: note => access && withWaiting(records, placeOfKey(note), pass.textOf(note)),
      })
    },
    /** The lists without what came out of the vault, or without these of its tasks. What no note has yet stays. */
    withoutTasks(lists: Parameters<typeof withoutVaultTasks>[0], leaving?: readonly Task[]) {
      const newIds = newTaskIds(observedStore)
      const ids = leaving && new Set(leaving.map(({ id }) => id))
      return withoutVaultTasks(lists, ({ id }) => !newIds.has(id) && (!ids || ids.has(id)), new Date())
    },
    write,
    deliver,
    deliverSoon,
    /** Whoever reads the notes finds there what was only put off. */
    deliverPutOff: async () => isPutOff && deliver(),
    tellShell,
    phoneVaultConfig,
    readShellChanges,
    /** What undo and redo mean for the lines of new tasks. */
    followUndo: (lines: NewLines, before: LoggedLists, after: LoggedLists): NoteOperation[] =>
      followUndo(lines, before, after, {
        textOf: pass.textOf,
        lineOf: task => asLine(task, dateFormatOf(observedStore)),
      }),
    /** The log's entries for what was completed in between. */
    logEntries(before: LoggedLists, after: LoggedLists): NoteOperation[] {
      const { config, dailyNoteTemplate, mayBeWritten, projectReference } = planner()
      if (!config?.completionLogEnabled) return []
      const settings = {
        ...vaultSettingsOf(config),
        ...{ completionLogHeading: config?.completionLogHeading, dailyNoteTemplate, projectReference },
        today: toDateKey(new Date()),
      }
      return detectCompletionLogCandidates(before, after, mayBeWritten).map(candidate =>
        buildCompletionLogEntry(candidate, settings),
      )
    },
    /** The user has chosen a folder in another window: this one would go on in the former. */
    async followFolder(): Promise<void> {
      if (!isNativeShell()) access = await restoreVaultAccess()
    },
    /** What is still to be written waits for the next planner. */
    end(): void {
      cancelNext()
      access = null
    },
  }
}

export type Vault = ReturnType<typeof openVault>

/**
 * The lists without those of the vault's tasks that are leaving it. What was made here stays, and others with words of their own
 * can be found in the recycle bin.
 */
function withoutVaultTasks(
  { tasks, unscheduledTasks, recycleBin }: Omit<TaskLists, 'recurringTasks'>,
  isLeaving: (task: Task) => boolean,
  now: Date,
) {
  const own = (list: Task[]) => list.map(task => (task.obsidianPlaced && isLeaving(task) ? withoutLine(task) : task))
  const isGone = (task: Task) => task.importSource === 'obsidian' && isLeaving(task)
  const kept = (list: Task[], place: 'calendar' | 'inbox') =>
    own(list)
      .filter(task => isGone(task) && hasOwnWords(task))
      .map(task => ({ ...toBinEntry(task, place, now), _leftVault: true }))
  return {
    tasks: own(tasks).filter(task => !isGone(task)),
    unscheduledTasks: own(unscheduledTasks).filter(task => !isGone(task)),
    recycleBin: [...recycleBin, ...kept(tasks, 'calendar'), ...kept(unscheduledTasks, 'inbox')],
  }
}
