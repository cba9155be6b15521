import type { BriefingFeature } from '../ai'
import type { TaskId } from '../tasks'

/** What the rows of the panel, of the agenda and of the overdue list do. Members of the contexts, or the tray's own. */
export interface DayActions {
  toggleComplete(id: TaskId): void
  moveToInbox(id: TaskId): void
  moveToRecycleBin(id: TaskId): void
  clearDeadline(id: TaskId): void
  postponeTask(id: TaskId): void
  scheduleTaskAtNextSlot(id: TaskId): void
  incrementHabit(id: string): void
  /** Without a date, today's. */
  setHabitCount(id: string, count: number, date?: string): void
  toggleRoutineCompletion(id: string): void
  dismissGettingStarted(): void
  finishGettingStarted(): void
  generateBriefing(feature: BriefingFeature): void
  dismissBriefing(feature: BriefingFeature): void
}
