/*
 * Routes a request by its method. Reads are looked up in one table and run on the view; writes are
 * looked up in another and hand back their changes, which the planner then stores in one turn.
 * Undo and edits of linked note descriptions go through notes, so they have asynchronous paths of
 * their own. Before a write or an undo, ids of retired tasks are swapped for those of their
 * successors. What is thrown on the way, refusals included, ends as a failed answer.
 */
import { followRetiredChain } from '../sync'
import { type TaskId, taskWithId } from '../tasks'
import type { NoteAccess } from './noteAccess'
import { isMcpWriteMethod, type McpAnswer, type McpParams, type McpRequest, type McpWriteMethod } from './protocol'
import { getDayView, getWeekView } from './read/days'
import { listAreas, listBucketList, listUnscheduled, listUsers } from './read/lists'
import { withNoteDescriptions } from './read/noteDescriptions'
import { getGoalProgress } from './read/plans'
import { failureOf, refuse } from './refusal'
import type { McpView, PlanChanges } from './view'
import { moveBlock, resizeBlock } from './write/blocks'
import { refuseLongTexts } from './write/checks'
import { setCompletion } from './write/completion'
import { createGoal, updateGoal } from './write/goals'
import { editNoteDescription, isNoteOp, noteEditOf, undoNoteDescriptions } from './write/noteDescription'
import { createProject, updateProject } from './write/projects'
import { addSubtask, updateSubtask } from './write/subtasks'
import { createTask, scheduleTask, updateTask } from './write/tasks'
import { type UndoCount, undoWrites } from './write/undo'
import type { Write } from './write/written'

// Answers one request of an assistant.

export interface McpPlanner {
  /** As everything is now. Throws while nobody may change it. */
  view(): McpView
  /** Stores a change in one turn. False when there is no room: then all is as before. */
  change(changes: PlanChanges, isUndo?: boolean): boolean
  /** Null where no vault is connected. */
  notes(): NoteAccess | null
}

const reads = {
  ping: () => ({ pong: true }),
  get_day: getDayView,
  get_week: getWeekView,
  list_unscheduled: listUnscheduled,
  list_users: listUsers,
  list_areas: listAreas,
  list_bucket_list: listBucketList,
  goal_progress: getGoalProgress,
} satisfies {
  /**
   * A method added to `McpParams` has to be listed as a write or get its function here; otherwise
   * this does not compile.
   */
  [Method in Exclude<keyof McpParams, McpWriteMethod>]: (view: McpView, params: McpParams[Method]) => object
}

export function dispatchMcpRead(view: McpView, { method, params = {} }: McpRequest): McpAnswer {
  try {
    // `method` is whatever text came in. An own-property check keeps inherited names such as
    // `toString` from being taken for a read.
    if (!Object.hasOwn(reads, method)) refuse('validation', `Unknown method ${JSON.stringify(method)}`)
    const read = reads[method as keyof typeof reads] as (view: McpView, params: object) => Record<string, unknown>
    return { ok: true, data: read(view, params) }
  } catch (error) {
    return failureOf(error)
  }
}

const writes: { [Method in Exclude<McpWriteMethod, 'undo_mcp_writes'>]: Write<Method> } = {
  create_task: createTask,
  schedule_task: scheduleTask,
  move_block: moveBlock,
  resize_block: resizeBlock,
  set_completion: setCompletion,
  update_task: updateTask,
  add_subtask: addSubtask,
  update_subtask: updateSubtask,
  create_goal: createGoal,
  update_goal: updateGoal,
  create_project: createProject,
  update_project: updateProject,
}

/** A task that another has taken the place of goes on as that one. */
function presentId({ tasks, unscheduledTasks, retiredTaskIds }: McpView, id: unknown): unknown {
  const isThere = (known: TaskId) => taskWithId(known, unscheduledTasks) ?? taskWithId(known, tasks)
  // An id that is still in use wins over the chain of retired ones, and what is no id at all
  // passes through untouched.
  if (typeof id !== 'string' || !id || isThere(id)) return id
  const successor = followRetiredChain(retiredTaskIds, id)
  // When the end of the chain is gone too, the write gets the id that the assistant named.
  return successor && isThere(successor) ? successor : id
}

