/*
 * Holds the two writes that move a scheduled task and change its length. Both take the same path:
 * check the block, answer a repeated request without a change, refuse an overlap with a routine,
 * then return the new record, the changed lists and an undo entry. Nothing is stored here, as the
 * result only describes the write.
 */
import { usualMinutes } from '../../lib/usualMinutes'
import { isMovable, parseRecurringId, type Task, type TaskId, taskWithId, withTask } from '../../tasks'
import { blockRecord } from '../read/taskRecords'
import { refuse } from '../refusal'
import type { McpView } from '../view'
import { refuseEvent, refuseRoutine, refuseRoutineOverlap, refuseServerTodo } from './checks'
import { placeText, quoted, type Write, type Written } from './written'

// Where a scheduled task lies, and how long it takes.

function checkedBlock(view: McpView, id: TaskId, operation: string, method: string): Task {
  // The checks by id come before the look-up, so a routine or a recurring instance is refused for
  // its own reason and not as an id that wasn't found.
  refuseRoutine(view, id, operation)
  if (parseRecurringId(id)) {
    refuse(
      'validation',
      `${id} is a recurring-task instance; ${method} on recurring instances is not supported in v1. Edit the series in Tolvane`,
    )
  }
  const block = taskWithId(id, view.tasks) ?? refuse('not_found', `No scheduled block with id ${id}`)
  refuseEvent(block, id)
  // Its server would put it back.
  if (!isMovable(block)) refuseServerTodo(block, id, operation)
  return block
}

/**
 * A request sent again with the same transition id finds it on the block, and is answered without
 * changes or an undo entry. The test for undefined matters: a request without an id would
 * otherwise match a block that has none.
 */
const isRepeated = (block: Task, transitionId: string | undefined) =>
  transitionId !== undefined && block.transitionId === transitionId

/**
 * Answer and stored change are made from the same object, so they agree. The block's other fields
 * are kept.
 */
function changed(view: McpView, block: Task, plan: Partial<Task>): Pick<Written, 'data' | 'changes'> {
  const next = { ...block, ...plan }
  return { data: { block: blockRecord(next) }, changes: withTask(view, block.id, () => next) ?? {} }
}

export const moveBlock: Write<'move_block'> = (view, { blockId, date, startTime, transitionId }) => {
  const block = checkedBlock(view, blockId, 'moving', 'move_block')
  if (isRepeated(block, transitionId)) return { data: { block: blockRecord(block) } }
  // Comes after the test for repetition, so a move already made isn't refused when it is asked for
  // again. A block without a duration counts with the usual one.
  refuseRoutineOverlap(view, { date, startTime, durationMinutes: block.duration ?? usualMinutes })
  // What the undo restores is more than the request sets: the former all-day state, deferrals and
  // plan trail are kept along with the place.
  const before = {
    date: block.date ?? undefined,
    startTime: block.startTime ?? null,
    isAllDay: Boolean(block.isAllDay),
    deferrals: block.deferrals,
    planTrail: block.planTrail,
  }
  const after = { date, startTime }
  const from = placeText(block.date, block.startTime)
  return {
    ...changed(view, block, { ...after, isAllDay: false, ...(transitionId && { transitionId }) }),
    undo: {
      summary: `Moved ${quoted(block.title)} from ${from} to ${placeText(date, startTime)}`,
      op: { kind: 'restore_block_fields', blockId, before, after },
    },
  }
}

/**
 * Only the length changes, so the overlap is tested at the block's present place with the new
 * minutes. For a block without a duration that becomes 45 minutes, the undo keeps null and the
 * summary says from ? to 45 min.
 */
export const resizeBlock: Write<'resize_block'> = (view, { blockId, durationMinutes, transitionId }) => {
  const block = checkedBlock(view, blockId, 'resizing', 'resize_block')
  if (isRepeated(block, transitionId)) return { data: { block: blockRecord(block) } }
  const { date, startTime, isAllDay: allDay, duration } = block
  refuseRoutineOverlap(view, { date: date ?? '', startTime, durationMinutes, allDay })
  return {
    ...changed(view, block, { duration: durationMinutes, ...(transitionId && { transitionId }) }),
    undo: {
      summary: `Resized ${quoted(block.title)} from ${duration ?? '?'} to ${durationMinutes} min`,
      op: {
        kind: 'restore_block_fields',
        blockId,
        before: { duration: duration ?? null },
        after: { duration: durationMinutes },
      },
    },
  }
}
