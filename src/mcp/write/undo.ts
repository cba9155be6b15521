/*
 * Turns the undo records of assistant writes back into plan changes. undoWrites looks up a handler
 * by the kind of each record and hands it the view with the changes made so far, so a later
 * handler works on what an earlier one left. A handler answers with the lists it replaces, or with
 * null when its record no longer fits. Most task handlers go through withOwnTask, which also
 * reaches the recycle bin. Nothing is stored here: the caller gets the merged changes and the
 * counts.
 */
import { type Goal, type Project, withoutArchivedGoals, withoutGoal, withPatch } from '../../goals'
import { stampAfter } from '../../lib/mergeStamp'
import {
  completedDatesOf,
  hasId,
  outOfArchive,
  type RecycleBinEntry,
  recurringOccurrence,
  type Task,
  type TaskId,
  type TombstoneMap,
  taskWithId,
  withDeletedTask,
  withTask,
  withTaskInInbox,
  withToggledCompletion,
} from '../../tasks'
import type { McpUndoOp } from '../protocol'
import type { McpView, PlanChanges } from '../view'
import { findTask } from './checks'
import { findSubtask } from './subtasks'
import { fieldsToRestore, holds, isAsMade } from './written'

// Takes changes of assistants back. What the user has typed since stays.

type Kind = McpUndoOp['kind']
/** Null when the change can't be taken back any more. */
type Undo<K extends Kind> = (view: McpView, op: Extract<McpUndoOp, { kind: K }>) => PlanChanges | null

/** Wherever the task is by now: the user may have deleted it, and can bring it back. */
function withOwnTask(view: McpView, id: TaskId, change: (task: Task) => Task | null): PlanChanges | null {
  const { recycleBin } = view
  const deleted = recycleBin.find(hasId(id))
  const task = findTask(view, id)?.task ?? deleted
  // A task found nowhere, a _native one and a falsy answer from change all end as no change, which
  // undoWrites counts as skipped.
  const changed = task && !task._native ? change(task) : null
  // Where withTask gives nothing, the changed task takes the place of its own entry in the recycle
  // bin.
  return (
    changed &&
    (withTask(view, id, () => changed) ?? {
      recycleBin: recycleBin.map(entry => (entry === deleted ? (changed as RecycleBinEntry) : entry)),
    })
  )
}

/** As every deletion is remembered: later than the last change. */
const withDeleted = (deletedIds: TombstoneMap, { id, updatedAt }: Goal | Project, now: Date): TombstoneMap => ({
  ...deletedIds,
  [id]: stampAfter(now, updatedAt, 1000),
})

