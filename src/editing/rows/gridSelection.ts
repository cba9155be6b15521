/**
 * Moves by a column or a row among the lists that hold ids.
 */
const steps: Partial<Record<string, { columns: number; rows: number }>> = {
  ArrowUp: { columns: 0, rows: -1 },
  ArrowDown: { columns: 0, rows: 1 },
  ArrowLeft: { columns: -1, rows: 0 },
  ArrowRight: { columns: 1, rows: 0 },
}

/** The item to which an arrow key leads in lists that stand side by side. */
export function nextGridSelection<Id>(columns: { ids: Id[] }[], currentId: Id | null, key: string): Id | null {
  const lists = columns.map(({ ids }) => ids).filter(ids => ids.length)
  const step = steps[key]
  const first = lists[0]?.[0]
  if (!step || first === undefined) return currentId
  if (currentId === null) return first
  const column = lists.findIndex(ids => ids.includes(currentId))
  const row = lists[column]?.indexOf(currentId)
  // A vanished id gives column -1, where no list is, so the selection starts over.
  if (row === undefined) return first
  const next = lists[column + step.columns]
  // From row 2 into a list of one, the row becomes 0; beyond the outer lists nothing moves.
  return next?.[Math.max(0, Math.min(row + step.rows, next.length - 1))] ?? currentId
}
