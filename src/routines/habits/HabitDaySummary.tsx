/*
 * Shows one day's habits in a dialog, each with its ring, count and name. The day lives in the
 * feature context as habitDayPopup: a date opens the dialog, and closing sets it back to null.
 * habitsOn picks the habits for that date and habitCount reads the count of each from the logs.
 */
import { useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { Dialog } from '../../ui/Dialog'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { HabitRing } from './HabitRing'
import { habitCount, habitsOn } from './habits'

/** How the habits of one day went. */
export function HabitDaySummary() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { habitDayPopup: date, setHabitDayPopup, activeHabits, habitLogs } = useFeatureContext()
  // The hooks stand above this return because React needs the same hooks in the same order on each
  // render.
  if (!date) return null
  return (
    <Dialog
      title={formatDateForLocale(dayAtNoon(date), { weekday: 'long', month: 'long', day: 'numeric' }, language)}
      closeLabel={t('common.close')}
      onClose={() => setHabitDayPopup(null)}
    >
      <p className="text-soft">{t('app.habitSummary')}</p>
      <ul className="mt-4 flex flex-wrap gap-4">
        {habitsOn(activeHabits, date).map(habit => (
          <li key={habit.id} className="grid w-20 content-start justify-items-center gap-1 text-center text-sm">
            <HabitRing habit={habit} count={habitCount(habitLogs, date, habit.id)} />
            <span className="w-full wrap-anywhere">{habit.name}</span>
          </li>
        ))}
      </ul>
    </Dialog>
  )
}
