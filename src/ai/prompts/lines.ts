import { mostUrgent } from '../../tasks'

// What the prompts have in common. A model gets these lines and no more of the planner.

interface Titled {
  title: string
}

export interface TimedItem extends Titled {
  time?: string | null
}

export interface RankedTask extends Titled {
  priority: number
}

/** Lines that have nothing to tell are false. */
export const promptLines = (...lines: (string | false)[]) => lines.filter(line => line !== false).join('\n')

export const counted = (count: number, noun: string) => `${count} ${noun}${count === 1 ? '' : 's'}`

/** False for an empty list. */
export const listLine = (heading: string, entries: string[], separator = '; ') =>
  entries.length > 0 && `${heading}: ${entries.join(separator)}.`

export const titleOf = ({ title }: Titled) => title

export const timedTitle = ({ title, time }: TimedItem) => (time ? `${title} at ${time}` : title)

export const urgentMark = (priority: number) => (priority === mostUrgent.value ? ' [HIGH PRIORITY]' : '')

export const rankedTitle = ({ title, priority }: RankedTask) => title + urgentMark(priority)

export interface WaitingTasks {
  inboxCount: number
  projectTaskCount: number
}

/** What has no date yet, in the inbox and in projects. */
export function waitingLine({ inboxCount, projectTaskCount }: WaitingTasks, noun: string) {
  const parts = [
    inboxCount > 0 && `${counted(inboxCount, noun)} in inbox`,
    projectTaskCount > 0 && `${counted(projectTaskCount, 'task')} assigned to projects (not yet scheduled)`,
  ].filter(Boolean)
  return parts.length > 0 && `${parts.join('; ')}.`
}
