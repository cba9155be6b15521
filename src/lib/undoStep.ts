/**
 * The step of a change outside the task lists. `write` gives the present record nothing but what the change concerned,
 * with a new stamp, and answers whether it could.
 */
export const undoStep = <Value>(before: Value, after: Value, write: (value: Value) => boolean) => ({
  undo: () => ({ ok: write(before) }),
  redo: () => ({ ok: write(after) }),
})
