/** How a change outside the task lists is taken back and made again. */
export interface UndoStep {
  undo(): { ok: boolean }
  redo(): { ok: boolean }
}

/**
 * The step of a change outside the task lists. `write` gives the present record nothing but what the change concerned,
 * with a new stamp, and answers whether it could.
 */
export const undoStep = <Value>(before: Value, after: Value, write: (value: Value) => boolean): UndoStep => ({
  undo: () => ({ ok: write(before) }),
  redo: () => ({ ok: write(after) }),
})
