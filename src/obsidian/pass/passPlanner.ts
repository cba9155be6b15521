import { fromEvent, type SharedSetter } from '../../core'
import type { Goal, Project } from '../../goals'
import { othersThan } from '../../household'
import { addDays, toDateKey } from '../../lib/civilDate'
import { isLaterStamp } from '../../lib/mergeStamp'
import { isTextTarget } from '../../lib/textTarget'
import { getSyncDeviceId } from '../../platform/deviceId'
import { observedStore } from '../../platform/localStore'
import { readTombstones, replaceTombstones } from '../../platform/tombstones'
import { followRetiredChain, noteEdits, noteRetirements, readRetiredTaskIds } from '../../sync'
import {
  collectNoteLinkUpdates,
  type DailyNotes,
  deletedTaskIdsKey,
  deletedVaultKeysKey,
  everybodysReader,
  giveNewIds,
  keptView,
  keyOfNote,
  type ListAccess,
  resolveProjectReference,
  type Task,
  type TaskId,
  type TombstoneMap,
  withSeenNotes,
} from '../../tasks'
import { isDailyNote } from '../../vaultText/lines/noteLines'
import { fillNoteTemplate } from '../../vaultText/notes/noteTemplate'
import { completionWindowOf } from '../../vaultText/rows/bridgeRows'
import { knownPairing } from '../bridge/pairingMeta'
import { applySidebarActions, classifySidebarActions, type Tick } from '../bridge/sidebarActions'
import { noteLinkOf, notePathOf, projectReferenceOf } from '../linked/noteLinks'
import { recordNoteSent } from '../linked/notesSent'
import type { ProjectNotes } from '../linked/projectTasks'
import { dateFormatOf, type ObsidianConfig } from '../settings/obsidianConfig'
import { type VaultHousehold, vaultPersonKey, vaultPersonOf, vaultReaderOf } from '../vaultPerson'
import { readWaiting, writeWaiting } from '../waitingList'
import { claimNotes } from './claimNotes'
import type { Agreement, FoldResult, FoldSettings } from './passTypes'
import { isOfOthers } from './plannerTasks'

export interface PassPlannerInput extends ListAccess, VaultHousehold {
  setDailyNotes: SharedSetter<DailyNotes>
  /** By date, as the user of this device sees them. */
  dailyNotesNow(): DailyNotes
  projects: Project[]
  setObsidianConfig: SharedSetter<ObsidianConfig | null>
  obsidianCompletionDates: boolean
  defaultTaskHeading: string
  dailyNoteTemplate: string
  goals: Goal[]
  updateGoal(id: string, changes: Partial<Goal>): unknown
  updateProject(id: string, changes: Partial<Project>): unknown
  /** Answers the keys whose change the store has refused. */
  saveData(): string[]
}

const longestWaitMs = 60_000

/** Of two deletions the later counts. */
function storeDeletedKeys(deletedKeys: TombstoneMap): void {
  const map = readTombstones(deletedVaultKeysKey) ?? {}
  const later = Object.entries(deletedKeys).filter(([key, at]) => isLaterStamp(at, map[key]))
  if (later.length > 0) replaceTombstones(deletedVaultKeysKey, { ...map, ...Object.fromEntries(later) })
}

