/*
 * Lists the habits that aren't archived, each as a button with its weekdays and target. The dialog
 * decides by its argument: opened with a habit it gets that record to work on, opened from the
 * panel's head it gets none, for a new one. Nothing is changed here directly.
 */
import { Plus } from 'lucide-react'
import { useFeatureContext } from '../../core'
import type { Habit } from '../../routines'
import { Button } from '../../ui/Button'
import { Panel } from '../Panel'
import { HabitIcon } from '../ShellHabitList'
import { shellWeekdays } from '../shellRecords'
import { useShell } from '../useShell'

/**
 * Filters the fixed weekday table instead of mapping the habit's own days, so the order is Monday
 * first however the days are stored: [0, 3, 1] gives 一、三、日. Missing days count as an empty list
 * and give an empty text.
 */
const daysOf = ({ scheduledDays = [] }: Habit) =>
  shellWeekdays
    .filter(({ day }) => scheduledDays.includes(day))
    .map(({ label }) => label)
    .join('、')

/** All habits that the user keeps, to be changed. */
export function YearHabits() {
  const { habits } = useFeatureContext()
  const { openDialog } = useShell()
  // The hint for an empty list depends on this filtered list, so it also shows when all habits are
  // archived.
  const kept = habits.filter(habit => !habit.archived)
  return (
    <Panel
      title="我的习惯"
      end={
        <Button className="shrink-0" onClick={() => openDialog({ type: 'habit' })}>
          <Plus size={18} aria-hidden />
          添加习惯
        </Button>
      }
    >
      {kept.length === 0 && <p className="py-6 text-center text-soft">从一个愿意重复的小动作开始。</p>}
      <ul className="-mx-2 grid grid-cols-1 sm:grid-cols-2">
        {kept.map(habit => (
          <li key={habit.id} data-row>
            <button
              type="button"
              onClick={() => openDialog({ type: 'habit', habit })}
              className="flex w-full items-center gap-3 rounded-md p-2 text-left leading-normal -outline-offset-2 transition-colors hover:bg-well/60"
            >
              <HabitIcon habit={habit} />
              <span className="min-w-0">
                <span className="block wrap-anywhere">{habit.name}</span>
                <span className="block text-sm text-soft">
                  周{daysOf(habit)} · 目标 {habit.target || 1} 次
                </span>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </Panel>
  )
}
