/*
 * Folds what was read from the notes and what the planner holds into one result: new lists, new
 * day texts, a new agreement and the writes that follow from it. Changed notes are opened, matched
 * with tasks and closed; then the tasks are told, and what is gone is confirmed. The order
 * matters, as each step takes what earlier ones returned. Ids are given up to three times on the
 * way, and later steps get the map from before the turn together with the newest one. Where
 * nothing differs, the input's own objects come back.
 */
import { addedLines } from '../../lib/addedLines'
import { sameData } from '../../lib/canonicalJson'
import { isSameMap } from '../../lib/isSameMap'
import { stampAfter } from '../../lib/mergeStamp'
import { sameEntries } from '../../lib/sameEntries'
import { withoutDeletedVaultTasks } from '../../sync'
import type { DailyNotes, TombstoneMap } from '../../tasks'
import { isDailyNote, isTaskNoteLine, type TaskNoteLine } from '../../vaultText/lines/noteLines'
import { changedLists } from './changedLists'
import { closeNotes } from './closeNotes'
import { confirmGone } from './confirmGone'
import { matchTasks } from './matchTasks'
import { isTakenIn } from './noteScope'
import { fileTextOf, nextAgreement, nextDailyNote, plannedTextOf, typedText, withinRoom } from './noteTexts'
import { idsOfNotes, isOpenLine, keepParsed, missingFiles, openChangedNotes } from './openChangedNotes'
import type { AgreedNote, FoldInput, FoldResult, NoteWrite } from './passTypes'
import { plannerTasks } from './plannerTasks'
import { tellTasks } from './tellTasks'

// Notes and planner are brought together in one turn: what was read, and the lists and notes as they are now. Each side
// that differs from the agreement has changed.

/** All that the notes lack. */
export const writesOf = (notes: Record<string, AgreedNote>): NoteWrite[] =>
  Object.entries(notes).flatMap(([date, note]) => {
    const [from, text] = [fileTextOf(note), plannedTextOf(note)]
    // An absent file counts as empty, so a note without planned text causes no write. With planned
    // text, `from` stays null and tells the writer that there was no file.
    return text === (from ?? '') ? [] : [{ date, from, text }]
  })

