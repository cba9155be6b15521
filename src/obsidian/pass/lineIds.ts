import { oncePerRecord } from '../../lib/oncePerRecord'
import { legacyTaskId, noteTaskId } from '../grammar/vaultTaskIds'
import { isTaskNoteLine, type NoteLine, rawTitleOf, type TaskNoteLine } from './noteLines'

// What each line's task is known by, on every device the same.

export interface DatedLines {
  date: string
  lines: readonly NoteLine[]
}

/** Of several lines with the same title, the first is known by the title alone. */
function idOf(line: TaskNoteLine, number: number): string {
  const { task } = line
  if (number === 1) return String(task.obsidianLegacyId ?? task.id)
  const title = `${rawTitleOf(line)}\0${number}`
  const { obsidianNotePath: path } = task
  return path ? noteTaskId(String(path), title) : legacyTaskId(String(task.date ?? task.obsidianFileDate), title)
}

interface NumberedLine {
  line: TaskNoteLine
  /** Which one it is of those in its note that have the same title. */
  number: number
  id: string
  isReferring: boolean
}

/** Each pass asks this of all notes, and most of them have not changed. */
const numberedLines = oncePerRecord((lines: readonly NoteLine[]): NumberedLine[] => {
  const counts = new Map<string, number>()
  return lines.filter(isTaskNoteLine).map(line => {
    const number = (counts.get(rawTitleOf(line)) ?? 0) + 1
    counts.set(rawTitleOf(line), number)
    return { line, number, id: idOf(line, number), isReferring: Boolean(line.task.obsidianBlockId) }
  })
})

/**
 * By line, the id of its task. `notes` stand in the order of time. `present` answers what became of an id since: the id of
 * its successor, or null when it must not be given again. `isAtHome`: whether the task was known in this note before, which
 * is no daily one.
 */
export function lineIds(
  notes: readonly DatedLines[],
  present: (id: string) => string | null,
  isAtHome: (id: string, path: string) => boolean,
): Map<NoteLine, string> {
  const ids = new Map<NoteLine, string>()
  const taken = new Set<string>()
  // Each pass goes through the lines of all notes: in plain loops, and without asking anything twice.
  const numbered: NumberedLine[] = []
  for (const { lines } of notes) for (const line of numberedLines(lines)) numbered.push(line)
  const referring = numbered.flatMap(({ line, isReferring }) => (isReferring ? line : []))
  const atHome = referring.filter(
    ({ task }) => task.obsidianNotePath && isAtHome(String(task.id), String(task.obsidianNotePath)),
  )
  // Copied with its line, a reference says nothing about the copy.
  for (const line of [...atHome, ...referring]) {
    if (taken.has(String(line.task.id))) continue
    ids.set(line, String(line.task.id))
    taken.add(String(line.task.id))
  }

  function give({ line, number: first, id: own }: NumberedLine, isFree: (id: string) => boolean): void {
    let number = first
    let id = present(own)
    while (id === null || !isFree(id)) id = present(idOf(line, ++number))
    ids.set(line, id)
    taken.add(id)
  }
  const isFree = (id: string) => !taken.has(id)
  // Who is known by this very id goes before who was once known by it.
  const others: NumberedLine[] = []
  for (const line of numbered) {
    if (line.isReferring && ids.has(line.line)) continue
    if (present(line.id) === line.id) give(line, isFree)
    else others.push(line)
  }
  if (others.length === 0) return ids
  // The title of a line with a reference is no other line's later one.
  const titled = new Set(referring.map(line => idOf(line, 1)))
  for (const line of others) give(line, id => isFree(id) && !titled.has(id))
  return ids
}
