/*
 * Draws the habits that apply today as a row of rings, and gathers those beyond the limit behind a
 * button that opens a list. Pressing a ring or a line of the list sends an increment, and the new
 * count comes back through the feature context. A long press on a ring records which habit and
 * which element it was, and that opens the count editor at the ring. With no active habits at all,
 * an invitation to add one stands here instead.
 */
import { Settings2, Target } from 'lucide-react'
import { memo, useRef, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { type Habit, habitColor, habitIconMap } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import { Popover } from '../Popover'
import { EmptyCard } from './EmptyCard'
import { HabitCountEditor } from './HabitCountEditor'
import { HabitRingButton } from './HabitRingButton'
import { habitsOfDay } from './panelRules'

/**
 * With 7 habits today, 5 get rings and the button reads +2; with 5 or fewer there is no such
 * button.
 */
const shownRings = 5

/**
 * Today's habits: a press counts one, and a long one opens the day's count. They aren't drawn again with the goals that
 * they share a card with: those follow every task.
 */
export const HabitRings = memo(() => {
  // The component takes no props, so memo holds back every redraw that comes from the parent. What
  // still redraws it is its own state and the contexts read here.
  const { t } = useTranslation()
  const { today } = useAppContext()
  const { activeHabits, getTodayHabitCount } = useFeatureContext()
  const { actions, places } = useClassic()
  // Holds the id rather than the habit, so the editor is given the habit as it is now, not as it
  // was when pressed.
  const [edited, setEdited] = useState<{ id: string; ring: Element } | null>(null)
  const habits = habitsOfDay(activeHabits, dayAtNoon(today))
  // Looked up among today's habits: one that is deleted or no longer applies today isn't found,
  // and its editor goes away with it. While nothing is edited, the id is undefined and matches
  // none.
  const editedHabit = habits.find(({ id }) => id === edited?.id)
  // Tests the active habits, not today's. When some exist but none falls on this day, the row
  // stays, with just the button for managing them, rather than claiming that none were added.
  if (activeHabits.length === 0) {
    return <EmptyCard title={t('settings.habitTracking')} text={t('common.noneAdded')} onAdd={places.openHabits} />
  }
  return (
    <div className="flex items-start justify-center gap-2">
      {habits.slice(0, shownRings).map(habit => (
        <HabitRingButton
          key={habit.id}
          habit={habit}
          count={getTodayHabitCount(habit.id)}
          onCount={() => actions.incrementHabit(habit.id)}
          onEdit={ring => setEdited({ id: habit.id, ring })}
        />
      ))}
      <div className="flex flex-col items-end gap-1 self-stretch">
        {habits.length > shownRings && <MoreHabits habits={habits.slice(shownRings)} />}
        <button
          type="button"
          title={t('habit.manageHabits')}
          aria-label={t('habit.manageHabits')}
          onClick={places.openHabits}
          className="relative mt-auto grid size-6 place-items-center rounded-sm text-soft after:absolute after:-inset-1 after:-right-2.5 after:-bottom-2.5 hover:text-ink"
        >
          <Settings2 size={16} />
        </button>
      </div>
      {edited && editedHabit && (
        <HabitCountEditor habit={editedHabit} anchor={edited.ring} onClose={() => setEdited(null)} />
      )}
    </div>
  )
})

/**
 * Each line counts one at a press and the list stays open, so several can be counted in a row.
 * Lines have no long press: the count editor is reached from the rings.
 */
function MoreHabits({ habits }: { habits: Habit[] }) {
  const { t } = useTranslation()
  const { getTodayHabitCount } = useFeatureContext()
  const { actions } = useClassic()
  // The popover's anchor. It is read only once the list is open, which takes a press on this
  // button, so the element exists by then.
  const button = useRef<HTMLButtonElement>(null)
  const [isOpen, setOpen] = useState(false)
  const label = t('app.moreHabits', { count: habits.length })
  return (
    <>
      <button
        ref={button}
        type="button"
        aria-label={label}
        aria-expanded={isOpen}
        onClick={() => setOpen(true)}
        className="h-9 w-13 shrink-0 rounded-md border bg-surface font-semibold text-soft hover:bg-well"
      >
        +{habits.length}
      </button>
      {isOpen && (
        <Popover anchor={button.current} label={label} className="min-w-48 p-1" onClose={() => setOpen(false)}>
          {habits.map(habit => {
            // An icon name that the map doesn't know falls back to the target, so that the line
            // still has a component to draw.
            const Icon = habitIconMap[habit.icon] ?? Target
            return (
              <button
                key={habit.id}
                type="button"
                // What the phone's health data count is not counted by hand.
                disabled={Boolean(habit.source)}
                onClick={() => actions.incrementHabit(habit.id)}
                className="flex min-h-touch w-full items-center gap-3 rounded-md px-3 text-left -outline-offset-2 enabled:hover:bg-well"
              >
                <Icon size={18} style={{ color: habitColor(habit) }} />
                <span className="grow">{habit.name}</span>
                <span className="text-soft tabular-nums">
                  {getTodayHabitCount(habit.id)}/{habit.target}
                </span>
              </button>
            )
          })}
        </Popover>
      )}
    </>
  )
}