/** Brings notes and planner together. Nothing is written yet. */
export function foldNotes(input: FoldInput): FoldResult {
  const { agreement, dailyNotes, settings, now } = input
  const reads = new Map(input.notes.map(read => [read.date, read]))
  const planner = plannerTasks(input)
  const idsWith = idsOfNotes(agreement, planner)
  // Without an argument, these are the ids before the turn; the calls below pass the notes as they
  // are now.
  const ids = idsWith()
  /** A task that was deleted here comes back as long as its line stands. One that went in another vault will go here, too. */
  function isMissed(id: string, line: TaskNoteLine): boolean {
    if (!isTakenIn(line, settings) || planner.isSeries(id)) return false
    const entry = planner.binned.get(id)
    // The planner takes out the line that it has written itself.
    if (entry ? entry.obsidianPlaced : planner.leftOwnLineAt(id)) return false
    // A null or empty scan proves nothing about what is there, so no line counts as missed then.
    return Boolean(input.scan?.length) && (entry ? !planner.wentWithLine(entry) : !planner.lineDeletedAt(id))
  }
  const open = openChangedNotes(input, planner, ids, isMissed)
  const missing = missingFiles(input)
  // A note still listed in `agreement.missing` needs `confirmGone` even when no note has changed.
  // The short way out still returns writes, so that a text which did not reach its file is offered
  // again.
  if (open.length + missing.length === 0 && !agreement.missing) {
    const { tasks, unscheduledTasks, recycleBin } = input
    const nothing = { deletedKeys: {}, retirements: [], newIds: [], restored: [], titleConflicts: [] }
    return { tasks, unscheduledTasks, recycleBin, dailyNotes, agreement, writes: writesOf(agreement.notes), ...nothing }
  }

  const incoming = open.map(({ date, parts }) => ({ date, lines: parts.filter(isOpenLine).map(({ line }) => line) }))
  // A note that was renamed has its lines under another path.
  const emptied = missing.filter(date => !isDailyNote(date)).map(date => ({ date, lines: [] }))
  const firstIds = idsWith([...emptied, ...incoming])
  const matchedTasks = matchTasks(open, [ids, firstIds], planner, input, isMissed)
  const notes = closeNotes(open, matchedTasks, [ids, firstIds], planner, settings)
  // Notes are paired by index, so `closeNotes` has to keep the order of `open`. Ids are looked up
  // by line object: if closing changed any task line, the first map no longer serves.
  const isAsRead = notes.closed.every(({ lines }, index) =>
    sameEntries(lines.filter(isTaskNoteLine), incoming[index]?.lines ?? []),
  )
  const finalIds = isAsRead ? firstIds : idsWith([...emptied, ...notes.closed])
  const told = tellTasks(input, planner, notes, matchedTasks, [ids, finalIds], isMissed)
  const gone = confirmGone(input, planner, notes.closed, missing, told, [ids, finalIds])
  const deletedKeys: TombstoneMap = {}
  // `believed` holds task ids and dates alike. An id without a live task gets no key here, and
  // dates get theirs in the loop over `missing`.
  for (const id of gone.believed) {
    const task = planner.live.get(id)
    if (task) deletedKeys[id] = stampAfter(now, task.lastModified, 1000)
  }

  const agreed = { ...agreement.notes }
  const texts: DailyNotes = { ...dailyNotes }
  for (const note of notes.closed) {
    const { date } = note
    const times = { ...note.agreed?.changedAt, ...told.changedAt[date] }
    // Lines without an id become '' and drop out below, as do times of tasks that left the note.
    // With times for a and b but only a line of a, just a's time stays.
    const own = note.lines.map(line => finalIds.get(line) ?? '')
    const changedAt = Object.fromEntries(own.flatMap(id => (times[id] ? [[id, times[id]]] : [])))
    const next = nextAgreement(note.agreed, { ...note, now, changedAt })
    agreed[date] = next
    // Lines may only be kept with the text they were parsed from.
    if (note.text === plannedTextOf(next)) keepParsed(next, note.lines)
    const shown = isDailyNote(date) && nextDailyNote(dailyNotes[date], { ...note, now, next })
    if (shown) texts[date] = shown
  }
  for (const date of missing) {
    const former = agreement.notes[date] as AgreedNote
    if (!gone.believed.has(date)) {
      // The plugin tells it once.
      if (reads.get(date)?.observed === null && former.observed !== null) agreed[date] = { ...former, observed: null }
      continue
    }
    if (!isDailyNote(date)) {
      // Should it come back, its tasks do, too, however old it is.
      agreed[date] = { text: null, lastModified: now.toISOString(), observed: null }
      continue
    }
    const planned = plannedTextOf(former)
    // Only the words on which both agreed go with the file.
    const left = addedLines(
      former.text ?? '',
      typedText(dailyNotes[date], date, former, settings, planner.present) ?? planned,
    )
    const lastModified = stampAfter(now, dailyNotes[date]?.lastModified)
    const marker = { text: '', lastModified, deleted: true, fromObsidian: true }
    delete agreed[date]
    // Left words go on as the planner's own note, without `fromObsidian`, because `typedText`
    // ignores notes that have it. If only blanks are left, the marker takes the note's place.
    texts[date] = left.trim() ? { text: left, lastModified } : marker
    deletedKeys[date] = lastModified
  }

  const changed = changedLists(input, {
    ...told,
    restored: new Set(matchedTasks.returned.map(({ entry }) => entry)),
    now,
  })
  // Has to come after both loops, which fill `deletedKeys`.
  const lists = withoutDeletedVaultTasks({ ...changed, deletedObsidianKeys: deletedKeys })
  // An unchanged agreement keeps its identity, by which `keep` in heldAgreement.ts knows that
  // there is nothing to write.
  const isSameAgreement = isSameMap(agreed, agreement.notes) && sameData(gone.missing, agreement.missing)
  return {
    tasks: lists.tasks,
    unscheduledTasks: lists.unscheduledTasks,
    recycleBin: lists.recycleBin,
    dailyNotes: isSameMap(texts, dailyNotes) ? dailyNotes : withinRoom(texts),
    agreement: isSameAgreement ? agreement : { notes: agreed, ...(gone.missing && { missing: gone.missing }) },
    writes: writesOf(agreed),
    deletedKeys,
    retirements: told.retirements,
    newIds: told.newIds,
    restored: matchedTasks.returned.flatMap(({ notice }) => notice ?? []),
    titleConflicts: told.titleConflicts,
  }
}
