import type { TFunction } from 'i18next'
import { useEffect } from 'react'
import type { SharedSetter } from '../core'
import { isFromSync, onForeground, useCommands, useSharedState } from '../core'
import type { Goal, Project } from '../goals'
import { toDateKey } from '../lib/civilDate'
import { stripTagFromTitle } from '../lib/titleText'
import { isNativeShell } from '../platform/bridges'
import { observedStore } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import {
  type DailyNotes,
  dailyNoteText,
  type ListAccess,
  parseRecurringId,
  type RecurringTask,
  type Task,
  type VisibilityTest,
} from '../tasks'
import type { VaultNotes } from './access/noteFiles'
import { dailyNotePath } from './grammar/datePatterns'
import { setProjectField } from './grammar/lineMetadata'
import { vaultTaskIdentity } from './grammar/vaultTaskIds'
import { noteLinkOf } from './linked/noteLinks'
import { useLinkedNotes } from './linked/useLinkedNotes'
import type { NoteOperation } from './notes/applyNoteOperation'
import { type ObsidianConfig, vaultSettingsOf } from './settings/obsidianConfig'
import { useObsidianConfig } from './settings/useObsidianConfig'
import { noteUnseen, tellUnseen } from './unseenNotes'
import type { Vault } from './vault'
import { addWaiting } from './waitingList'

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
  dailyNotes: DailyNotes
  setDailyNotes: SharedSetter<DailyNotes>
  dailyNoteTemplate: string
  pushUndo(change: () => void): void
  isVisibleForUser: VisibilityTest
}

const passMs = 5 * 60_000
const shownMs = 3000
const isVaultTitle = (title: string) => /(^|\s)#obsidian(?![\p{L}\p{N}_/-])/iu.test(title)

/** By name, so that the line of a task leads to its project. */
function referenceOf(projects: Project[], id: Task['projectId'] | null): string | null {
  const project = id == null ? undefined : projects.find(other => String(other.id) === String(id))
  const link = noteLinkOf(project)
  if (!project || !link || link.missing) return project?.title ?? null
  const { name } = link
  return name.split('/').at(-1) === project.title ? `[[${name}]]` : `[[${name}|${project.title}]]`
}

const fetchVault = () => import('./vault')

