/*
 * Ties the planner's React state to the notes vault by turning new tasks, undo and completed work
 * into note operations. An operation is first stored in the waiting list, synchronously, and only
 * then delivered by the vault, whose code is imported on first use and whose one instance is held
 * in shared state. Effects compare the lists of each render with those the vault last saw, and end
 * the vault when the planner goes. Commands and callbacks may run long after the render that made
 * them, so they ask `now()` and `listsNow()` for the present state.
 */
import type { TFunction } from 'i18next'
import { useEffect, useState } from 'react'
import { useCommands, useSharedState } from '../core'
import type { Goal, Project } from '../goals'
import { sameData } from '../lib/canonicalJson'
import { toDateKey } from '../lib/civilDate'
import { stripTagFromTitle } from '../lib/titleText'
import { isNativeShell } from '../platform/bridges'
import { observedStore, observeOtherWindows } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import { noteRetirements } from '../sync'
import {
  followNewIds,
  type ListAccess,
  parseRecurringId,
  type RecurringTask,
  type Task,
  type VisibilityTest,
  withNewIds,
} from '../tasks'
import { dailyNotePath } from '../vaultText/grammar/datePatterns'
import { setProjectField } from '../vaultText/grammar/lineMetadata'
import { formatPrefix, titleBehind } from '../vaultText/grammar/linePrefixes'
import { blockIdSuffix } from '../vaultText/grammar/lineSuffixes'
import { vaultTaskIdentity } from '../vaultText/grammar/vaultTaskIds'
import type { NoteOperation } from '../vaultText/notes/applyNoteOperation'
import type { ProjectNoteOperation } from '../vaultText/rows/bridgeRows'
import type { HeartbeatState } from '../vaultText/rows/heartbeat'
import type { VaultNotes } from './access/noteFiles'
import { noteLeftFolder, placeOfNotes } from './leftFolder'
import { noteLinkOf, projectReferenceOf } from './linked/noteLinks'
import { useLinkedNotes } from './linked/useLinkedNotes'
import type { LoggedLists } from './log/completionLog'
import type { NewLines } from './newLines'
import { type ObsidianConfig, vaultChoiceKey, vaultSettingsOf } from './settings/obsidianConfig'
import { useObsidianConfig } from './settings/useObsidianConfig'
import type { Vault } from './vault'
import { isForVault } from './vaultPerson'
import { addWaiting, forgetWritten, readWaiting } from './waitingList'

interface ObsidianInput extends ListAccess {
  t: TFunction
  dataLoaded: boolean
  tasks: Task[]
  unscheduledTasks: Task[]
  recurringTasks: RecurringTask[]
  goals: Goal[]
  projects: Project[]
  updateGoal(id: string, changes: Partial<Goal>): unknown
  updateProject(id: string, changes: Partial<Project>): unknown
  dailyNoteTemplate: string
  isVisibleForUser: VisibilityTest
}

/**
 * The tag has to stand at the start or after a space and end there, in upper or lower case: "Call
 * #Obsidian" and "#obsidian, call" match, "#obsidian-sync", "#obsidians" and "x#obsidian" don't.
 */
const isVaultTitle = (title: string) => /(^|\s)#obsidian(?![\p{L}\p{N}_/-])/iu.test(title)

const fetchVault = () => import('./vault')

