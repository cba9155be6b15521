import { stripTagFromTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { keepLineMetadata, type LineFormat, setScheduledDate } from '../grammar/lineMetadata'

/** A task as its new line names it. A note that is no daily one has no day to begin with. */
export function asLine(task: Task, dateFormat: LineFormat) {
  const rawTitle = String(task.obsidianRawTitle ?? task.title)
  const title = keepLineMetadata(stripTagFromTitle(task.title, 'obsidian'), rawTitle)
  const line = { ...task, title, blockId: String(task.obsidianBlockId) }
  return task.obsidianNotePath
    ? {
        ...line,
        title: setScheduledDate(title, task.date ?? null, dateFormat),
        date: null,
        startTime: task.date ? task.startTime : null,
      }
    : line
}