const undos: { [K in Exclude<Kind, 'restore_note_description'>]: Undo<K> } = {
  remove_created(view, { taskId }) {
    const { recycleBin } = view
    const isOwn = !findTask(view, taskId)?.task._native
    const others = recycleBin.filter(entry => !hasId(taskId)(entry))
    return isOwn ? withDeletedTask({ ...view, recycleBin: others }, taskId, view.now) : null
  },
  restore_unscheduled(view, { taskId, beforeTask, after }) {
    if (!beforeTask) return null
    const moved = withTaskInInbox(view, taskId, view.now)
    // Only what scheduling has taken: all else may have been typed since.
    const { priority, deadline, bucketId, duration, originalPlan } = beforeTask as Task
    // Values set since win: a priority other than 0 and a deadline stay. Scheduled at 60 minutes
    // and still at 60, the task gets its earlier duration back; resized to 90 since, it keeps 90.
    const given = withOwnTask({ ...view, ...moved }, taskId, task => ({
      ...task,
      priority: task.priority || priority,
      deadline: task.deadline ?? deadline,
      ...(moved && { bucketId, originalPlan }),
      duration: after && after.duration !== task.duration ? task.duration : duration,
    }))
    // given was built on top of moved, so it has to come last. The other way round, the restored
    // fields would be lost.
    return given && { ...moved, ...given }
  },
  restore_block_fields(view, { blockId, before, after }) {
    const block = before && taskWithId(blockId, view.tasks)
    // All or nothing: a block the user has put at 15:00 after the assistant wrote 11:00 keeps its
    // date as well.
    if (!block || !holds(block, after)) return null
    // A move that is taken back has put nothing off.
    const unmoved = 'isAllDay' in before && { deferrals: undefined, planTrail: undefined }
    return withOwnTask(view, blockId, task => ({ ...task, ...unmoved, ...before }) as Task)
  },
  restore_task_fields: (view, { taskId, ...op }) =>
    withOwnTask(view, taskId, task => {
      const fields = op.before && fieldsToRestore(task, op)
      return fields && { ...task, ...fields }
    }),
  restore_completion: (view, { taskId, before, after }) =>
    withOwnTask(view, taskId, task =>
      before && holds(task, after)
        ? {
            ...task,
            ...before,
            completed: Boolean(before.completed),
            ...(!before.completed && outOfArchive(task)),
          }
        : null,
    ),
  restore_recurring_completion(view, { templateId, dateStr, wasCompleted }) {
    const series = view.recurringTasks.find(hasId(templateId))
    if (!series) return null
    // The empty change is truthy and so counts as undone. This check must precede the toggle,
    // which would flip a day that is already right.
    if (completedDatesOf(series).has(dateStr) === wasCompleted) return {}
    const { id } = recurringOccurrence(series, dateStr)
    return withToggledCompletion(view, id, '', view)
  },
  remove_created_subtask: (view, { taskId, subtaskId, after }) =>
    withOwnTask(view, taskId, task => {
      const subtask = findSubtask(task, subtaskId)
      // An edit to the subtask since, other than to updatedAt or sortOrder, keeps it in place.
      return subtask && isAsMade(subtask, after)
        ? { ...task, subtasks: task.subtasks?.filter(other => other !== subtask) }
        : null
    }),
  restore_subtask_fields: (view, { taskId, subtaskId, ...op }) =>
    withOwnTask(view, taskId, task => {
      const subtask = findSubtask(task, subtaskId)
      const fields = subtask && (op.before ? fieldsToRestore(subtask, op) : {})
      return fields
        ? { ...task, subtasks: task.subtasks?.map(other => (other === subtask ? { ...other, ...fields } : other)) }
        : null
    }),
  remove_created_goal({ goals, projects, deletedGoalIds, now }, { goalId, after }) {
    const goal = goals.find(({ id }) => id === goalId)
    if (!goal || !isAsMade(goal, after)) return null
    // Projects of the goal survive: withoutGoal detaches them, so that none points at a goal that
    // is gone.
    return {
      deletedGoalIds: withDeleted(deletedGoalIds, goal, now),
      goals: goals.filter(other => other !== goal),
      projects: withoutGoal(projects, goalId, now),
    }
  },
  remove_created_project({ projects, deletedProjectIds, now }, { projectId, after }) {
    const project = projects.find(({ id }) => id === projectId)
    if (!project || !isAsMade(project, after)) return null
    return {
      deletedProjectIds: withDeleted(deletedProjectIds, project, now),
      projects: projects.filter(other => other !== project),
    }
  },
  restore_goal_fields({ goals, projects, now }, { goalId, ...op }) {
    const goal = goals.find(({ id }) => id === goalId)
    const fields = goal && op.before && fieldsToRestore(goal, op)
    if (!fields) return null
    const restored = withPatch(goals, goalId, fields, now)
    return { goals: restored, projects: withoutArchivedGoals(projects, restored, now) }
  },
  restore_project_fields({ goals, projects, now }, { projectId, ...op }) {
    const project = projects.find(({ id }) => id === projectId)
    const fields = project && op.before && fieldsToRestore(project, op)
    // The patch runs first, because it may put back a goalId whose goal has been archived since.
    return fields ? { projects: withoutArchivedGoals(withPatch(projects, projectId, fields, now), goals, now) } : null
  },
}

export interface UndoCount {
  undone: number
  skipped: number
}

/** Takes the changes back in the order given: the newest first. */
export function undoWrites(view: McpView, ops: unknown[]): UndoCount & { changes: PlanChanges } {
  let changes: PlanChanges = {}
  let undone = 0
  for (const op of ops as (McpUndoOp | null)[]) {
    // Object.hasOwn keeps a kind such as "toString" from finding an inherited function and calling
    // it as a handler.
    const undo = op && Object.hasOwn(undos, op.kind) ? (undos[op.kind as keyof typeof undos] as Undo<Kind>) : null
    const change = undo?.({ ...view, ...changes }, op as McpUndoOp)
    if (!change) continue
    // A later list replaces an earlier one whole. That loses nothing, because the handler built it
    // from the merged view.
    changes = { ...changes, ...change }
    undone++
  }
  // Null, unknown kinds and restore_note_description have no handler in the table, so they end up
  // among the skipped.
  return { changes, undone, skipped: ops.length - undone }
}