/** The user's notes vault. Until one is connected, only its settings are read. */
export function useObsidian(input: ObsidianInput) {
  const config = useObsidianConfig()
  const { obsidianConfig, setObsidianConfig, setObsidianSyncStatus, setObsidianSyncError, setObsidianVaultAccess } =
    config
  const [vaultNotes, setVaultNotes] = useSharedState<VaultNotes>({ names: [], unportable: [] })
  const [held, hold] = useSharedState<{ vault: Vault | null }>({ vault: null })
  const defaultTaskHeading = `## ${input.t('dailyNotes.tasks')}`

  function fail(message: string) {
    setObsidianSyncError(message)
    setObsidianSyncStatus('error')
  }
  const failBy = (error: unknown) => fail((error as Error).message)

  const { planner, write } = useCommands({
    /** As everything is now: the vault outlives the picture in which it was opened. */
    planner: () => ({
      ...input.listsNow(),
      config: setObsidianConfig.now(),
      dailyNoteTemplate: input.dailyNoteTemplate,
      isVisibleForUser: input.isVisibleForUser,
      projectReference: (id: Task['projectId'] | null) => referenceOf(input.projects, id),
    }),
    /** Kept before the vault's code is there, as the page may be going. Answers whether there was room. */
    write(operation: NoteOperation): boolean {
      try {
        addWaiting(observedStore, operation, new Date())
      } catch (error) {
        failBy(error)
        return false
      }
      open()
        .then(vault => vault.deliver())
        .catch(failBy)
      return true
    },
  })

  async function open(): Promise<Vault> {
    const { openVault } = await fetchVault()
    const vault =
      hold.now().vault ??
      openVault({
        planner,
        showAccess: setObsidianVaultAccess,
        showFailure: fail,
        showNotes: setVaultNotes,
      })
    hold({ vault })
    return vault
  }

  // `untold`: by date, the texts that edits began with for which there was no room.
  const [last] = useSharedState(() => ({ notes: input.dailyNotes, untold: {} as Record<string, string> }))

  function tellDay(date: string): boolean {
    const content = dailyNoteText(input.setDailyNotes.now()[date])
    const tell = (origin: string) => write({ type: 'daily_note_write', date, content, origin })
    const isTold = tellUnseen(observedStore, date, tell, last.untold[date])
    if (isTold) delete last.untold[date]
    return isTold
  }

  /** The vault has yet to see what was written before. */
  function connect(next: ObsidianConfig): void {
    setObsidianConfig(next)
    noteUnseen(observedStore, {}, input.setDailyNotes.now(), true)
  }

  const linked = useLinkedNotes({
    ...input,
    open,
    heldVault: () => hold.now().vault,
    isEnabled: () => Boolean(setObsidianConfig.now()?.enabled),
    fail,
  })

  const commands = useCommands({
    async performObsidianSync(isAsked = true): Promise<void> {
      if (config.setObsidianSyncStatus.now() === 'syncing') return
      const wasLost = setObsidianVaultAccess.now() === 'lost'
      if (isAsked) setObsidianSyncStatus('syncing')
      try {
        const vault = await open()
        if (!(await vault.open(isAsked))) {
          // On a phone, only the shell knows whether there is one.
          if (setObsidianConfig.now()?.enabled && (isAsked || !wasLost))
            fail(input.t('settings.obsidianVaultAccessLost'))
          return
        }
        if (isNativeShell() && !setObsidianConfig.now()?.enabled) connect(vault.phoneVaultConfig())
        setObsidianSyncError(null)
        await vault.sync()
        config.setObsidianLastSynced(new Date().toISOString())
        if (!setObsidianSyncError.now()) setObsidianSyncStatus(status => (status === 'error' ? 'idle' : status))
        // What has failed meanwhile has told so.
        if (!isAsked || setObsidianSyncError.now()) return
        setObsidianSyncStatus('success')
        setTimeout(() => setObsidianSyncStatus(status => (status === 'success' ? 'idle' : status)), shownMs)
      } catch (error) {
        failBy(error)
      } finally {
        setObsidianSyncStatus(status =>
          status === 'syncing' ? (setObsidianSyncError.now() ? 'error' : 'idle') : status,
        )
      }
    },
    /** Lets the user show the folder. Another one keeps the other settings. */
    async chooseVault(): Promise<void> {
      const vault = await open()
      const vaultName = await vault.pick()
      if (vaultName === null) return
      connect({ dailyNotesPath: '', ...setObsidianConfig.now(), enabled: true, vaultName })
      await commands.performObsidianSync()
    },
    /** Other devices would bring its tasks back, or lose theirs: while the planner is shared, they stay. */
    async disconnectObsidian(isShared: boolean): Promise<void> {
      const [vault, { withoutVaultTasks }] = [await open(), await fetchVault()]
      await vault.disconnect()
      setObsidianConfig(null)
      config.setObsidianLastSynced(null)
      setVaultNotes({ names: [], unportable: [] })
      setObsidianVaultAccess('unknown')
      if (isShared) return
      input.pushUndo(() => input.changeLists(withoutVaultTasks(input.listsNow(), new Date())))
    },
    changeObsidianConfig: (changes: ObsidianConfig) =>
      setObsidianConfig(present => present && { ...present, ...changes }),
    /** A new task that bears "#obsidian" gets a line in today's note, by which it stays known. */
    asVaultTask<Added extends Task | RecurringTask>(added: Added): Added {
      const present = setObsidianConfig.now()
      const project = input.projects.find(({ id }) => String(id) === String(added.projectId))
      const isPlain =
        !present?.enabled || !isVaultTitle(added.title) || 'recurrence' in added || project?.obsidianNotePath
      if (isPlain || parseRecurringId(added.id)) return added
      const date = toDateKey(new Date())
      const bare = stripTagFromTitle(added.title, 'obsidian')
      const rawTitle = project ? setProjectField(bare, referenceOf(input.projects, added.projectId) ?? '') : bare
      const { tasks, unscheduledTasks, recycleBin } = input.listsNow()
      const taken = new Set([...tasks, ...unscheduledTasks, ...recycleBin].map(({ id }) => String(id)))
      const task = { ...added, ...vaultTaskIdentity(rawTitle, date, id => taken.has(id)) }
      const settings = vaultSettingsOf(present)
      write({
        type: 'task_append',
        date,
        path: dailyNotePath(settings.dailyNotesPath ?? '', date, settings.dailyNotePattern),
        heading: present.taskHeading?.trim() || defaultTaskHeading,
        template: input.dailyNoteTemplate,
        task: task as unknown as Task,
      })
      return task
    },
    /** The text of a day as the vault has it now; null when there is none to show. */
    async loadFreshDailyNote(date: string): Promise<string | null> {
      if (!setObsidianConfig.now()?.enabled || !tellDay(date)) return null
      const stored = dailyNoteText(input.setDailyNotes.now()[date])
      const text = await (await open()).read({ date })
      // What has come into the day meanwhile is joined when it is opened next.
      const isChanged = dailyNoteText(input.setDailyNotes.now()[date]) !== stored
      if (text === null || text === stored || (!text && stored) || isChanged) return null
      input.setDailyNotes(notes => ({
        ...notes,
        [date]: { text, lastModified: new Date().toISOString(), fromObsidian: true },
      }))
      return text
    },
  })

  const isOn = input.dataLoaded && !isTrayWindow() && (obsidianConfig?.enabled || isNativeShell())
  const { performObsidianSync } = commands
  useEffect(() => {
    if (!isOn) return
    const pass = () => void performObsidianSync(false)
    pass()
    const timer = setInterval(pass, passMs)
    const endForeground = onForeground(pass)
    return () => {
      clearInterval(timer)
      endForeground()
    }
  }, [isOn, performObsidianSync])

  const { tasks, unscheduledTasks, recurringTasks, dailyNotes } = input
  const { vault } = held
  // The next planner may be somebody else's, with a vault of their own.
  useEffect(() => vault?.end, [vault])
  const { obsidianLaunchOnWrite } = config
  useEffect(() => {
    if (isOn) vault?.tellShell(obsidianConfig, obsidianLaunchOnWrite)
  }, [isOn, vault, obsidianConfig, obsidianLaunchOnWrite])
  useEffect(() => {
    if (isOn) vault?.noticeLists({ tasks, unscheduledTasks, recurringTasks }).forEach(write)
  }, [isOn, vault, tasks, unscheduledTasks, recurringTasks, write])

  // Whoever writes a day's note, in either layout: the same text belongs into the vault. What a sync brings is noted where it
  // comes in, and another window tells of its own.
  useEffect(() => {
    const { notes: before, untold } = last
    last.notes = dailyNotes
    if (!isOn || !obsidianConfig?.enabled || before === dailyNotes || isFromSync(dailyNotes)) return
    for (const [date, note] of Object.entries(dailyNotes)) {
      const origin = dailyNoteText(before[date])
      if (note === before[date] || note.fromObsidian || origin === dailyNoteText(note)) continue
      untold[date] ??= origin
      tellDay(date)
    }
  })

  return { ...config, ...commands, ...linked, defaultTaskHeading, vaultNotes }
}
