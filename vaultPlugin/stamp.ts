import { blockIdSuffix, splitBlockId } from '../src/vaultText/grammar/lineSuffixes'
import { parseDailyNoteTasks } from '../src/vaultText/grammar/parseDailyNote'
import { readTaskLines, splitLines } from '../src/vaultText/grammar/taskLines'
import { computeBlockId } from '../src/vaultText/grammar/vaultTaskIds'

// By the reference at its end, the planner knows a task again that was renamed or moved.

interface NoteLines {
  /** The date of a daily note, the path of any other. */
  noteKey: string
  /** The line that somebody is writing. */
  lineInUse: number | null
  /** Whether another line of the vault has this reference. */
  isTaken(blockId: string): boolean
}

/** The note with a reference at each open task that has none. Every copy of the vault makes the same ones. */
export function stampTasks(text: string, { noteKey, lineInUse, isTaken }: NoteLines): string {
  const { lines, eol } = splitLines(text)
  const present = new Set(lines.map(line => splitBlockId(line).blockId))
  const tasks = readTaskLines(lines)

  function stamped(line: string, index: number): string {
    const task = tasks[index]
    if (!task || task.completed || index === lineInUse || splitBlockId(task.rest).blockId) return line
    const { scheduledTasks, inboxTasks } = parseDailyNoteTasks(line, null)
    const title = String((scheduledTasks[0] ?? inboxTasks[0])?.obsidianRawTitle ?? '')
    let blockId = computeBlockId(noteKey, title)
    for (let count = 2; present.has(blockId) || isTaken(blockId); count++)
      blockId = computeBlockId(noteKey, `${title}\0${count}`)
    const suffix = blockIdSuffix(blockId, title)
    if (suffix) present.add(blockId)
    return suffix ? line.trimEnd() + suffix : line
  }
  const next = lines.map(stamped)
  return next.some((line, index) => line !== lines[index]) ? next.join(eol) : text
}
