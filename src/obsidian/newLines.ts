import { isUndone } from '../core'
import { type Task, taskWithId } from '../tasks'
import { formatTaskLine } from '../vaultText/grammar/taskLines'
import type { NoteOperation } from '../vaultText/notes/applyNoteOperation'
import type { asLine } from '../vaultText/notes/lineOfTask'
import { addition, lineIn, removal } from './linked/projectTasks'

// The lines that were written here for new tasks. Undo takes such a line out with its task, and redo writes it again.

/** By the task's id, what has written its line, and whether that was undone. */
export type NewLines = Map<string, { addition: NoteOperation; isUndone: boolean }>

type Lists = Record<'tasks' | 'unscheduledTasks', Task[]>

interface Notes {
  /** A note by its date or path, as the vault is to have it. */
  textOf(note: string): string | null
  lineOf(task: Task): ReturnType<typeof asLine>
}

/** What somebody has changed in the vault, or written below it, stays there. */
function removalOf(task: Task, { textOf, lineOf }: Notes): NoteOperation[] {
  const date = task.obsidianNotePath ? null : String(task.obsidianFileDate)
  const found = lineIn(textOf(date ?? String(task.obsidianNotePath)), task)
  return found?.hasMoreBelow ? [] : [removal(task, found?.line ?? formatTaskLine(lineOf(task), date))]
}

export function followUndo(lines: NewLines, before: Lists, after: Lists, notes: Notes): NoteOperation[] {
  const taskIn = ({ tasks, unscheduledTasks }: Lists, id: string) =>
    taskWithId(id, tasks) ?? taskWithId(id, unscheduledTasks)
  const isByUndo = (['tasks', 'unscheduledTasks'] as const).some(
    name => after[name] !== before[name] && isUndone(after[name]),
  )
  return [...lines].flatMap(([id, line]) => {
    const [former, present] = [taskIn(before, id), taskIn(after, id)]
    if (former && !present && isByUndo) {
      line.isUndone = true
      return removalOf(former, notes)
    }
    if (!present || !line.isUndone) return []
    line.isUndone = false
    return present.obsidianNotePath ? addition(String(present.obsidianNotePath), notes.lineOf(present)) : line.addition
  })
}
