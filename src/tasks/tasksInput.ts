import type { TFunction } from 'i18next'
import type { DesktopView, OnboardingProgress, OnboardingStep, PhoneView, PlayUISound, SharedSetter } from '../core'
import type { DesktopSpace, Goal, Project } from '../goals'
import type { Frame } from '../lib/busyTime'
import type { DayTime } from '../lib/civilDate'
import type { DayRoutine, RoutineCompletions } from '../lib/routineItems'
import type { VisibilityTest } from './lookup'
import type { RecurringTask, Task, TaskLists } from './records'

/** The short notice that every part of the planner may show. */
export interface UndoToast {
  message: string
  /** Offers to undo what it tells. */
  actionable: boolean
  /** The completed task that it offers to follow up. */
  followUp?: Task
  /** Stays while the pointer or the focus is on it. */
  held?: boolean
  /** Must not be missed: it stays until the user confirms it. */
  stays?: boolean
}

export interface SyncNotification {
  type: 'success' | 'info' | 'error'
  title: string
  message: string
}

/** A change that tells by itself how it is taken back and made again. */
interface OwnUndoStep {
  undo(): { ok: boolean }
  redo(): { ok: boolean }
}

/** What the tasks need of the rest of the planner, under the names of the contexts. */
export interface TasksInput extends TaskLists {
  /** With the private notes laid over imported events. */
  tasks: Task[]
  setTasks: SharedSetter<TaskLists['tasks']>
  setUnscheduledTasks: SharedSetter<TaskLists['unscheduledTasks']>
  setRecycleBin: SharedSetter<TaskLists['recycleBin']>
  setRecurringTasks: SharedSetter<TaskLists['recurringTasks']>
  dataLoaded: boolean

  pushUndo(): void
  pushUndoAction(step: OwnUndoStep): void
  setUndoToast(toast: UndoToast): void
  setSyncNotification(notification: SyncNotification): void
  playUISound: PlayUISound

  t: TFunction
  language: string
  use24HourClock: boolean
  formatTime(time: string | null | undefined): string
  weekStartDay: number
  dayViewMode: string
  weekViewMode: string
  followUpTag: string
  setEventNote(event: Task, text: string): void
  openMobileEditNativeEvent(event: Task): void

  onboardingProgress: OnboardingProgress
  onboardingComplete: boolean
  setOnboardingComplete: SharedSetter<boolean>
  gettingStartedDismissed: boolean
  setGettingStartedDismissed: SharedSetter<boolean>
  markOnboardingStep(step: OnboardingStep): void

  currentTime: Date
  /** The free slot of a timeline that the pointer is at; a new task begins there. */
  takeHoveredSlot(): DayTime | undefined
  selectedDate: Date
  setSelectedDate(date: Date): void
  setShowDayDial(isOpen: boolean): void
  visibleDays: number
  effectiveViewMode: string
  schedDaysShown: number
  monthViewRange: { from: string; to: string } | null
  isPhone: boolean
  isMobile: boolean
  isPhoneLayout: boolean
  hiddenViews: { desktop: DesktopView[]; mobile: PhoneView[] }
  defaultView: DesktopView
  mobileDefaultView: PhoneView
  setViewMode(view: DesktopView): void
  setMobileViewMode(view: PhoneView): void
  setDesktopSpace(space: DesktopSpace): void
  setMobileActiveTab(tab: 'timeline' | 'inbox'): void
  setTabletActiveTab(tab: 'inbox'): void

  allTags: string[]
  filterByTags(items: Task[]): Task[]
  /** Shows a new task until the filters change. */
  showAdded(added: Task | RecurringTask): void

  /** With several users, what the present one sees; another function after each change of user. */
  isVisibleForUser: VisibilityTest
  /** The time frames of this device's user. */
  ownFrames: Frame[]

  goals: Goal[]
  projects: Project[]
  goalsProjectsEnabled: boolean
  addProject(fields: Partial<Project> & { title: string }): Project
  routineState: {
    todayRoutines: DayRoutine[]
    routinesDate: string
    routineCompletions: RoutineCompletions
    routinesEnabled: boolean
  }
  /** Tells the calendar of a to-do whether that is done. */
  markTodo(todo: Task, completed: boolean): void
}
