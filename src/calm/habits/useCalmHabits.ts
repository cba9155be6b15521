import { useAppContext, useCommands, useFeatureContext } from '../../core'
import { undoStep } from '../../lib/undoStep'
import type { Habit, HabitFields } from '../../routines'
import { habitCountAfterTap } from '../periodFigures'
import { useCalm } from '../useCalm'
import { useSavedToast } from '../useSavedToast'

/** What the calm layout's buttons and form do with habits. */
export function useCalmHabits() {
  const { setHabits, setHabitLogs, setHabitCount, addHabit, updateHabit, setHabitsEnabled } = useFeatureContext()
  const { pushUndoAction } = useAppContext()
  const { closeDialog } = useCalm()
  const tellSaved = useSavedToast()
  function closeSavedForm() {
    setHabitsEnabled(true)
    closeDialog()
    tellSaved('习惯已保存。')
  }

  return useCommands({
    tapShellHabit(habit: Habit, date: string) {
      setHabitCount(habit.id, habitCountAfterTap(habit, setHabitLogs.now(), date), date)
    },
    addCalmHabit(fields: HabitFields) {
      addHabit(fields)
      closeSavedForm()
    },
    changeCalmHabit(id: string, changes: Partial<HabitFields>) {
      if (Object.keys(changes).length > 0) updateHabit(id, changes)
      closeSavedForm()
    },
    archiveCalmHabit(id: string) {
      const archive = (archived: boolean) => {
        updateHabit(id, { archived })
        return setHabits.now().some(habit => habit.id === id)
      }
      const isArchived = archive(true)
      if (isArchived) pushUndoAction(undoStep(false, true, archive))
      closeDialog()
      tellSaved('习惯已归档，历史打卡仍保留。', isArchived)
    },
  })
}
