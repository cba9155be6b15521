import { lazily } from '../../lib/lazily'
import { oncePerRecord } from '../../lib/oncePerRecord'
import type { Task } from '../../tasks'
import { legacyTaskId, noteTaskId } from '../../vaultText/grammar/vaultTaskIds'
import { withoutCompletion } from '../../vaultText/lines/matchLines'
import { isTaskNoteLine, type NoteLine, rawTitleOf, type TaskNoteLine } from '../../vaultText/lines/noteLines'

// What each line's task is known by, on every device the same.

export interface DatedLines {
  date: string
  lines: readonly NoteLine[]
}

function titleId({ obsidianNotePath: path, date, obsidianFileDate }: Task, title: string): string {
  return path ? noteTaskId(String(path), title) : legacyTaskId(String(date ?? obsidianFileDate), title)
}

/** Of several lines with the same title, the first is known by the title alone. */
function idOf(line: TaskNoteLine, number: number): string {
  const { task } = line
  return number === 1 ? String(task.obsidianLegacyId ?? task.id) : titleId(task, `${rawTitleOf(line)}\0${number}`)
}

/** What it was known by before it got its reference, or the day of its completion. */
function formerIdOf(line: TaskNoteLine): string | null {
  const { task } = line
  if (task.obsidianBlockId) return idOf(line, 1)
  const title = withoutCompletion(line)
  return title === rawTitleOf(line) ? null : titleId(task, title)
}

/** The note in which a task stands. */
const homeOf = (task: Task | undefined) => task?.obsidianNotePath ?? task?.obsidianFileDate

interface NumberedLine {
  line: TaskNoteLine
  /** Which one it is of those in its note that have the same title. */
  number: number
  id: string
  formerId: string | null
}

/** Each pass asks this of all notes, and most of them have not changed. */
const numberedLines = oncePerRecord((lines: readonly NoteLine[]): NumberedLine[] => {
  const counts = new Map<string, number>()
  return lines.filter(isTaskNoteLine).map(line => {
    const number = (counts.get(rawTitleOf(line)) ?? 0) + 1
    counts.set(rawTitleOf(line), number)
    return { line, number, id: idOf(line, number), formerId: formerIdOf(line) }
  })
})

/**
 * By line, the id of its task. `notes` stand in the order of time. `present` answers what became of an id since: the id of
 * its successor, or null when it must not be given again. `taskOf`: as the planner has it now. `ownId`: that of this vault's line.
 */
export function lineIds(
  notes: readonly DatedLines[],
  presentOf: (id: string) => string | null,
  taskOf: (id: string) => Task | undefined,
  ownId = (id: string) => id,
): Map<NoteLine, string> {
  const present = (id: string) => presentOf(ownId(id))
  const ids = new Map<NoteLine, string>()
  const taken = new Set<string>()
  // Each pass goes through the lines of all notes: in a plain loop.
  const numbered: NumberedLine[] = []
  for (const { lines } of notes) for (const line of numberedLines(lines)) numbered.push(line)
  const referring = numbered.flatMap(({ line }) => (line.task.obsidianBlockId ? line : []))
  const atHome = referring.filter(({ task }) => homeOf(taskOf(ownId(String(task.id)))) === homeOf(task))
  // Copied with its line, a reference says nothing about the copy.
  for (const line of [...atHome, ...referring]) {
    const id = ownId(String(line.task.id))
    if (taken.has(id)) continue
    ids.set(line, id)
    taken.add(id)
  }
  // The former title of a line is no other line's later one.
  const former = lazily(() => new Set(numbered.flatMap(({ formerId }) => formerId ?? [])))
  // Who is known by this very id goes before who was once known by it; of these, who has the title of its task goes first.
  const ranks: ((line: TaskNoteLine, id: string | null, own: string) => boolean)[] = [
    (_, id, own) => id === own,
    (line, id) => id !== null && !taken.has(id) && taskOf(id)?.obsidianRawTitle === rawTitleOf(line),
    () => true,
  ]
  let left = numbered
  for (const [rank, isNext] of ranks.entries()) {
    left = left.filter(({ line }) => !ids.has(line))
    for (const { line, number: first, id: own } of left) {
      let number = first
      let id = present(own)
      if (!isNext(line, id, own)) continue
      while (id === null || taken.has(id) || (rank > 0 && former().has(id))) id = present(idOf(line, ++number))
      ids.set(line, id)
      taken.add(id)
    }
  }
  return ids
}
