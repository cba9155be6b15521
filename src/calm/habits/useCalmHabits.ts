/*
 * Carries out a tap, a save and an archiving on the shared habit data and tells the user the
 * outcome. The two commands that come from the form also close its dialog before they show their
 * message.
 */
import { useCommands, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { type Habit, type HabitFields, habitCount, useHabitEdits } from '../../routines'
import { habitBegin, habitCountAfterTap } from '../periodFigures'
import { useCalm } from '../useCalm'
import { useSavedToast } from '../useSavedToast'

type CalmHabitFields = HabitFields & { scheduledDays: number[] }

/**
 * The text is in Chinese whatever the browser's language, like the message around it.
 */
const dayText = (date: string) =>
  formatDateForLocale(dayAtNoon(date), { month: 'long', day: 'numeric', weekday: 'long' }, 'zh-CN')

/** What the calm layout's buttons and form do with habits. */
export function useCalmHabits() {
  const { setHabitLogs, setHabitCount, setHabitsEnabled } = useFeatureContext()
  const { save, archive } = useHabitEdits()
  const { selectedDay, today, closeDialog, showShellToast } = useCalm()
  const tellSaved = useSavedToast()

  return useCommands({
    tapShellHabit(habit: Habit, date: string) {
      // Read at the moment of the tap, so that the count starts from the current logs and not from
      // those of the last render.
      const logs = setHabitLogs.now()
      // Both counts come from the same logs, before anything is written. A step from 1 to 0 passes
      // silently; one from 3 to 0 brings the message with the offer to undo.
      const [before, after] = [habitCount(logs, date, habit.id), habitCountAfterTap(habit, logs, date)]
      setHabitCount(habit.id, after, date)
      // Steps or millilitres that were counted elsewhere could not be tapped in again.
      if (before > 1 && after === 0) showShellToast(`“${habit.name}”从 ${before} 重新计数。`, true)
    },
    /** A habit without an id is new. */
    saveCalmHabit(id: string | undefined, typed: CalmHabitFields, changes: Partial<HabitFields>) {
      save(id, typed, changes)
      // Saving a habit also switches the habits on.
      setHabitsEnabled(true)
      closeDialog()
      // Only a new habit can have a beginning to announce; null leaves the plain message.
      const begin = id ? null : habitBegin(typed.scheduledDays, selectedDay, today)
      tellSaved(begin ? `习惯已保存，从${dayText(begin)}开始。` : '习惯已保存。')
    },
    archiveCalmHabit(id: string) {
      // The result goes into the message call, while the dialog closes either way.
      const isArchived = archive(id)
      closeDialog()
      tellSaved('习惯已归档，历史打卡仍保留。', isArchived)
    },
  })
}
