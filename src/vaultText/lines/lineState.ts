import { oncePerRecord } from '../../lib/oncePerRecord'
import { stripTagFromTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'

// What a line can tell of its task. Two laptops may hold the same note, and a program of its own carries it between them: what
// one of them has read there is never written by the other, whose note will come to say it, too, or says something later.

export const stripObsidianTag = (title: string) => stripTagFromTitle(title, 'obsidian')

/**
 * When a task is, as far as a line of that day's note can tell: none for the day itself without a time. An hour without a
 * day is none either: in the inbox, a task may keep that of its former day.
 */
export function whenOf({ date, startTime, isAllDay, duration }: Task, noteDate: string): string {
  const time = !date || isAllDay || !startTime ? '' : `${startTime} ${duration ?? ''}`
  return `${date && date !== noteDate ? date : ''} ${time}`.trim()
}

export interface LineState {
  completed: boolean
  when: string
  title: string
}
export type StateField = keyof LineState
const stateFields: readonly StateField[] = ['completed', 'when', 'title']

const titleOf = oncePerRecord((task: Task) => stripObsidianTag(task.title))

export const lineStateOf = (task: Task, date: string): LineState => ({
  completed: Boolean(task.completed),
  when: whenOf(task, date),
  title: titleOf(task),
})

/** What a line last said of the task, since when, in ms, and on which device that was read or planned. */
export interface ReadState extends Partial<LineState> {
  at: number
  on?: string
}

export const readTimeOf = (task: Task | undefined) => (task?.obsidianRead as ReadState | undefined)?.at ?? 0

export interface Differences {
  /** To be written. */
  edited: ReadonlySet<StateField>
  /** Newer than the line, but from another device: its note will come to say it, too. */
  ahead: ReadonlySet<StateField>
}

/** How the planner's task differs from its line, which has been as it is since `changedAt`. Nothing is told of what is older. */
export function differencesOf(task: Task, line: Task, date: string, changedAt: number, device: string): Differences {
  const [own, told] = [lineStateOf(task, date), lineStateOf(line, date)]
  const read = task.obsidianRead as ReadState | undefined
  const differing = stateFields.filter(field => own[field] !== told[field])
  const isNewer = (read?.at ?? 0) >= changedAt
  // What was planned here, but isn't agreed on: the page was closed in between.
  const isLeft = isNewer && read?.on === device
  const isRead = (field: StateField) => read !== undefined && read[field] === own[field]
  return {
    edited: new Set(differing.filter(field => !isRead(field) || isLeft)),
    ahead: new Set(differing.filter(field => isRead(field) && isNewer && !isLeft)),
  }
}
