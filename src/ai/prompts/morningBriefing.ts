/*
 * Turns the data of one day into the user message for a morning briefing, next to the system
 * prompt that sets its tone and length. `morningBriefingPrompt` first words the events and tasks,
 * then hands the lines to `promptLines`, which drops those that are false. So an empty list leaves
 * no bare heading, while the date, the scheduled tasks and the total have a line on any day.
 */
import {
  listLine,
  promptLines,
  type RankedTask,
  rankedTitle,
  type TimedItem,
  timedTitle,
  titleOf,
  type WaitingTasks,
  waitingLine,
} from './lines'

export const morningBriefingSystemPrompt = `You are a friendly planner assistant. You write a concise, warm morning briefing about the user's day, in the second person.

Rules:
- Write 2 to 4 short sentences.
- Lead with what matters most: deadlines, high-priority tasks, or that the day is heavy or light.
- Mention how many tasks there are and how much time is committed. Calendar events count as committed time.
- Weave calendar events in naturally.
- Highlight deadlines that are today or soon.
- On a light day, welcome the free time.
- Mention overdue or unfinished tasks from earlier days gently.
- When tasks wait in the inbox, suggest scheduling some of them.
- End with a short, natural encouragement.
- Plain text only: no markdown, no lists, no formatting, no emojis.`

export interface MorningData extends WaitingTasks {
  todayDate: string
  dayOfWeek: string
  scheduledTasks: (TimedItem & RankedTask)[]
  recurringTasks: TimedItem[]
  calendarEvents: (TimedItem & { isAllDay: boolean; duration: number })[]
  overdueTasks: { title: string }[]
  deadlinesToday: { title: string }[]
  upcomingDeadlines: { title: string; deadline: string }[]
  /**
   * Printed as given, not summed from the lists. The prompt tells the model that tasks and timed
   * events are both in it, so the caller has to count both.
   */
  totalMinutes: number
}

export function morningBriefingPrompt(day: MorningData): string {
  const { scheduledTasks, recurringTasks, calendarEvents, totalMinutes } = day
  // An all-day event shows no clock time, even if it has one. A duration of 0 adds no brackets.
  const events = calendarEvents.map(event => {
    const name = event.isAllDay ? `${event.title} (all day)` : timedTitle(event)
    return event.duration ? `${name} (${event.duration}min)` : name
  })
  // The time joins the title before the mark does, which keeps the mark last: "Report at 09:00
  // [HIGH PRIORITY]".
  const tasks = scheduledTasks.map(({ title, time, priority }) =>
    rankedTitle({ title: timedTitle({ title, time }), priority }),
  )
  // Six minutes are a tenth of an hour: 95 / 6 is 15.83, rounded to 16, which gives 1.6 hours.
  const hours = Math.round(totalMinutes / 6) / 10
  return promptLines(
    `Today is ${day.dayOfWeek}, ${day.todayDate}.`,
    listLine(`Calendar events today (${events.length})`, events),
    listLine(`Scheduled tasks (${tasks.length})`, tasks) || 'No tasks scheduled for today.',
    listLine(`Recurring tasks today (${recurringTasks.length})`, recurringTasks.map(timedTitle)),
    `Total committed time: ${hours} hours (${totalMinutes} min) — includes tasks and timed calendar events.`,
    listLine('DEADLINES TODAY', day.deadlinesToday.map(titleOf), ', '),
    listLine(
      'Upcoming deadlines this week',
      day.upcomingDeadlines.map(({ title, deadline }) => `${title} (${deadline})`),
    ),
    listLine('Overdue from previous days', day.overdueTasks.map(titleOf), ', '),
    waitingLine(day, 'unscheduled task'),
  )
}
