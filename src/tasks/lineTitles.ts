import { stripTagFromTitle } from '../lib/titleText'
import type { Task } from './records'

// The title of a task that stands in a note. Somebody may change it here, while its line gets another one.

/** Since its line was last read. */
export function wasRenamed({ title, obsidianRead }: Task): boolean {
  const known = (obsidianRead as { title?: string } | undefined)?.title
  return known !== undefined && known !== stripTagFromTitle(title, 'obsidian')
}

/** The title that lost stays with the task. `date`: when the other one came. */
export function withLostTitle(task: Task, title: string, date: string): Task {
  const mark = `Renamed in Tolvane to "${title}"`
  if (task.notes?.includes(mark)) return task
  return { ...task, notes: [task.notes, `${mark} — Obsidian's edit won (${date}).`].filter(Boolean).join('\n') }
}

/** `merged`: what another copy has made of it. The day is the same on every device that merges them. */
export const keepTitle = (task: Task, merged: Task): Task =>
  merged.title !== task.title && wasRenamed(task)
    ? withLostTitle(merged, stripTagFromTitle(task.title, 'obsidian'), String(task.lastModified).slice(0, 10))
    : merged