/** The user's notes vault. Until one is connected, only its settings are read. */
export function useObsidian(input: ObsidianInput) {
  const config = useObsidianConfig()
  const { obsidianConfig, setObsidianConfig, setObsidianSyncStatus, setObsidianSyncError, setObsidianVaultAccess } =
    config
  /** The very state, as long as nothing has changed. */
  const showBridge = (next: HeartbeatState) =>
    config.setBridgeHeartbeat(known => (sameData(known, next) ? known : next))
  const [vaultNotes, setVaultNotes] = useSharedState<VaultNotes>({ names: [], unportable: [] })
  const [vault, hold] = useSharedState<Vault | null>(null)
  // Made once and changed in place, so filling it renders nothing: `asVaultTask` adds the lines it
  // writes, and the last effect hands them to `followUndo`.
  const [newLines] = useState((): NewLines => new Map())
  /** As the vault last saw them. */
  const [last] = useState({ lists: null as LoggedLists | null })
  const defaultTaskHeading = `## ${input.t('dailyNotes.tasks')}`

  function fail(message: string) {
    setObsidianSyncError(message)
    setObsidianSyncStatus('error')
  }
  const failBy = (error: unknown) => fail((error as Error).message)

  // Narrower than what the user may see: a plan must also belong to the person whose vault this
  // is. The vault gets both tests, the linked notes only this one.
  const mayBeWritten: VisibilityTest = plan => input.isVisibleForUser(plan) && isForVault(observedStore, plan)

  const { planner, keep, write } = useCommands({
    /** As everything is now: the vault outlives the picture in which it was opened. */
    planner: () => ({
      ...input.listsNow(),
      config: setObsidianConfig.now(),
      dailyNoteTemplate: input.dailyNoteTemplate,
      isVisibleForUser: input.isVisibleForUser,
      mayBeWritten,
      defaultTaskHeading,
      projectReference: (id: Task['projectId'] | null) => projectReferenceOf(input.projects, id),
    }),
    /** Kept before the vault's code is there, as the page may be going. Answers whether there was room. */
    keep(operation: NoteOperation | ProjectNoteOperation): boolean {
      try {
        addWaiting(observedStore, operation, new Date())
        return true
      } catch (error) {
        failBy(error)
        return false
      }
    },
    // True means stored, not yet written into a note. If the import or the delivery fails later,
    // the failure is shown and the answer stays true.
    write(operation: NoteOperation | ProjectNoteOperation): boolean {
      if (!keep(operation)) return false
      open()
        .then(vault => vault.deliver())
        .catch(failBy)
      return true
    },
  })

  async function open(): Promise<Vault> {
    const held = hold.now()
    if (held) return held
    // Another call may open a vault during this wait, so `hold` is asked again below. From there
    // to `hold(vault)` nothing is awaited, and two calls can't each make their own.
    const { openVault } = await fetchVault()
    const vault =
      hold.now() ??
      openVault({
        planner,
        showAccess: setObsidianVaultAccess,
        showBridge,
        noteTold: () => setObsidianConfig(present => present && { ...present, isUntold: undefined }),
        showFailure: fail,
        showNotes: next => setVaultNotes(known => (sameData(known, next) ? known : next)),
      })
    hold(vault)
    return vault
  }

  const linked = useLinkedNotes({
    ...input,
    isVisibleForUser: mayBeWritten,
    open,
    heldVault: hold.now,
    isEnabled: () => Boolean(setObsidianConfig.now()?.enabled),
    fail,
    write,
  })

  const commands = useCommands({
    openVault: open,
    /** Where daily notes are, the vault's plugin is told, too. */
    changeObsidianConfig(changes: ObsidianConfig): void {
      const present = setObsidianConfig.now()
      if (!present) return
      // Each change marks the settings as untold, until the vault calls `noteTold`, which clears
      // the mark.
      const next = { ...present, ...changes, isUntold: true }
      const [place, nextPlace] = [present, next].map(config => placeOfNotes(vaultSettingsOf(config))) as [
        string,
        string,
      ]
      if (place !== nextPlace) {
        noteLeftFolder(place, nextPlace)
        forgetWritten(observedStore)
      }
      setObsidianConfig(next)
    },
    /** A new task that bears "#obsidian" gets a line in today's note, by which it stays known. */
    asVaultTask<Added extends Task | RecurringTask>(added: Added): Added {
      const present = setObsidianConfig.now()
      const project = input.projects.find(({ id }) => String(id) === String(added.projectId))
      const bare = stripTagFromTitle(added.title, 'obsidian')
      const hasOwnNote = noteLinkOf(project)?.missing === false
      // Such a task stays as it is, tag included: without an enabled vault or the tag, with a
      // title that is nothing but the tag, when it recurs, or when its project has a note that
      // exists.
      const isPlain = !present?.enabled || !isVaultTitle(added.title) || !bare || 'recurrence' in added || hasOwnNote
      if (isPlain || parseRecurringId(added.id) || !isForVault(observedStore, added)) return added
      // Asked once, as the line's prefix, the task's id and the note's path must agree, even
      // around midnight.
      const date = toDateKey(new Date())
      const title = project ? setProjectField(bare, projectReferenceOf(input.projects, added.projectId) ?? '') : bare
      const rawTitle = titleBehind(formatPrefix(added, date), title)
      // After a title such as "x ^2" the line takes no reference, and would come back as another task.
      if (!blockIdSuffix('any', rawTitle)) return added
      const { tasks, unscheduledTasks, recycleBin } = input.listsNow()
      // Of several tasks that are made at once, the earlier ones are in no list yet.
      const made = readWaiting(observedStore).flatMap(record => (record.type === 'task_append' ? record.task : []))
      // Ids are compared as strings. The recycle bin counts too, or a task restored from it could
      // meet a new one with the same id.
      const taken = new Set(
        [...tasks, ...unscheduledTasks, ...recycleBin, ...(made as Task[])].map(({ id }) => String(id)),
      )
      const task = { ...added, ...vaultTaskIdentity(rawTitle, date, id => taken.has(id)) }
      // Undone, it doesn't come back with the line that was written for it.
      noteRetirements([{ id: String(added.id), successor: task.id, retiredAt: new Date().toISOString() }])
      const settings = vaultSettingsOf(present)
      // Path, heading and template are fixed now, though delivery may come later; the line itself
      // is made from the task as it is by then. A heading of spaces only falls back to the
      // default, and " ## Plan " becomes "## Plan".
      const addition: NoteOperation = {
        type: 'task_append',
        date,
        path: dailyNotePath(settings.dailyNotesPath ?? '', date, settings.dailyNotePattern),
        heading: present.taskHeading?.trim() || defaultTaskHeading,
        template: input.dailyNoteTemplate,
        task: task as unknown as Task,
      }
      write(addition)
      newLines.set(task.id, { addition, isUndone: false })
      return task
    },
  })

  // A native shell counts even without an enabled config, a tray window never does.
  const isOn = input.dataLoaded && !isTrayWindow() && (obsidianConfig?.enabled || isNativeShell())
  const { tasks, unscheduledTasks, recurringTasks } = input
  // The next planner may be somebody else's, with a vault of their own.
  useEffect(() => {
    // Ending cancels the next delivery and drops the folder, but leaves the waiting list in
    // storage.
    if (!vault) return
    const endHearing = observeOtherWindows(({ key }) => key === vaultChoiceKey && vault.followFolder())
    return () => {
      endHearing()
      vault.end()
    }
  }, [vault])
  const { obsidianLaunchOnWrite } = config
  useEffect(() => {
    if (isOn) vault?.tellShell(obsidianConfig, obsidianLaunchOnWrite)
  }, [isOn, vault, obsidianConfig, obsidianLaunchOnWrite])
  // Tasks that get new ids get them in the remembered lists as well, otherwise the next comparison
  // couldn't match a task with its former state.
  useEffect(
    () =>
      followNewIds(() => {
        last.lists = last.lists && withNewIds(last.lists)
      }),
    [last],
  )
  const isLogged = obsidianConfig?.completionLogEnabled
  // While the log is on and the vault's code is missing, the remembered lists stay as they were. A
  // task open at loading and ticked before the vault is there thus still shows as a change from
  // open to done once it is.
  useEffect(() => {
    const before = last.lists
    // What is done before the vault's code is there is logged then.
    if (isOn && !vault && isLogged && before) return
    const lists = { tasks, unscheduledTasks, recurringTasks }
    // Switched off, it forgets the lists, so switching on again starts a new comparison instead of
    // logging all that changed in between. The first run with no earlier lists only remembers.
    last.lists = isOn ? lists : null
    if (!isOn || !vault || !before) return
    for (const operation of vault.followUndo(newLines, before, lists)) write(operation)
    const entries = vault.logEntries(before, lists)
    // `filter` calls `keep` for every entry, where `some` would stop at the first one stored.
    // Delivery is put off, so that several ticks in a row make one visit to the note.
    if (entries.filter(entry => keep(entry)).length > 0) vault.deliverSoon()
  }, [isOn, vault, isLogged, tasks, unscheduledTasks, recurringTasks, keep, write, newLines, last])

  return {
    ...config,
    ...commands,
    ...linked,
    defaultTaskHeading,
    vaultNotes,
    setVaultNotes,
    tellVaultFailure: fail,
  }
}
