/*
 * Draws one button with up to six small rings for a day before today, handing each ring the count
 * logged that day for its habit. A press passes the date to setHabitDayPopup.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { HabitMiniRing, habitsOn } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'

const maxRings = 6

/** How the habits of a past day went. */
export function DayHabitRings({ dateStr }: { dateStr: string }) {
  const { t } = useTranslation()
  const { today } = useAppContext()
  const { habitsEnabled, habitLogs, activeHabits, setHabitDayPopup } = useFeatureContext()
  const counts = habitLogs[dateStr]
  const habits = habitsOn(activeHabits, dateStr).slice(0, maxRings)
  // Date keys like 2025-06-09 sort as text in calendar order, so this comparison leaves out today
  // and later days.
  if (!habitsEnabled || dateStr >= today || !counts || !habits.length) return null
  return (
    <button
      type="button"
      data-day-habit-rings
      title={t('app.habitSummary')}
      aria-label={t('app.habitSummary')}
      onClick={event => {
        event.stopPropagation()
        setHabitDayPopup(dateStr)
      }}
      className="relative z-1 flex justify-center gap-1 after:absolute after:-inset-1"
    >
      {habits.map(habit => (
        <HabitMiniRing key={habit.id} habit={habit} count={counts[habit.id]} />
      ))}
    </button>
  )
}
