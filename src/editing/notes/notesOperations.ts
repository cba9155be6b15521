import type { Subtask, Task, TaskId } from '../../tasks'

/** What a notes panel does to a stored task, or to the draft of one. */
export interface NotesOperations {
  updateTaskNotes(id: TaskId, notes: string, shown?: Task): void
  addSubtask(id: TaskId, title: string): Subtask | undefined
  toggleSubtask(id: TaskId, subtaskId: string): void
  deleteSubtask(id: TaskId, subtaskId: string): void
  updateSubtaskTitle(id: TaskId, subtaskId: string, title: string): void
}
