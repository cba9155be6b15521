import { sameData } from '../../lib/canonicalJson'
import { toDateKey } from '../../lib/civilDate'
import { lazily } from '../../lib/lazily'
import { stampAfter, toInstant } from '../../lib/mergeStamp'
import { hasOwnWords, type Task, withLostTitle } from '../../tasks'
import { lineStateOf, readTimeOf } from '../../vaultText/lines/lineState'
import { isTaskNoteLine, rawTitleOf, type TaskNoteLine } from '../../vaultText/lines/noteLines'
import { applyLine, type LineNews, newTaskOfLine } from './applyLine'
import type { ClosedNote, SettledLines } from './closeNotes'
import type { MatchedTasks } from './matchTasks'
import { isTakenIn } from './noteScope'
import { isOpenLine, type LineIds, plannedLinesOf } from './openChangedNotes'
import type { FoldInput, FoldResult } from './passTypes'
import type { PlannerTasks } from './plannerTasks'

// What the lines of notes tell the planner's tasks.

export interface ToldTasks {
  changed: Map<Task, Task | null>
  added: Task[]
  /** Words of theirs have no line any more, but another task has their id. */
  displaced: Task[]
  retirements: FoldResult['retirements']
  newIds: FoldResult['newIds']
  titleConflicts: FoldResult['titleConflicts']
  /** Tasks that have a line. */
  withLines: ReadonlySet<Task>
  /** By date and id, when lines have changed. */
  changedAt: Record<string, Record<string, number>>
}

