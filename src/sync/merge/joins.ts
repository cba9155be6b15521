/*
 * Sets, for each list, the steps by which the kept copy of a record takes over later parts of the
 * other. Each step gets the result of the one before, while `other` stays as it came.
 */
import { type Project, withLaterSessions } from '../../goals'
import { withLaterEvents } from '../../lib/eventFields'
import { withLaterRuleAndDays } from '../../lib/ruleAndDays'
import { keepTitle, type RecurringTask, type Task, withLaterTodoistNews } from '../../tasks'
import { withLaterTicks } from './completedDates'
import { withLaterImport } from './healthImports'
import { withAllCompletions } from './sessionCompletions'

const ofTask = (kept: Task, other: Task): Task =>
  keepTitle(kept, withLaterTodoistNews(withLaterEvents(kept, other), other))

/** What the copy of a record that counts takes from the other one, whichever way two planners merge. */
export const joins = {
  tasks: ofTask,
  unscheduledTasks: ofTask,
  recycleBin: ofTask,
  // Ticks are settled date by date, so the copy that lost can still add or take back a single day.
  recurringTasks: (kept: RecurringTask, other: RecurringTask) =>
    withLaterEvents(withLaterRuleAndDays(withLaterTicks(kept, other), other), other),
  habits: withLaterImport,
  gtdFrames: withLaterRuleAndDays,
  goals: withLaterEvents,
  projects: (kept: Project, other: Project) => withAllCompletions(withLaterSessions(kept, other), other),
}
