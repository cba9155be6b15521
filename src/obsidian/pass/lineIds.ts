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
  const lines = notes.map(note => note.lines.filter(isTaskNoteLine))
  const referring = lines.flat().filter(({ task }) => task.obsidianBlockId)
  const atHome = referring.filter(
    ({ task }) => task.obsidianNotePath && isAtHome(String(task.id), String(task.obsidianNotePath)),
  )
  // Copied with its line, a reference says nothing about the copy.
  for (const line of [...atHome, ...referring]) {
    if (taken.has(String(line.task.id))) continue
    ids.set(line, String(line.task.id))
    taken.add(String(line.task.id))
  }
  // The title of a line with a reference is no other line's later one.
  const titled = new Set(referring.map(line => idOf(line, 1)))
  const numbered = lines.flatMap(ofNote => {
    const counts = new Map<string, number>()
    return ofNote.map(line => {
      const number = (counts.get(rawTitleOf(line)) ?? 0) + 1
      counts.set(rawTitleOf(line), number)
      return { line, number }
    })
  })
  // Who is known by this very id goes before who was once known by it.
  for (const isOwn of [true, false]) {
    for (const { line, number: first } of numbered) {
      if (ids.has(line)) continue
      let number = first
      let id = present(idOf(line, number))
      if (isOwn && id !== idOf(line, number)) continue
      while (id === null || taken.has(id) || (!isOwn && titled.has(id))) id = present(idOf(line, ++number))
      ids.set(line, id)
      taken.add(id)
    }
  }
  return ids
}
