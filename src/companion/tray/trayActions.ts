/*
 * Wraps the planner's operations so that a change made in the tray also reaches the main window as
 * a background action. As a rule the tray's copy changes first and the message follows. Toggles
 * send the state that was reached, not the wish to flip it, so the two copies can't drift into
 * opposite states. That is why the order of reading and changing matters in several methods.
 */
import type { DayActions } from '../../classic'
import { locateTask, parseRecurringId, type TaskId } from '../../tasks'
import type { DayPlanner } from '../desktop/backgroundActions'
import { openMainAt } from '../desktop/trayNavigation'
import { sendBackgroundAction } from './sendActions'

/** The tray window's actions: they change its own copy, so that it shows them at once, and tell the main window. */
export function trayActions(planner: DayPlanner): DayActions {
  // Asks for the lists on each call, so a lookup after a change sees its result.
  const locate = (id: TaskId) => locateTask(id, planner.listsNow())
  return {
    toggleComplete(taskId) {
      planner.toggleComplete(taskId)
      // Read after the toggle, since the message carries the new state. A task that isn't found is
      // reported as not completed and not in the inbox.
      const { task, where } = locate(taskId) ?? {}
      const completed = task?.completed ?? false
      sendBackgroundAction({ action: 'toggle-complete', taskId, isInbox: where === 'inbox', completed })
    },
    moveToInbox(taskId) {
      planner.moveToInbox(taskId)
      sendBackgroundAction({ action: 'move-to-inbox', taskId })
    },
    moveToRecycleBin(taskId) {
      // Read before the move, which takes the task out of the list that answers this.
      const isInbox = locate(taskId)?.where === 'inbox'
      // Which days of a series are meant is asked in the main window.
      if (parseRecurringId(taskId)) openMainAt({ action: 'goto-task', taskId })
      else planner.moveToRecycleBin(taskId)
      // Sent for a series as well, although the tray's own copy was left alone.
      sendBackgroundAction({ action: 'move-to-recycle-bin', taskId, isInbox })
    },
    clearDeadline(taskId) {
      planner.clearDeadline(taskId)
      sendBackgroundAction({ action: 'clear-deadline', taskId })
    },
    postponeTask(taskId) {
      planner.postponeTask(taskId)
      sendBackgroundAction({ action: 'postpone-task', taskId })
    },
    scheduleTaskAtNextSlot(taskId) {
      planner.scheduleTaskAtNextSlot(taskId)
      sendBackgroundAction({ action: 'schedule-task', taskId })
    },
    incrementHabit(habitId) {
      planner.incrementHabit(habitId)
      sendBackgroundAction({ action: 'increment-habit', habitId })
    },
    setHabitCount(habitId, count, date) {
      planner.setHabitCount(habitId, count, date)
      // The message never carries less than 0: a count of -1 is sent as 0.
      sendBackgroundAction({ action: 'set-habit-count', habitId, count: Math.max(0, count), date })
    },
    toggleRoutineCompletion(routineId) {
      planner.toggleRoutineCompletion(routineId)
      // Read after the toggle, like the state of a task. A routine without an entry counts as not
      // completed.
      const completed = Boolean(planner.setRoutineCompletions.now()[routineId])
      sendBackgroundAction({ action: 'toggle-routine', routineId, completed })
    },
    dismissGettingStarted() {
      planner.dismissGettingStarted()
      sendBackgroundAction({ action: 'end-getting-started', by: 'dismiss' })
    },
    finishGettingStarted() {
      planner.finishGettingStarted()
      sendBackgroundAction({ action: 'end-getting-started', by: 'finish' })
    },
    async generateBriefing(feature) {
      // The message waits for the briefing to be made. If there is none, or making it fails,
      // nothing is sent.
      const briefing = await planner.generateBriefing(feature)
      if (briefing) sendBackgroundAction({ action: 'keep-briefing', feature, briefing })
    },
    dismissBriefing(feature) {
      planner.dismissBriefing(feature)
      sendBackgroundAction({ action: 'dismiss-briefing', feature })
    },
  }
}
