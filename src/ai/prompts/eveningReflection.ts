/*
 * Holds the fixed instructions for the evening reflection and builds the prompt that tells the
 * model of the day. What was done and left undone comes first, then tomorrow, then a short list
 * from which suggestions can be drawn.
 */
import { listLine, promptLines, type RankedTask, rankedTitle, type TimedItem, timedTitle } from './lines'

export const eveningReflectionSystemPrompt = `You are a warm productivity assistant. You write a brief, grounded evening reflection about the user's day, in the second person.

Rules:
- Write 2 to 4 short sentences.
- Open with what was accomplished, and name high-priority tasks that were completed.
- Note briefly and neutrally what was left undone.
- When there are inbox items or unfinished tasks, suggest one or two concrete things for tomorrow.
- Acknowledge what tomorrow already holds.
- Close with a natural note for winding down.
- Plain text only: no markdown, no lists, no formatting, no emojis.`

export interface EveningData {
  todayDate: string
  dayOfWeek: string
  completedTasks: RankedTask[]
  incompleteTasks: RankedTask[]
  /** In percent. */
  completionRate: number
  tomorrowTasks: TimedItem[]
  tomorrowCalendarEvents: (TimedItem & { isAllDay: boolean })[]
  inboxSuggestions: RankedTask[]
}

const consideredAtMost = 4

export function eveningReflectionPrompt(day: EveningData): string {
  const { completedTasks, incompleteTasks } = day
  // Calendar entries are marked, so the model can tell them from tasks. All-day ones are worded
  // apart because they have no hour.
  const tomorrow = [
    ...day.tomorrowTasks.map(timedTitle),
    ...day.tomorrowCalendarEvents.map(event =>
      event.isAllDay ? `${event.title} (all day, calendar)` : `${timedTitle(event)} (calendar)`,
    ),
  ]
  // Unfinished tasks go first: with two of them and three suggestions, two suggestions remain, and
  // four unfinished tasks leave no place for any.
  const toConsider = [...incompleteTasks, ...day.inboxSuggestions].slice(0, consideredAtMost)
  // If nothing was completed, a sentence says so in place of the list.
  return promptLines(
    `Today is ${day.dayOfWeek}, ${day.todayDate}.`,
    listLine(`Completed today (${completedTasks.length})`, completedTasks.map(rankedTitle)) ||
      'No tasks were completed today.',
    listLine(`Left incomplete (${incompleteTasks.length})`, incompleteTasks.map(rankedTitle)),
    `Completion rate: ${day.completionRate}%.`,
    listLine(`Already on tomorrow's plate (${tomorrow.length})`, tomorrow),
    listLine('To consider for tomorrow (incomplete tasks and top inbox items)', toConsider.map(rankedTitle)),
  )
}
