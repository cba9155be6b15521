/*
 * Types the one object through which the gestures read and change the planner. `mouseDrag`,
 * `touchDrag`, `makeDrop` and `changeRoutine` all take it as a parameter, so they reach lists,
 * undo, sounds and forms without importing a context.
 */
import type { RefObject } from 'react'
import type { OnboardingStep, PlayUISound, SharedSetter, SyncNotification } from '../../core'
import type { Project } from '../../goals'
import type { Frame, StartConflict } from '../../lib/busyTime'
import type { TodayRoutine } from '../../routines'
import type { ListAccess, NewTask, Task, TaskId, VisibilityTest } from '../../tasks'

/**
 * Returned directly, not as a promise, so neither `undo` nor `redo` can be an async function.
 */
interface StepResult {
  ok: boolean
}

/** What the gestures of the timelines need of the planner, under the names of the contexts. */
export interface DragPlanner extends ListAccess {
  /**
   * Null while nothing is mounted: the drags then skip the scrolling that follows the pointer.
   */
  calendarRef: RefObject<HTMLElement | null>
  timeGridRef: RefObject<HTMLElement | null>
  selectedDate: Date
  isVisibleForUser: VisibilityTest

  setTasks: SharedSetter<Task[]>
  setTodayRoutines: SharedSetter<TodayRoutine[]>
  setGtdFrames: SharedSetter<Frame[]>
  setProjects: SharedSetter<Project[]>
  updateProject(id: string, patch: Partial<Project>): void

  /**
   * `makeDrop` changes the lists only inside this callback, so it counts on `change` being run.
   */
  pushUndo(change: () => void): void
  pushUndoAction(action: { undo(): StepResult; redo(): StepResult }): void
  playUISound: PlayUISound
  setSyncNotification(notification: SyncNotification): void
  markOnboardingStep(step: OnboardingStep): void

  getAdjustedTimeForImportedConflicts(id: TaskId, startTime: string, duration: number, date: string): StartConflict
  formatTime(time: string): string
  moveToInbox(id: TaskId): void
  moveToRecycleBin(id: TaskId, fromInbox?: boolean): void
  clearDeadline(id: TaskId): void
  setExpandedNotesTaskId(id: TaskId | null): void
  openNewTaskForm(slot: { date: string; startTime: string }): void
  openEditor(newTask: NewTask): void
  openMobileEditTask(task: Task, isInbox?: boolean): void
}
