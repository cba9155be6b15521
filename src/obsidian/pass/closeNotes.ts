import { lazily } from '../../lib/lazily'
import { toInstant } from '../../lib/mergeStamp'
import { sortTasksUnderHeading } from '../grammar/sortTasks'
import { blockTaskId, computeBlockId } from '../grammar/vaultTaskIds'
import type { LineTasks } from './lineTasks'
import { isDailyNote, type NoteLine, noteLine } from './noteLines'
import { settingsIn } from './noteScope'
import { isOpenLine, type LineIds, type OpenLine, type OpenNote } from './openNotes'
import type { FoldSettings } from './passTypes'
import type { PlannerTasks } from './plannerTasks'
import { type SettledLine, settleLine } from './settleLine'

// The notes' texts, with each line as its task and its file want it.

export interface ClosedNote extends OpenNote {
  text: string
  lines: readonly NoteLine[]
}

export type SettledLines = ReadonlyMap<OpenLine, SettledLine>

/** In order, if the planner has changed a line. */
function closeNote(note: OpenNote, settled: SettledLines, taskHeading: string | null): ClosedNote {
  const lines = note.parts.map(part =>
    isOpenLine(part) ? (settled.get(part)?.line ?? part.line) : noteLine(part, note.date),
  )
  const rows = lines.map(({ raw }) => raw)
  const isRewritten = note.parts.some(part => isOpenLine(part) && settled.get(part)?.isRewritten)
  const heading = isDailyNote(note.date) && taskHeading?.trim()
  const sorted = isRewritten && heading ? sortTasksUnderHeading(rows, heading, note.date) : rows
  if (sorted === rows) return { ...note, text: rows.join('\n'), lines }
  const unplaced = [...lines]
  const inOrder = sorted.map(raw => {
    const index = unplaced.findIndex(line => line.raw === raw)
    return (index < 0 ? undefined : unplaced.splice(index, 1)[0]) ?? { raw, task: null }
  })
  return { ...note, text: sorted.join('\n'), lines: inOrder }
}

/** `ids` are those before this pass, `firstIds` those of the lines as they came in. */
export function closeNotes(
  open: readonly OpenNote[],
  { tasks, outdated }: LineTasks,
  [ids, firstIds]: [LineIds, LineIds],
  { live, binned }: PlannerTasks,
  settings: FoldSettings,
): { closed: ClosedNote[]; settled: SettledLines } {
  // Whose line was read elsewhere, but doesn't stand here, is this line's task: another laptop has been quicker.
  const taken = lazily(() => {
    const unread = [...live].flatMap(([id, task]) => (task.obsidianRead ? [] : id))
    return new Set([...firstIds.values(), ...unread, ...binned.keys()])
  })
  const settled = new Map<OpenLine, SettledLine>()
  const kept = open.map(note => ({
    ...note,
    parts: note.parts.filter(part => !isOpenLine(part) || !outdated.has(part)),
  }))
  for (const { date, parts, agreed, read } of kept) {
    const ownSettings = settingsIn(date, settings)
    for (const part of parts.filter(isOpenLine)) {
      const task = tasks.get(part)
      const { planned } = part.versions
      const changedAt = planned ? agreed?.changedAt?.[ids.get(planned) ?? ''] : toInstant(read?.lastModified)
      /** The same on every device, also for lines with the same title. */
      function newBlockId(rawTitle: string): string {
        const blockId = computeBlockId(date, rawTitle)
        const own = taken().has(blockTaskId(blockId)) ? computeBlockId(date, `${rawTitle}\0${task?.id}`) : blockId
        taken().add(blockTaskId(own))
        return own
      }
      const setting = { date, settings: ownSettings, changedAt: changedAt || 0, newBlockId }
      settled.set(part, settleLine(part.versions, task, setting))
    }
  }
  return { closed: kept.map(note => closeNote(note, settled, settings.taskHeading)), settled }
}
