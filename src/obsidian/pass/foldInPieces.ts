import { breathe } from '../../platform/pageTime'
import { foldNotes } from './foldNotes'
import type { FoldInput, FoldResult } from './passTypes'

/** Each piece goes through the lines of all notes once more: with smaller ones, everything would take much longer. */
const pieceSize = 10

/** Whether it changes lists and notes alone: what has gone, or has another id now, is judged by all notes at once. */
const isPlain = ({ deletedKeys, retirements, newIds, restored, titleConflicts, agreement }: FoldResult) =>
  Object.keys(deletedKeys).length + retirements.length + newIds.length + restored.length + titleConflicts.length ===
    0 && !agreement.missing

/**
 * Brings notes and planner together as `foldNotes` does, without holding up the page: what follows has a frame of its own.
 * Null when many notes have to be folded in one turn, and as soon as the planner is no longer what `input` says.
 */
export async function foldInPieces(input: FoldInput, isSame: () => boolean): Promise<FoldResult | null> {
  const { notes, scan } = input
  let present = input
  for (let end = pieceSize; ; end += pieceSize) {
    const isLast = end >= notes.length
    const result = foldNotes({ ...present, notes: notes.slice(end - pieceSize, end), scan: isLast ? scan : null })
    if (notes.length > pieceSize && !isPlain(result)) return null
    await breathe()
    if (!isSame()) return null
    if (isLast) return result
    const { tasks, unscheduledTasks, recycleBin, dailyNotes, agreement } = result
    present = { ...present, tasks, unscheduledTasks, recycleBin, dailyNotes, agreement }
  }
}
