import { lazily } from '../../lib/lazily'
import { toInstant } from '../../lib/mergeStamp'
import { codeLines } from '../../vaultText/grammar/codeLines'
import { orderOfTasks } from '../../vaultText/grammar/sortTasks'
import { blockTaskId, computeBlockId } from '../../vaultText/grammar/vaultTaskIds'
import { whenOf } from '../../vaultText/lines/lineState'
import { isDailyNote, type NoteLine, noteLine, type TaskNoteLine } from '../../vaultText/lines/noteLines'
import { type SettledLine, settleLine } from '../../vaultText/lines/settleLine'
import type { MatchedTasks } from './matchTasks'
import { settingsIn } from './noteScope'
import { isOpenLine, type LineIds, type OpenLine, type OpenNote } from './openChangedNotes'
import type { FoldSettings } from './passTypes'
import type { PlannerTasks } from './plannerTasks'

// The notes' texts, with each line as its task and its file want it.

export interface ClosedNote extends OpenNote {
  text: string
  lines: readonly NoteLine[]
}

export type SettledLines = ReadonlyMap<OpenLine, SettledLine>

const blankLine: NoteLine = { raw: '', task: null }

/** In order, if the planner has given a task another time. */
function closeNote(note: OpenNote, settled: SettledLines, taskHeading: string | null): ClosedNote {
  const settledOf = (part: OpenLine) => settled.get(part)?.line ?? part.line
  const rows = note.parts.map(part => (isOpenLine(part) ? settledOf(part).raw : part))
  const code = codeLines(rows)
  const lines = note.parts.map((part, index) =>
    isOpenLine(part) ? settledOf(part) : code.has(index) ? { raw: part, task: null } : noteLine(part, note.date),
  )
  const heading = isDailyNote(note.date) && taskHeading?.trim()
  if (!heading) return { ...note, text: rows.join('\n'), lines }
  // A time that somebody has typed into the text moves no line.
  const isTimed = ({ task }: TaskNoteLine, form: TaskNoteLine | undefined) =>
    form !== undefined && whenOf(task, note.date) === whenOf(form.task, note.date)
  const former = note.parts.map((part, index) => {
    const now = isOpenLine(part) ? settled.get(part) : undefined
    if (!isOpenLine(part) || !now?.isRewritten) return rows[index] ?? ''
    const { typed, file } = part.versions
    return isTimed(now.line, typed) || isTimed(now.line, file) ? now.line.raw : ((typed ?? file)?.raw ?? '')
  })
  const inOrder = orderOfTasks(rows, former, heading, note.date).map(index => lines[index] ?? blankLine)
  return { ...note, text: inOrder.map(({ raw }) => raw).join('\n'), lines: inOrder }
}

/** `ids` are those before this pass, `firstIds` those of the lines as they came in. */
export function closeNotes(
  open: readonly OpenNote[],
  { tasks, outdated }: MatchedTasks,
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
