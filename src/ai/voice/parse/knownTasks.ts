import { addDays } from '../../../lib/civilDate'
import { pieceByPiece } from '../../../lib/longLists'
import { oncePerRecord } from '../../../lib/oncePerRecord'
import { collapseSpaces, displayTitle } from '../../../lib/titleText'
import { usualMinutes } from '../../../lib/usualMinutes'
import {
  openInboxTasks,
  priorityAt,
  type Task,
  type TaskLists,
  type TaskPriority,
  type VisibilityTest,
} from '../../../tasks'
import type { VoiceEditCommand } from '../voiceTypes'

// Which tasks a model hears of, and which one it means.

export interface KnownTasks extends Pick<TaskLists, 'tasks' | 'unscheduledTasks'> {
  today: string
  isVisibleForUser: VisibilityTest
}

const mostPlanned = 40
const mostWaiting = 20

const isOwn = (task: Task, isVisibleForUser: VisibilityTest) =>
  !task.imported && !task.isExample && isVisibleForUser(task)

const byDate = ({ date: one }: Task, { date: other }: Task) =>
  (one ?? '') < (other ?? '') ? -1 : Number(one !== other)

/** Of many plans those of the nearest days, in the order of their list. */
const toldTasks = oncePerRecord(({ tasks, unscheduledTasks, today, isVisibleForUser }: KnownTasks) => {
  const yesterday = addDays(today, -1)
  const coming = tasks.filter(task => task.date && task.date >= yesterday && isOwn(task, isVisibleForUser))
  const nearest = new Set(coming.toSorted(byDate).slice(0, mostPlanned))
  return {
    planned: coming.filter(task => nearest.has(task)),
    waiting: openInboxTasks(unscheduledTasks, isVisibleForUser).slice(0, mostWaiting),
  }
})

const lengthOf = ({ duration }: Task) => `${duration || usualMinutes}min`

function plannedLine(task: Task): string {
  const { title, date, startTime, isAllDay, completed } = task
  const at = startTime && !isAllDay ? ` at ${startTime}` : ''
  return `"${displayTitle(title)}" — ${date}${at}, ${lengthOf(task)}${completed ? ' [COMPLETED]' : ''}`
}

const priorityWords: Record<TaskPriority, string> = { 0: '', 1: 'low', 2: 'medium', 3: 'high' }

function waitingLine(task: Task): string {
  const { title, priority = 0, deadline } = task
  const urgency = priority > 0 ? `, priority: ${priorityWords[priorityAt(priority).value]}` : ''
  return `"${displayTitle(title)}" — inbox, ${lengthOf(task)}${urgency}${deadline ? `, deadline: ${deadline}` : ''}`
}

export function buildTaskContextForAI(known: KnownTasks): string {
  const { planned, waiting } = toldTasks(known)
  return [...planned.map(plannedLine), ...waiting.map(waitingLine)].join('\n') || 'No tasks currently.'
}

type Match = Pick<VoiceEditCommand, 'resolvedTask' | 'source'>

/** As stored, and as the model was told of it. */
const wordsOf = ({ title }: Task) =>
  (title.includes('[') ? `${title}\n${displayTitle(title)}` : collapseSpaces(title)).toLowerCase()

/** Ten edits would else read the titles of ten years ten times. */
const pagesOf = oncePerRecord(pieceByPiece((tasks: Task[]) => ({ tasks, words: tasks.map(wordsOf).join('\n') })))

/**
 * The shortest title says the least beside the words that were meant. Of several, the first that is still to be done, or
 * that is done when it shall be opened again.
 */
function closest(found: Task[], isDone: boolean): Task | null {
  const distance = ({ title, completed }: Task) => title.length + (Boolean(completed) === isDone ? 0 : 0.5)
  return found.reduce<Task | null>((best, task) => (best && distance(best) <= distance(task) ? best : task), null)
}

const latestFirst = (tasks: Task[]) => tasks.toSorted(byDate).reverse()

/** The task whose title holds a text: one that the model was told of, else the latest of any time. */
export function resolveTaskMatch(text: string, known: KnownTasks, isDone = false): Match {
  const wanted = text.toLowerCase()
  const holding = (tasks: Task[]) => (wanted ? tasks.filter(task => wordsOf(task).includes(wanted)) : [])
  const others = (tasks: Task[]) => {
    const found = pagesOf(tasks).flatMap(page => (page.words.includes(wanted) ? holding(page.tasks) : []))
    return latestFirst(found.filter(task => isOwn(task, known.isVisibleForUser)))
  }
  const { planned, waiting } = toldTasks(known)
  const places = [
    { source: 'scheduled', find: () => holding(planned) },
    { source: 'inbox', find: () => holding(waiting) },
    { source: 'scheduled', find: () => others(known.tasks) },
    { source: 'inbox', find: () => others(known.unscheduledTasks) },
  ] as const
  for (const { source, find } of places) {
    const resolvedTask = closest(find(), isDone)
    if (resolvedTask) return { resolvedTask, source }
  }
  return { resolvedTask: null, source: null }
}
