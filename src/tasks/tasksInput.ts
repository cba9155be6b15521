import type { TFunction } from 'i18next'
import type { OnboardingStep, PlayUISound, SharedSetter, SyncNotification, UndoToast } from '../core'
import type { Goal, Project } from '../goals'
import type { FrameInstance, FreeSlot } from '../lib/busyTime'
import type { DayTime } from '../lib/civilDate'
import type { DayRoutine, RoutineCompletions } from '../lib/routineItems'
import type { RecurringTask, RecycleBinEntry, Task, VisibilityTest } from './records'
import type { ListAccess } from './taskChanges'

/** A change that tells by itself how it is taken back and made again. */
interface OwnUndoStep {
  undo(): { ok: boolean }
  redo(): { ok: boolean }
}

/** What changes of the tasks need of the rest of the planner, under the names of the contexts. */
export interface TasksInput extends ListAccess {
  dataLoaded: boolean
  recycleBin: RecycleBinEntry[]
  pushUndo(change: () => void): void
  pushUndoAction(step: OwnUndoStep): void
  setUndoToast: SharedSetter<UndoToast<Task> | null>
  setSyncNotification(notification: SyncNotification): void
  playUISound: PlayUISound
  markOnboardingStep(step: OnboardingStep): void

  t: TFunction
  language: string
  use24HourClock: boolean
  formatTime(time: string | null | undefined): string
  followUpTag: string
  allTags: string[]
  /** The notes of the vault. */
  noteNames: string[]
  /** A new task with the name by which the notes vault will know it, if it belongs there. */
  asVaultTask<Added extends Task | RecurringTask>(added: Added): Added
  /** Shows a new task until the filters change. */
  showAdded(added: Task | RecurringTask): void
  /** With several users, what the present one sees; another function after each change of user. */
  isVisibleForUser: VisibilityTest

  currentTime: Date
  selectedDate: Date
  /** The free slot of a timeline that the pointer is at; a new task begins there. */
  takeHoveredSlot(): DayTime | undefined
  computeAvailableSlots(frame: FrameInstance): FreeSlot[]
  /** The time frame of now, for which a task may have been proposed. */
  activeFrameNudgeKey: string
  todayRoutines: DayRoutine[]
  routinesDate: string
  routineCompletions: RoutineCompletions
  routinesEnabled: boolean

  goals: Goal[]
  projects: Project[]
  goalsProjectsEnabled: boolean
  addProject(fields: Partial<Project> & { title: string }): Project

  setEventNote(event: Task, text: string): void
  openMobileEditNativeEvent(event: Task): void
  /** Tells the calendar of a to-do whether that is done. */
  markTodo(todo: Task, completed: boolean): void
}
