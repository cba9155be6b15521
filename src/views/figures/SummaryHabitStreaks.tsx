/*
 * Draws up to five active habits, each with its current and best streak, from what the feature
 * context holds. Nothing is counted here: the streaks are looked up by habit id. Habits beyond the
 * limit are summed up in one closing line.
 */
import { Target } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { habitColor, habitIconMap } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'

/**
 * With seven active habits, five get a row and the last line reports 2 more; with exactly five
 * that line is left out.
 */
const maxRows = 5

/** The habits with their present and their longest streak. */
export function SummaryHabitStreaks() {
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  const { activeHabits, habitStreaks } = useFeatureContext()
  return (
    <ul className="grid gap-1 text-sm">
      {activeHabits.slice(0, maxRows).map(habit => {
        const Icon = habitIconMap[habit.icon] ?? Target
        // A habit without an entry in the streaks shows 0 for both figures, and a current streak
        // of 0 isn't drawn in gold.
        const { current, best } = habitStreaks[habit.id] ?? { current: 0, best: 0 }
        return (
          // The figures of a long name stand beneath it.
          <li key={habit.id} className="flex flex-wrap items-center gap-x-2">
            <Icon size={16} className="shrink-0" style={{ color: habitColor(habit) }} />
            <span className="max-w-[calc(100%-1.5rem)] grow truncate">{habit.name}</span>
            <span className="ml-auto text-soft">
              <span className={current > 0 ? 'text-gold' : ''}>
                {t(isMobile ? 'app.daysShort' : 'app.dayStreak', { count: current })}
              </span>
              <span className="ml-2">{t('app.bestStreak', { days: best })}</span>
            </span>
          </li>
        )
      })}
      {activeHabits.length > maxRows && (
        <li className="text-soft">{t('app.moreHabits', { count: activeHabits.length - maxRows })}</li>
      )}
    </ul>
  )
}
