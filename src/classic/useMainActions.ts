/*
 * Gathers operations of both contexts into one set of actions and passes it through `useCommands`.
 * Moving to the inbox and clearing a deadline are wrapped: their result decides whether the user
 * is offered undo.
 */
import { useAppContext, useCommands, useFeatureContext } from '../core'
import type { TaskId } from '../tasks'
import { useTranslation } from '../ui/useTranslation'
import type { DayActions } from './dayActions'

/** The actions of the window that stores what they change. */
export function useMainActions(): DayActions {
  const { t } = useTranslation()
  const { toggleComplete, moveToInbox, moveToRecycleBin, clearDeadline, postponeTask } = useAppContext()
  const { scheduleTaskAtNextSlot, dismissGettingStarted, finishGettingStarted } = useAppContext()
  const { setUndoToast, playUISound } = useAppContext()
  const { incrementHabit, setHabitCount, toggleRoutineCompletion } = useFeatureContext()
  const { generateBriefing, dismissBriefing } = useFeatureContext()
  const offerUndo = (message: string) => setUndoToast({ message, actionable: true })
  return useCommands({
    toggleComplete,
    moveToInbox(id: TaskId) {
      // A falsy result brings no toast, so undo isn't offered where there is nothing to take back.
      if (moveToInbox(id)) offerUndo(t('common.toInbox'))
    },
    moveToRecycleBin,
    clearDeadline(id: TaskId) {
      // Ends before the sound and the toast, which would otherwise announce a change that the
      // operation did not report.
      if (!clearDeadline(id)) return
      playUISound('slide')
      offerUndo(t('task.noDeadline'))
    },
    postponeTask,
    scheduleTaskAtNextSlot,
    incrementHabit,
    setHabitCount,
    toggleRoutineCompletion,
    dismissGettingStarted,
    finishGettingStarted,
    generateBriefing,
    dismissBriefing,
  })
}
