import { useAppContext, useFeatureContext } from '../../core'
import { earlierFields } from '../../lib/changedFields'
import { undoStep } from '../../lib/undoStep'
import type { Habit, HabitFields } from './habits'

/** What the habit manager changes, each with its step of undo. */
export function useHabitEdits() {
  const { pushUndoAction } = useAppContext()
  const { setHabits, managedHabits, addHabit, updateHabit, reorderHabits } = useFeatureContext()
  const findHabit = (id: string) => setHabits.now().find(habit => habit.id === id)

  /** False for a habit that is gone. */
  function change(id: string, changes: Partial<Habit>): boolean {
    const habit = findHabit(id)
    if (!habit) return false
    const write = (fields: Partial<Habit>) => {
      if (!findHabit(id)) return false
      updateHabit(id, fields)
      return true
    }
    pushUndoAction(undoStep(earlierFields(habit, changes), changes, write))
    return write(changes)
  }
  return {
    /** Writes what was typed in a form. A habit that was deleted meanwhile is a new one. */
    save(id: string | undefined, typed: HabitFields, changes: Partial<Habit>) {
      if (id && Object.keys(changes).length === 0) return
      if (!id || !change(id, changes)) addHabit(typed)
    },
    archive: (id: string) => change(id, { archived: true }),
    restore: (id: string) => change(id, { archived: false }),
    move(from: number, to: number) {
      if (!managedHabits[from] || !managedHabits[to]) return
      reorderHabits(from, to)
      const write = ([start, end]: readonly [number, number]) => {
        reorderHabits(start, end)
        return true
      }
      pushUndoAction(undoStep([to, from] as const, [from, to] as const, write))
    },
  }
}
