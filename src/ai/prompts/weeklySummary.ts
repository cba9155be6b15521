/*
 * Turns the statistics of a week into the user message for a short review, next to the system
 * prompt that sets its tone. `weeklySummaryPrompt` calculates no totals or rates: it formats what
 * it gets, picks active and stalled projects, and leaves out lines with nothing to tell. The past
 * week comes first, then a blank line and the week ahead.
 */
import { listLine, promptLines, timedTitle, urgentMark, type WaitingTasks, waitingLine } from './lines'

export const weeklySummarySystemPrompt = `You are a friendly productivity coach. You write a short summary of the user's week from its statistics.

Rules:
- Write 3 to 5 short sentences.
- Comment on the completion rate: celebrate a high one, encourage after a low one.
- Name a clear best day or pattern.
- Note recurring tasks with a low completion gently.
- When many tasks stayed open, suggest to prioritise them or to break them down.
- Mention patterns of tags when they are given.
- With habit data, comment on consistency.
- With frame data, point out frames below 30% or above 100% utilization.
- With goal and project data, mention the completion of projects that were active this week, the progress of goals and their days to target. Flag stalled projects (no completion in 7 or more days) gently.
- End by looking forward to next week.
- Plain text only: no markdown, no lists, no headers, no emojis. Be warm and constructive, never critical.`

interface DatedItem {
  title: string
  date: string
}

/** What the review of the last seven days, and of the next ones, tells of itself. */
export interface WeekStatistics extends WaitingTasks {
  dateRange: string
  tasksCompleted: number
  tasksScheduled: number
  /** In percent, as all that ends in `Pct`. */
  completionRate: number
  timeSpent: number
  timePlanned: number
  focusMinutes: number
  recurringCompleted: number
  recurringScheduled: number
  /**
   * Null leaves out the whole line, and `bestDayCount` with it.
   */
  bestDay: string | null
  bestDayCount: number
  incompleteCount: number
  tagBreakdown: { tag: string; completed: number; total: number }[]
  /**
   * Has its line even at 0, unlike the lists of the coming week.
   */
  nextWeekTaskCount: number
  nextWeekTopTasks: (DatedItem & { priority: number })[]
  nextWeekCalendarEvents: (DatedItem & { time?: string | null; isAllDay: boolean })[]
  /**
   * Only the type "limit" changes the wording, and any other reads as "hit target". `daysHit` is
   * set against a fixed 7: "Coffee: 5/7 days (stayed under limit)".
   */
  habitStats: { name: string; type: string; daysHit: number }[]
  /**
   * The percentage and the two amounts of minutes are printed side by side and not checked against
   * each other, so the caller has to keep them in step.
   */
  frameStats: { label: string; totalCapacityMin: number; scheduledMin: number; utilizationPct: number }[]
  goalStats: { title: string; progressPct: number; daysToTarget: number | null }[]
  projectStats: {
    title: string
    weekTotal: number
    weekCompleted: number
    /**
     * Null leaves out the brackets, whereas 0 is still told as "0% overall".
     */
    overallProgressPct: number | null
    stalled: boolean
  }[]
}

/**
 * Starts with a space because it is appended directly to "complete". Null has to be caught first:
 * `null < 0` is false, so it would otherwise read "(null days to target)".
 */
function targetPart(days: number | null) {
  if (days === null) return ''
  if (days === 0) return ' (target date: today)'
  // Negative days lie in the past, and the minus is turned round for the text: -3 becomes "3 days
  // overdue".
  return days < 0 ? ` (${-days} days overdue)` : ` (${days} days to target)`
}

export function weeklySummaryPrompt(week: WeekStatistics): string {
  const { focusMinutes, bestDay, incompleteCount, projectStats } = week
  // The two filters are independent, so a project may be in both lists or in neither. One without
  // tasks this week is left out here, which also avoids a "0/0".
  const active = projectStats.filter(({ weekTotal }) => weekTotal > 0)
  const stalled = projectStats.filter(({ stalled }) => stalled)
  // Focus time and open tasks are left out at 0, but the counts of completed and recurring tasks
  // are printed even as "0 of 0". A calendar event has its date put into the title first, so that
  // `timedTitle` adds the time behind it: "Call on 2026-03-13 at 10:00".
  return promptLines(
    `Week: ${week.dateRange}.`,
    `Tasks completed: ${week.tasksCompleted} of ${week.tasksScheduled} (${week.completionRate}% completion rate).`,
    `Time spent: ${week.timeSpent} min of ${week.timePlanned} min planned.`,
    focusMinutes > 0 && `Focus time: ${focusMinutes} min.`,
    `Recurring tasks: ${week.recurringCompleted} of ${week.recurringScheduled} completed.`,
    bestDay !== null && `Best day: ${bestDay} with ${week.bestDayCount} tasks completed.`,
    incompleteCount > 0 && `${incompleteCount} tasks were left incomplete.`,
    listLine(
      'Tag breakdown',
      week.tagBreakdown.map(({ tag, completed, total }) => `#${tag}: ${completed}/${total}`),
      ', ',
    ),
    waitingLine(week, 'task'),
    listLine(
      'Habit tracking',
      week.habitStats.map(
        ({ name, type, daysHit }) =>
          `${name}: ${daysHit}/7 days (${type === 'limit' ? 'stayed under limit' : 'hit target'})`,
      ),
      ', ',
    ),
    listLine(
      'Frame utilization',
      week.frameStats.map(
        ({ label, utilizationPct, scheduledMin, totalCapacityMin }) =>
          `${label}: ${utilizationPct}% (${scheduledMin} of ${totalCapacityMin} min scheduled)`,
      ),
      ', ',
    ),
    listLine(
      'Goals',
      week.goalStats.map(
        ({ title, progressPct, daysToTarget }) => `"${title}" — ${progressPct}% complete${targetPart(daysToTarget)}`,
      ),
    ),
    listLine(
      'Project activity this week',
      active.map(
        ({ title, weekCompleted, weekTotal, overallProgressPct: overall }) =>
          `"${title}" — ${weekCompleted}/${weekTotal} tasks completed${overall === null ? '' : ` (${overall}% overall)`}`,
      ),
    ),
    listLine(
      'Stalled projects (no completions in 7+ days)',
      stalled.map(({ title }) => `"${title}"`),
      ', ',
    ),
    '',
    `Next week: ${week.nextWeekTaskCount} task(s) already scheduled.`,
    listLine(
      'Notable tasks next week',
      week.nextWeekTopTasks.map(({ title, date, priority }) => `${title} (${date})${urgentMark(priority)}`),
    ),
    listLine(
      'Calendar events next week',
      week.nextWeekCalendarEvents.map(({ title, date, time, isAllDay }) =>
        isAllDay ? `${title} on ${date} (all day)` : timedTitle({ title: `${title} on ${date}`, time }),
      ),
    ),
  )
}
