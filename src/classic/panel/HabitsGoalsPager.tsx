/*
 * Chooses between today's habits and the goal rows, and where there are two pages lets a swipe or
 * a press on the dots change between them. The chosen page number lives in the app context, while
 * the start of a touch stays in a ref. The page drawn is decided by the panel rules from that
 * number and from which of the two has something to offer.
 */
import { type TouchEvent, useMemo, useRef } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { GoalRingCard } from './GoalRingCard'
import { goalRows } from './goalRows'
import { HabitRings } from './HabitRings'
import { choosePagerPage, pageAfterSwipe } from './panelRules'

/**
 * With 6 goals, 4 are drawn and a last line says that there are 2 more.
 */
const shownGoals = 4

/** Today's habits and the goals under way: two pages to swipe between, where both are in use. */
export function HabitsGoalsPager() {
  const { t } = useTranslation()
  const { zelvoPage, setZelvoPage } = useAppContext()
  const { habitsEnabled } = useFeatureContext()
  // A ref, as nothing drawn depends on it: a touch shouldn't cause a redraw.
  const touchStart = useRef(0)
  const rows = useGoalRows()
  const { isPaged, page } = choosePagerPage(zelvoPage, {
    habits: habitsEnabled,
    goals: rows.length > 0,
  })
  // Neither page is available, so no empty section is left in the panel.
  if (!page) return null

  const swipe = {
    onTouchStart({ touches }: TouchEvent) {
      touchStart.current = touches[0]?.clientX ?? 0
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      // The lifted finger is no longer in touches, hence changedTouches. The distance is signed:
      // from 300 to 180 gives -120, a move to the left. Null means that the page stays.
      const next = pageAfterSwipe((changedTouches[0]?.clientX ?? 0) - touchStart.current)
      if (next !== null) setZelvoPage(next)
    },
  }
  // The order is the page number: 0 for habits, 1 for goals. The dots store their index, so
  // reordering the labels would make them lead to the wrong page.
  const labels = [t('settings.habitTracking'), t('goals.goals')]
  return (
    <section aria-label={labels[page === 'habits' ? 0 : 1]} className="touch-pan-y" {...(isPaged && swipe)}>
      {page === 'habits' ? (
        <HabitRings />
      ) : (
        <ul className="grid grid-cols-1 gap-1">
          {rows.slice(0, shownGoals).map(row => (
            <GoalRingCard key={row.goal.id} row={row} />
          ))}
          {rows.length > shownGoals && (
            <li className="text-center text-xs text-soft">
              {t('sched.moreItems', { count: rows.length - shownGoals })}
            </li>
          )}
        </ul>
      )}
      {isPaged && (
        <div className="-mb-1.5 flex justify-center">
          {labels.map((label, index) => (
            <button
              key={label}
              type="button"
              aria-label={label}
              aria-pressed={zelvoPage === index}
              onClick={() => setZelvoPage(index)}
              className="group grid h-6 place-items-center min-w-6 px-1"
            >
              <span className="h-1.5 w-1.5 rounded-full bg-edge transition-[width] group-aria-pressed:w-5 group-aria-pressed:bg-accent" />
            </button>
          ))}
        </div>
      )}
    </section>
  )
}

function useGoalRows() {
  const { today, tasks, unscheduledTasks } = useAppContext()
  const { goalsProjectsEnabled, goals, projects, isVisibleForUser } = useFeatureContext()
  // Working out the rows goes through every task, so it is kept until one of its inputs changes.
  // Anything new that the calculation reads must join the list below, or the rows would go stale.
  return useMemo(() => {
    if (!goalsProjectsEnabled) return []
    return goalRows({ goals, projects, tasks: tasks.concat(unscheduledTasks) }, isVisibleForUser, today)
  }, [goalsProjectsEnabled, goals, projects, tasks, unscheduledTasks, isVisibleForUser, today])
}
