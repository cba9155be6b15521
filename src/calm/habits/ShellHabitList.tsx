/*
 * Shows which habits are due on a day and how far each has come. Both are worked out from the
 * shared habits and logs on every render, so a tap only has to change the logs for the row to
 * follow. The round icon is drawn by a component that the yearly list uses, too.
 */
import { Check, Leaf, Sprout } from 'lucide-react'
import { useFeatureContext } from '../../core'
import { type Habit, habitCount, habitIconMap } from '../../routines'
import { ProgressRing } from '../../ui/ProgressRing'
import { EmptyState } from '../controls/EmptyState'
import { habitsDueOn, isHabitDone } from '../periodFigures'
import { useCalmHabits } from './useCalmHabits'

/** The habits of a day, to be ticked off. */
export function ShellHabitList({ day }: { day: string }) {
  const { activeHabits, habitLogs } = useFeatureContext()
  const { tapShellHabit } = useCalmHabits()
  // The day comes from the caller and needn't be today; due habits, counts and taps all refer to
  // this same day.
  const due = habitsDueOn(activeHabits, day)
  if (due.length === 0) return <EmptyState icon={Leaf}>这一天没有需要打卡的习惯。</EmptyState>
  return (
    <ul className="-mx-2 grid grid-cols-1">
      {due.map(habit => {
        // Decides between the check mark and the ring. The ring shows count by target, so 2 of 8
        // fills a quarter; a target that is missing or 0 counts as 1, which avoids a division by
        // zero.
        const isDone = isHabitDone(habit, habitLogs, day)
        return (
          <li key={habit.id}>
            <button
              type="button"
              aria-pressed={isDone}
              onClick={() => tapShellHabit(habit, day)}
              className="flex w-full items-center gap-3 rounded-md p-2 text-left -outline-offset-2 transition-colors hover:bg-well/60"
            >
              <HabitIcon habit={habit} />
              <span className="min-w-0 grow">
                <span className="block wrap-anywhere">{habit.name}</span>
                <span className="block text-sm break-keep text-soft">
                  {isDone ? '今天的小坚持，完成了' : '按自己的节奏来'}
                </span>
              </span>
              {isDone ? (
                <span className="grid size-5.5 shrink-0 place-items-center rounded-full bg-green text-surface">
                  <Check size={14} strokeWidth={3} aria-hidden />
                </span>
              ) : (
                <ProgressRing
                  size={22}
                  radius={10}
                  strokeWidth={2}
                  progress={habitCount(habitLogs, day, habit.id) / (habit.target || 1)}
                  color="currentColor"
                  className="shrink-0 text-green [&>:first-child]:stroke-edge"
                />
              )}
            </button>
          </li>
        )
      })}
    </ul>
  )
}

export function HabitIcon({ habit }: { habit: Habit }) {
  // A stored icon name that isn't in the map, or a habit without one, gets the sprout instead of
  // breaking the row.
  const Icon = habitIconMap[habit.icon] ?? Sprout
  return (
    <span className="grid size-10 shrink-0 place-items-center rounded-full bg-accent-well text-accent">
      <Icon size={20} strokeWidth={1.7} aria-hidden />
    </span>
  )
}
