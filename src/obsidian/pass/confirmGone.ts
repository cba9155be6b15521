/*
 * Decides which vanished notes and task lines count as deleted in this pass, and which wait as
 * `missing` in the agreement for a later one. Losses are gathered under one kind of key, a note's
 * date or a task's id, and set against the doubts of earlier passes. Fresh ones go through
 * `detectVaultDeletions`, and if it skips them, they join the doubts. Withdrawn files and lines
 * that were not in the file bypass the wait.
 */
import { toInstant } from '../../lib/mergeStamp'
import { isDailyNote, isTaskNoteLine, type NoteLine } from '../../vaultText/lines/noteLines'
import type { ClosedNote } from './closeNotes'
import { detectVaultDeletions } from './deletions'
import { type LineIds, plannedLinesOf } from './openChangedNotes'
import type { AgreedNote, Agreement, FoldInput } from './passTypes'
import type { PlannerTasks } from './plannerTasks'
import type { ToldTasks } from './tellTasks'

// What has gone is believed at once, unless it is much: then when it is still missing an hour later.

const doubtMs = 60 * 60_000
/** The vault's plugin sees each note go. */
const toldDoubtMs = 90_000

interface Gone {
  /** Dates of files, and ids of tasks whose lines went. */
  believed: ReadonlySet<string>
  missing: Agreement['missing']
}

export function confirmGone(
  { agreement, notes, scan, now }: FoldInput,
  planner: PlannerTasks,
  closed: readonly ClosedNote[],
  missingFiles: readonly string[],
  { changed, withLines }: ToldTasks,
  [ids, finalIds]: [LineIds, LineIds],
): Gone {
  const idOf = (line: NoteLine) => ids.get(line) ?? ''
  // A task that has a line elsewhere, or that this pass has changed, is not lost with this line.
  function isLeft(line: NoteLine): boolean {
    const task = planner.live.get(idOf(line))
    return task !== undefined && !withLines.has(task) && !changed.has(task)
  }
  const left = closed.flatMap(({ date, gone }) =>
    gone.filter(({ line }) => isLeft(line)).map(({ line, isInFile }) => ({ id: idOf(line), date, isInFile })),
  )
  // As in nearly every pass.
  if (left.length + missingFiles.length === 0 && !agreement.missing) return { believed: new Set(), missing: undefined }
  // `finalIds` tells where tasks stand after this pass, `ids` whose the agreed lines were.
  const standing = new Set(finalIds.values())
  function keysOf(date: string): string[] {
    const lines = plannedLinesOf(date, agreement.notes[date] as AgreedNote).filter(isTaskNoteLine)
    // Of a note that was renamed, the lines stand elsewhere by now.
    return [date, ...lines.map(idOf).filter(id => isDailyNote(date) || !standing.has(id))]
  }
  const isWithdrawn = new Set(notes.flatMap(note => (note.isWithdrawn ? note.date : [])))
  const ofFiles = missingFiles
    .filter(date => !isWithdrawn.has(date))
    .flatMap(date => keysOf(date).map(key => [key, date]))
  /** With the dates of their notes. */
  const gone: Record<string, string> = Object.fromEntries([
    ...left.filter(({ isInFile }) => isInFile).map(({ id, date }) => [id, date]),
    ...ofFiles,
  ])

  // A note is back when it isn't gone now. A task is also settled when the planner no longer has
  // it, as nothing is left to delete.
  const isBack = (key: string) =>
    agreement.notes[key] ? !gone[key] : !planner.live.has(key) || (standing.has(key) && !gone[key])
  const reads = new Set(notes.map(({ date }) => date))
  /** A look at other notes says nothing of this one. */
  const isUnseen = (date: string) => !scan?.length && !reads.has(date)
  const doubted = Object.entries(agreement.missing?.keys ?? {}).filter(([key, date]) => isUnseen(date) || !isBack(key))
  const isDoubted = new Set(doubted.map(([key]) => key))
  const isTold = Object.values(agreement.notes).some(({ observed }) => observed !== undefined)
  const patienceMs = isTold ? toldDoubtMs : doubtMs
  // Only a scan can end the wait: with one, no note is unseen, so `doubted` holds just what is
  // still gone.
  const isOver = Boolean(scan?.length) && now.getTime() - toInstant(agreement.missing?.since) >= patienceMs
  const news = Object.entries(gone).filter(([key]) => !isDoubted.has(key))
  const isNews = new Set(news.map(([key]) => key))
  // Keys already in doubt are left out, so that an old loss doesn't count again beside the new
  // ones.
  const known = [...Object.keys(agreement.notes), ...ids.values()].filter(key => !isDoubted.has(key))
  const { deletions, skipped } = detectVaultDeletions(
    known,
    [...known, ...(scan ?? [])].filter(key => !isNews.has(key)),
  )
  const keys = [...(isOver ? [] : doubted), ...(skipped ? news : [])]
  // A new doubt restarts the clock for those still waiting: with an hour's patience, a loss from
  // 10:00 that is joined by another at 10:40 waits until 11:40.
  const since = skipped || !agreement.missing ? now.toISOString() : agreement.missing.since
  const typedAway = left.filter(({ isInFile }) => !isInFile).map(({ id }) => id)
  return {
    believed: new Set([
      ...deletions,
      ...(isOver ? isDoubted : []),
      ...typedAway,
      ...missingFiles.filter(date => isWithdrawn.has(date)).flatMap(keysOf),
    ]),
    missing: keys.length > 0 ? { since, keys: Object.fromEntries(keys) } : undefined,
  }
}