/** The planner as a pass over the notes sees and changes it. */
export function createPassPlanner(input: () => PassPlannerInput) {
  const person = () => vaultPersonOf(observedStore, input())
  const seenBy = keptView()
  /** The notes that belong into the vault, by date. A vault that has to wait is not looked at. */
  const reader = () => vaultReaderOf(observedStore, input()) ?? everybodysReader
  const notesNow = () => seenBy(input().setDailyNotes.now(), reader())

  const others = () => new Set(othersThan(input().users, reader().users))

  /** What the vault has just told of projects is drawn a moment later. */
  const told = { before: [] as Project[], after: [] as Project[] }
  const projectsNow = () => (told.before === input().projects ? told.after : input().projects)
  /** Those that are there. */
  const projectNotes = () =>
    projectsNow().flatMap(project => {
      const link = noteLinkOf(project)
      return link && !link.missing ? { id: String(project.id), path: notePathOf(link.path) } : []
    })

  function settings(): FoldSettings {
    const dateFormat = dateFormatOf(observedStore)
    const days = completionWindowOf(knownPairing(observedStore).meta?.scope?.completionWindowDays)
    const projects = new Map(projectNotes().map(({ id, path }) => [path, id]))
    return {
      device: getSyncDeviceId(),
      taskHeading: input().setObsidianConfig.now()?.taskHeading?.trim() || input().defaultTaskHeading,
      completionFormat: input().obsidianCompletionDates ? dateFormat : null,
      // Also while the mode is off here: other devices may have it on.
      viewer: input().multiUserEnabled || reader().isVault ? (person() ?? null) : null,
      others: others(),
      projectReference: (id: TaskId | null | undefined) => projectReferenceOf(input().projects, id),
      projectOf: (reference: string) => resolveProjectReference(reference, input().projects),
      templateOf: date => fillNoteTemplate(input().dailyNoteTemplate, { title: date, date }),
      scope: {
        dateFormat,
        completedSince: addDays(toDateKey(new Date()), -days),
        projectOfNote: path => projects.get(path),
      },
    }
  }

  const typing = { since: 0 }
  const saving = { isOwn: false }

  /** Answers whether all is stored. */
  function save(): boolean {
    saving.isOwn = true
    const refused = input().saveData()
    saving.isOwn = false
    return refused.length === 0
  }

  return {
    /** Whether nobody has said yet whose device this is: everybody would read what stands in the vault. */
    isWaiting: () => vaultReaderOf(observedStore, input()) === null,
    /** Whether the device shows the notes that the vault holds. */
    isShownHere: () => reader().users[0] === input().notesReader.users[0],
    /** Before each pass: the vault belongs to whoever uses the device at the first one in a household. */
    settlePerson(agreed: Agreement['notes']): void {
      const { isVault, users } = reader()
      const [user] = users
      if (!isVault || user === undefined) return
      if (observedStore.read(vaultPersonKey) !== user) observedStore.write(vaultPersonKey, user)
      const notes = input().setDailyNotes.now()
      const next = claimNotes(notes, agreed, user, new Date())
      if (next === notes) return
      noteEdits(observedStore, { dailyNotes: notes }, { dailyNotes: next })
      input().setDailyNotes(fromEvent(next))
      save()
    },
    /** Whether it is the pass itself that saves. */
    isSaving: () => saving.isOwn,
    /** A field is drawn anew when its task gets another id: whoever types goes first, for a while. */
    mayRename(): boolean {
      if (!isTextTarget(document.activeElement)) typing.since = 0
      else typing.since ||= Date.now()
      return !typing.since || Date.now() - typing.since > longestWaitMs
    },
    /** As everything is in this turn. A pass without news asks only for the lists and notes. */
    now: () => ({
      ...input().listsNow(),
      dailyNotes: notesNow(),
      get deletedObsidianKeys() {
        return readTombstones(deletedVaultKeysKey) ?? {}
      },
      get deletedTaskIds() {
        return readTombstones(deletedTaskIdsKey) ?? {}
      },
      get retiredTaskIds() {
        return readRetiredTaskIds()
      },
      get settings() {
        return settings()
      },
    }),
    /** Takes over what has changed, in the same turn. Answers whether all of it is stored. */
    take({ dailyNotes, deletedKeys, retirements, newIds, ...lists }: FoldResult): boolean {
      const [notes, seen] = [input().setDailyNotes.now(), notesNow()]
      // Before the lists: other devices would bring back what has gone.
      const keys = Object.entries(deletedKeys).map(([key, at]) => [
        isDailyNote(key) ? keyOfNote(notes, key, reader()) : key,
        at,
      ])
      storeDeletedKeys(Object.fromEntries(keys))
      noteRetirements(retirements)
      const before = input().listsNow()
      const nextNotes = dailyNotes === seen ? notes : withSeenNotes(notes, seen, dailyNotes, reader())
      // For the other ways of syncing, it is as if all had been typed here.
      noteEdits(observedStore, { ...before, dailyNotes: notes }, { ...lists, dailyNotes: nextNotes })
      input().changeLists({
        ...(lists.tasks !== before.tasks && { tasks: fromEvent(lists.tasks) }),
        ...(lists.unscheduledTasks !== before.unscheduledTasks && {
          unscheduledTasks: fromEvent(lists.unscheduledTasks),
        }),
        ...(lists.recycleBin !== before.recycleBin && { recycleBin: fromEvent(lists.recycleBin) }),
      })
      const { tasks, unscheduledTasks } = input().listsNow()
      giveNewIds(newIds, [...tasks, ...unscheduledTasks])
      if (nextNotes !== notes) input().setDailyNotes(fromEvent(nextNotes))
      return save()
    },
    /** Tasks that were ticked beside the notes. Answers the ticks that are done with. */
    takeTicks(ticks: Tick[]): Tick[] {
      if (ticks.length === 0) return []
      const lists = input().listsNow()
      const now = new Date()
      const deletions = { ...readTombstones(deletedVaultKeysKey), ...readTombstones(deletedTaskIdsKey) }
      const retired = readRetiredTaskIds()
      const people = { others: others() }
      const ownOf = (list: Task[]) => list.filter(task => !isOfOthers(task, people))
      const { apply, stale } = classifySidebarActions(ticks, {
        ...{ ...lists, tasks: ownOf(lists.tasks), unscheduledTasks: ownOf(lists.unscheduledTasks) },
        now,
        isGone: id => id in deletions || lists.recycleBin.some(entry => String(entry.id) === id),
        presentId: id => followRetiredChain(retired, id) ?? id,
      })
      const next = applySidebarActions(lists, apply, now)
      if (next === lists) return [...apply, ...stale]
      input().changeLists(next)
      // Without room, they are taken in again.
      return save() ? [...apply, ...stale] : stale
    },
    /** Open tasks of projects move into their notes. Answers whether any did. */
    moveToProjectNotes({ projectTasks, write }: ProjectNotes): boolean {
      const { viewer } = settings()
      // As long as nobody knows whose device this is, what is somebody's stays.
      const isVisible = ({ assignedUserSyncIds }: Pick<Task | Project, 'assignedUserSyncIds'>) =>
        !(input().multiUserEnabled || viewer) ||
        !assignedUserSyncIds?.length ||
        assignedUserSyncIds.includes(viewer ?? '')
      const others = new Set(projectsNow().flatMap(project => (isVisible(project) ? [] : String(project.id))))
      const notes = new Map(projectNotes().flatMap(({ id, path }) => (others.has(id) ? [] : [[id, path]])))
      if (notes.size === 0) return false
      const lists = input().listsNow()
      const now = new Date()
      const { changed, retirements, additions, removals, sent } = projectTasks({
        ...lists,
        noteOf: id => notes.get(id),
        linkedNotes: [...input().projects, ...input().goals].flatMap(plan => noteLinkOf(plan)?.path ?? []),
        deletedObsidianKeys: readTombstones(deletedVaultKeysKey) ?? {},
        isVisible,
        dateFormat: dateFormatOf(observedStore),
        now,
      })
      if (additions.length + changed.size === 0) return false
      for (const note of sent) recordNoteSent(observedStore, note, now)
      const waiting = readWaiting(observedStore)
      // The words get their new place before they leave the former one.
      write(...additions, ...removals)
      const change = <T extends Task>(list: T[]): T[] =>
        list.some(task => changed.has(task))
          ? fromEvent(list.map(task => (changed.get(task) as T | undefined) ?? task))
          : list
      const [tasks, unscheduledTasks] = [change(lists.tasks), change(lists.unscheduledTasks)]
      input().changeLists({ tasks, unscheduledTasks, recycleBin: change(lists.recycleBin) })
      if (!save()) {
        // Stored without its new id, a task would come back beside its line.
        writeWaiting(observedStore, waiting)
        input().changeLists(lists)
        save()
        return false
      }
      noteRetirements(retirements)
      giveNewIds(retirements, [...tasks, ...unscheduledTasks])
      return true
    },
    /** Which notes belong to which goals and projects. Answers whether that is stored. */
    takeNoteLinks(observations: Parameters<typeof collectNoteLinkUpdates>[0]): boolean {
      const { projects, goals } = collectNoteLinkUpdates(observations, input(), new Date())
      const changes = new Map(projects.map(({ id, updates }) => [id, updates as Partial<Project>]))
      if (changes.size > 0)
        Object.assign(told, {
          before: input().projects,
          after: projectsNow().map(project => ({ ...project, ...changes.get(String(project.id)) })),
        })
      for (const [id, updates] of changes) input().updateProject(id, updates)
      for (const { id, updates } of goals) input().updateGoal(id, updates as Partial<Goal>)
      return projects.length + goals.length === 0 || save()
    },
  }
}

export type PassPlanner = ReturnType<typeof createPassPlanner>
