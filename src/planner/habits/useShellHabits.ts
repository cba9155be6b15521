/*
 * Joins changes to habits with what the shell does around them. Both ways of saving a form end in
 * `closeSavedForm`, which also switches habits on; archiving closes and reports without that.
 */
import { useCommands, useFeatureContext } from '../../core'
import type { Habit, HabitFields } from '../../routines'
import { habitCountAfterTap } from '../periodFigures'
import { useSavedToast } from '../useSavedToast'
import { useShell } from '../useShell'

/** What the shell's buttons and form do with habits. */
export function useShellHabits() {
  const { setHabitLogs, setHabitCount, addHabit, updateHabit, archiveHabit, setHabitsEnabled } = useFeatureContext()
  const { closeDialog } = useShell()
  const tellSaved = useSavedToast()
  function closeSavedForm() {
    setHabitsEnabled(true)
    closeDialog()
    tellSaved('习惯已保存。')
  }
  return useCommands({
    // The logs are read at the tap through `now()`, as those of the last render may be older than
    // a tap just before.
    tapShellHabit: (habit: Habit, date: string) =>
      setHabitCount(habit.id, habitCountAfterTap(habit, setHabitLogs.now(), date), date),
    addShellHabit(fields: HabitFields) {
      addHabit(fields)
      closeSavedForm()
    },
    changeShellHabit(id: string, changes: Partial<HabitFields>) {
      // An unchanged form writes nothing, but still closes and reports.
      if (Object.keys(changes).length > 0) updateHabit(id, changes)
      closeSavedForm()
    },
    archiveShellHabit(id: string) {
      archiveHabit(id)
      closeDialog()
      tellSaved('习惯已归档，历史打卡仍保留。')
    },
  })
}
