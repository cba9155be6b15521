import { isValidCivilDate } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import { codeLines } from '../grammar/codeLines'
import { parseDailyNoteTasks } from '../grammar/parseDailyNote'
import { readTaskLine } from '../grammar/taskLines'

/** A line of a note, with what it tells of its task if it is one. */
export interface NoteLine {
  raw: string
  task: Task | null
}

export interface TaskNoteLine extends NoteLine {
  task: Task
}

export const isTaskNoteLine = (line: NoteLine): line is TaskNoteLine => line.task !== null
export const rawTitleOf = ({ task }: TaskNoteLine) => String(task.obsidianRawTitle)

/** Whether a note is known by its date, and not by its path. */
export const isDailyNote = (date: string) => isValidCivilDate(date)

export function noteLine(raw: string, date: string): NoteLine {
  if (!readTaskLine(raw)) return { raw, task: null }
  const [noteDate, notePath] = isDailyNote(date) ? [date, null] : [null, date]
  const { scheduledTasks, inboxTasks } = parseDailyNoteTasks(raw, noteDate, undefined, { notePath })
  return { raw, task: scheduledTasks[0] ?? inboxTasks[0] ?? null }
}

export function noteLines(text: string, date: string): NoteLine[] {
  const lines = text.split('\n')
  const code = codeLines(lines)
  return lines.map((raw, index) => (code.has(index) ? { raw, task: null } : noteLine(raw, date)))
}