function withPresentIds<Params extends object>(view: McpView, params: Params): Params {
  // Just these two fields name a task by its id; `subtaskId`, `goalId` and the like stay as sent.
  // The result is a copy, because `params` must keep the old id for the comparison after the
  // write.
  const ids = Object.entries(params).filter(([name]) => name === 'taskId' || name === 'blockId')
  return { ...params, ...Object.fromEntries(ids.map(([name, id]) => [name, presentId(view, id)])) }
}

const noRoom =
  'Nothing was changed: the planner has no room left to store it. Ask the user to free some storage, then try again.'

export function dispatchMcpWrite(planner: McpPlanner, { method, params = {} }: McpRequest): McpAnswer {
  try {
    // The texts of an update lie one level down in `set`, so they are lifted beside the others to
    // be checked with them, before anything is read or stored.
    refuseLongTexts({ ...params, ...(params.set as object | undefined) })
    const view = planner.view()
    const present = withPresentIds(view, params)
    const write = writes[method as keyof typeof writes] as Write<McpWriteMethod>
    const { data, changes, undo } = write(view, present as McpParams[McpWriteMethod])
    // A write without changes has found nothing to do: nothing is stored, and the answer says
    // `replayed: true`.
    if (changes && !planner.change(changes)) refuse('internal', noRoom)
    // If 'a' has been retired for 'b', a request for 'a' changes 'b' and the answer bears
    // `resolved_from: 'a'`, so that the assistant can tell why another id comes back.
    const redirected = ['taskId', 'blockId'].find(name => present[name] !== params[name])
    return {
      ok: true,
      data: { ...data, replayed: !changes, ...(redirected && { resolved_from: params[redirected] }) },
      ...(undo && { undo }),
    }
  } catch (error) {
    return failureOf(error)
  }
}

function undoInPlanner(planner: McpPlanner, ops: unknown[]): UndoCount {
  // Read here and not handed in: between this and `change` nothing waits, so the ops are worked
  // out on the very state they replace.
  const view = planner.view()
  const present = ops.map(op => (op instanceof Object ? withPresentIds(view, op) : op))
  const { changes, ...count } = undoWrites(view, present)
  if (!planner.change(changes, true)) refuse('internal', noRoom)
  return count
}

async function undoMcpWrites(planner: McpPlanner, ops: unknown[]): Promise<McpAnswer> {
  const noteOps = ops.filter(isNoteOp)
  // Notes come first because they are waited for. The planner's own part follows in one go, on a
  // view read after that wait.
  const ofNotes = await undoNoteDescriptions(noteOps, planner.notes())
  // An op on a note may carry the goal or project fields edited along with it; these are taken
  // back as ops of their own.
  const others = [...ops.filter(op => !isNoteOp(op)), ...noteOps.flatMap(({ fields }) => fields ?? [])]
  const { undone, skipped } = undoInPlanner(planner, others)
  return { ok: true, data: { undone: undone + ofNotes.undone, skipped: skipped + ofNotes.skipped } }
}

export async function answerMcp(planner: McpPlanner, request: McpRequest): Promise<McpAnswer> {
  const { method, params = {} } = request
  try {
    // Throws while nobody may change the planner, which refuses reads as well.
    const view = planner.view()
    const notes = planner.notes()
    if (method === 'goal_progress' && notes) {
      return { ok: true, data: await withNoteDescriptions(getGoalProgress(view, params), notes) }
    }
    // Unknown methods go this way too and are refused there.
    if (!isMcpWriteMethod(method)) return dispatchMcpRead(view, request)
    // The `await` matters: without it a rejected promise would leave this function past the
    // `catch`.
    if (method === 'undo_mcp_writes') return await undoMcpWrites(planner, params.ops as unknown[])
    const edit = noteEditOf(view, request)
    const write = (rest: McpRequest) => dispatchMcpWrite(planner, rest)
    // `planner.view` is handed over as a function, so the edit can read the state anew after
    // waiting for the note. It goes without its object and therefore must not rely on `this`.
    return edit ? await editNoteDescription(edit, notes, { view: planner.view, write }) : write(request)
  } catch (error) {
    return failureOf(error)
  }
}
