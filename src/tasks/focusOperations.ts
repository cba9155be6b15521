/*
 * Runs each edit made in focus mode twice: first through the plain operation, then on the block's
 * own copy of the task, which would otherwise go on showing the old state. Completion is tracked
 * differently, in a set of ids, and it ends the session once the whole block is done.
 */
import type { SharedSetter } from '../core'
import type { Subtask, Task, TaskId } from './records'
import { hasId } from './taskChanges'
import type { useTaskOperations } from './useTaskOperations'

/** What focus mode keeps of the block that runs. */
export interface FocusBlock {
  /** Copies of its tasks. */
  setFocusBlockTasks: SharedSetter<Task[]>
  setFocusCompletedTasks: SharedSetter<ReadonlySet<TaskId>>
  exitFocusModeRef: { current: ((isFinished: boolean) => void) | null }
  playFocusSound(sound: 'complete'): void
}

const lastTickSeenMs = 500

/** The everyday operations for focus mode: each changes the task, and the copy of it that the block shows. */
export function focusOperations(plain: ReturnType<typeof useTaskOperations>, block: FocusBlock) {
  const { setFocusBlockTasks, setFocusCompletedTasks, exitFocusModeRef, playFocusSound } = block
  const changeCopy = (id: TaskId, change: (task: Task) => Partial<Task>) =>
    setFocusBlockTasks(tasks => tasks.map(task => (hasId(id)(task) ? { ...task, ...change(task) } : task)))
  // The change answers a list, so one helper serves edits and deletion: one entry replaces the
  // subtask, an empty list removes it.
  const changeSubtask = (id: TaskId, subtaskId: string, change: (subtask: Subtask) => Subtask[]) =>
    changeCopy(id, ({ subtasks = [] }) => ({
      subtasks: subtasks.flatMap(subtask => (subtask.id === subtaskId ? change(subtask) : subtask)),
    }))

  return {
    hzCompleteTask: plain.toggleComplete,
    focusCompleteTask(id: TaskId) {
      plain.toggleComplete(id)
      setFocusCompletedTasks(ids => new Set([...ids, id]))
      // Completing leaves the copies' completed flags alone, so the set has to be asked too, and
      // now() must already hold the id added above. With a completed copy a and an open b, ticking
      // b gives {b} and the block is finished.
      if (!setFocusBlockTasks.now().every(task => task.completed || setFocusCompletedTasks.now().has(task.id))) return
      playFocusSound('complete')
      // The ref is read when the timer fires, so the exit function current by then is called, or
      // none if it is null.
      setTimeout(() => exitFocusModeRef.current?.(true), lastTickSeenMs)
    },
    focusUpdateTaskNotes(id: TaskId, notes: string) {
      plain.updateTaskNotes(id, notes)
      changeCopy(id, () => ({ notes }))
    },
    focusAddSubtask(id: TaskId, title: string) {
      const added = plain.addSubtask(id, title)
      // The copy takes the very record that was added, so later calls find the same subtask id in
      // both places.
      if (added) changeCopy(id, ({ subtasks = [] }) => ({ subtasks: [...subtasks, added] }))
    },
    focusToggleSubtask(id: TaskId, subtaskId: string) {
      plain.toggleSubtask(id, subtaskId)
      // Flips the copy's own flag, so the two agree afterwards if they agreed before.
      changeSubtask(id, subtaskId, subtask => [{ ...subtask, completed: !subtask.completed }])
    },
    focusDeleteSubtask(id: TaskId, subtaskId: string) {
      plain.deleteSubtask(id, subtaskId)
      changeSubtask(id, subtaskId, () => [])
    },
    focusUpdateSubtaskTitle(id: TaskId, subtaskId: string, title: string) {
      plain.updateSubtaskTitle(id, subtaskId, title)
      changeSubtask(id, subtaskId, subtask => [{ ...subtask, title }])
    },
  }
}