/** `isMissed`: whether a line that has no task, by its id, should have one. */
export function tellTasks(
  input: FoldInput,
  planner: PlannerTasks,
  { closed, settled }: { closed: readonly ClosedNote[]; settled: SettledLines },
  { tasks, returned, doubles }: MatchedTasks,
  [ids, finalIds]: [LineIds, LineIds],
  isMissed: (id: string, line: TaskNoteLine) => boolean,
): ToldTasks {
  const { agreement, settings, now } = input
  const changed = new Map<Task, Task | null>()
  const added: Task[] = []
  const displaced: Task[] = []
  const retirements: ToldTasks['retirements'] = []
  const newIds: ToldTasks['newIds'] = []
  const titleConflicts: ToldTasks['titleConflicts'] = []
  const changedAt: ToldTasks['changedAt'] = {}
  const returnedTasks = new Set(returned.map(({ task }) => task))
  const isClosed = new Set(closed.map(({ date }) => date))
  const withLines = new Set(tasks.values())
  /** Lines of other notes that are known by another id now. */
  const renamed: { date: string; line: TaskNoteLine; task: Task; id: string }[] = []
  for (const [date, note] of Object.entries(agreement.notes)) {
    if (isClosed.has(date)) continue
    for (const line of plannedLinesOf(date, note)) {
      if (!isTaskNoteLine(line)) continue
      const id = finalIds.get(line)
      const task = planner.live.get(ids.get(line) ?? '')
      // Without an id, it has gone with its note.
      if (!task || id === undefined) continue
      withLines.add(task)
      if (id !== String(task.id)) renamed.push({ date, line, task, id })
    }
  }

  const withLost = (task: Task, title: string): Task => ({
    ...withLostTitle(task, title, toDateKey(now)),
    lastModified: stampAfter(now, task.lastModified),
  })
  const standing = lazily(() => new Set(finalIds.values()))
  /** An id that passes to another line isn't given up. */
  function rename(task: Task, successor: string): void {
    const id = String(task.id)
    newIds.push({ id, successor })
    if (!standing().has(id)) retirements.push({ id, successor, retiredAt: stampAfter(now, task.lastModified) })
  }

  function tell(task: Task, lineNews: LineNews, lostTitles: string[] = []): void {
    const { id, line } = lineNews
    let next = applyLine(task, lineNews)
    for (const lostTitle of lostTitles) {
      titleConflicts.push({ tlTitle: lostTitle, vaultTitle: rawTitleOf(line) })
      next = withLost(next, lostTitle)
    }
    const other = id === String(task.id) ? undefined : planner.live.get(id)
    if (id !== String(task.id)) rename(task, id)
    // The other's own line has gone, and this one is now known as that was.
    if (other && !withLines.has(other)) {
      changed.set(other, null)
      if (hasOwnWords(other) && hasOwnWords(task)) displaced.push(other)
      else if (hasOwnWords(other))
        next = { ...applyLine(other, lineNews), lastModified: stampAfter(now, other.lastModified) }
    }
    if (returnedTasks.has(task)) added.push(next)
    else if (next !== task) changed.set(task, next)
  }

  for (const { date, read, agreed, parts } of closed) {
    const fileTime = toInstant(read?.lastModified) || 0
    const readAt = Math.min(fileTime, now.getTime())
    const isHeld = read !== undefined && (read.observed === undefined || read.observed === read.text)
    for (const part of parts.filter(isOpenLine)) {
      const { line, lostTitles = [], ahead } = settled.get(part) ?? { line: part.line }
      const { planned, typed, file, agreed: before } = part.versions
      const id = finalIds.get(line) ?? ''
      // Given up once, it is a line's again.
      const retiredAt = planner.givenUpAt(id)
      if (retiredAt) retirements.push({ id, successor: id, retiredAt: stampAfter(now, retiredAt) })
      const isRead = file !== undefined && file.raw !== before?.raw
      const isTyped = typed !== undefined && typed.raw !== planned?.raw
      const [former, state] = [lineStateOf((planned ?? file ?? line).task, date), lineStateOf(line.task, date)]
      const named = planner.live.get(id)
      const task = tasks.get(part) ?? (named && !withLines.has(named) ? named : undefined)
      const since =
        (planned && agreed?.changedAt?.[ids.get(planned) ?? '']) ?? (file ? fileTime : planned ? 0 : now.getTime())
      // By any clock, what the line says only now is newer.
      const isNews = !sameData(former, state)
      const isAsRead = file !== undefined && sameData(lineStateOf(file.task, date), state)
      const at = isNews ? Math.max(isAsRead ? fileTime : now.getTime(), since + 1, readTimeOf(task) + 1) : since
      if (isNews) changedAt[date] = { ...changedAt[date], [id]: at }
      const lineNews: LineNews = {
        ...{ line, id, date, settings, lastKnownAt: planner.lastKnownAt(id) },
        changedAt: isTyped ? now : new Date(isRead ? readAt : 0),
        at,
        ...(isHeld && { heldAt: readAt }),
        // What the line says only now is newer.
        ahead: new Set([...(ahead ?? [])].filter(field => former[field] === state[field])),
      }
      if (task) {
        withLines.add(task)
        tell(task, lineNews, lostTitles)
        continue
      }
      // A line that was written here may be read only after its task was taken back.
      const deletedAt = agreed ? !isTyped && planner.leftOwnLineAt(id) : planner.lineDeletedAt(id)
      const isOlder = Boolean(deletedAt) && toInstant(read?.lastModified) <= toInstant(deletedAt)
      const comesIn = !planned || isRead || isTyped
      if (comesIn ? !isOlder && isTakenIn(line, settings) && !planner.isSeries(id) : isMissed(id, line))
        added.push(lostTitles.reduce(withLost, newTaskOfLine(lineNews)))
    }
  }
  for (const [double, task] of doubles) {
    changed.set(double, null)
    if (hasOwnWords(double)) displaced.push(double)
    rename(double, String((changed.get(task) ?? task).id))
  }
  for (const { date, line, task, id } of renamed)
    tell(task, { line, id, date, changedAt: new Date(0), lastKnownAt: planner.lastKnownAt(id), settings })
  return { changed, added, displaced, retirements, newIds, titleConflicts, withLines, changedAt }
}
