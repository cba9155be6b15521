import { useAppContext, useFeatureContext } from '../../core'
import { nextQuarterHour } from '../../lib/civilDate'
import { usualMinutes } from '../../lib/usualMinutes'
import { type ContinueStep, hasId, selectInTitle, type Task } from '../../tasks'
import { carryTaskDraft } from './nextSteps'

type CarryResult = 'done' | 'stale' | { clashesWith: string }

/** Carries out the next steps of tasks. What has changed since the step was offered is left alone: "stale". */
export function useCheckCarryActions(beforeForm?: () => void) {
  const { goalsProjectsEnabled, projects } = useFeatureContext()
  const { setTasks, pushUndo, playUISound, getAdjustedTimeForImportedConflicts } = useAppContext()
  const { moveToInbox, moveToRecycleBin, openMobileEditTask, openEditor, setNewTask, newTaskInputRef } = useAppContext()

  const isStillOpen = (task: Task) => {
    const current = setTasks.now().find(hasId(task.id))
    return current !== undefined && current.date === task.date && !current.completed
  }

  return {
    continueTask({ task, slot }: ContinueStep): CarryResult {
      if (!isStillOpen(task)) return 'stale'
      if (!slot.isAllDay && slot.startTime) {
        const { conflicted, conflictingEvent } = getAdjustedTimeForImportedConflicts(
          task.id,
          slot.startTime,
          slot.duration,
          slot.date,
        )
        if (conflicted) {
          playUISound('error')
          return { clashesWith: conflictingEvent?.label?.trim() ?? '' }
        }
      }
      const { date, startTime, duration } = slot
      const planned = (other: Task) => (hasId(task.id)(other) ? { ...other, date, startTime, duration } : other)
      pushUndo(() => setTasks(tasks => tasks.map(planned)))
      playUISound('slide')
      return 'done'
    },
    /** A task with a project waits there, all others in the inbox. */
    unscheduleTask: (task: Task): CarryResult => (isStillOpen(task) && moveToInbox(task.id) ? 'done' : 'stale'),
    deleteTask: (task: Task): CarryResult => (isStillOpen(task) && moveToRecycleBin(task.id) ? 'done' : 'stale'),

    /** Opens the task's form on another day. */
    editOn(task: Task, day: string) {
      beforeForm?.()
      openMobileEditTask(task)
      setNewTask(form => ({ ...form, date: day, keepUnscheduled: false }))
    },
    /** Unlike the follow-up that a finished task's notice offers, the new one begins without words. */
    openTaskBeside(task: Task) {
      beforeForm?.()
      const { cursor, ...draft } = carryTaskDraft(task, { projects: goalsProjectsEnabled ? projects : [] })
      openEditor({
        ...nextQuarterHour(new Date()),
        duration: usualMinutes,
        isAllDay: false,
        recurrence: null,
        ...draft,
      })
      selectInTitle(newTaskInputRef, draft.title, [cursor, cursor])
    },
  }
}

export type CheckCarryActions = ReturnType<typeof useCheckCarryActions>
