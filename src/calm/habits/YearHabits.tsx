/*
 * Lists the active habits with their weekdays and targets as the place from which they are edited.
 * Each row opens the habit dialog with its habit, whereas the button in the panel's head opens the
 * same dialog without one, which makes it a form for a new habit.
 */
import { Leaf, Plus } from 'lucide-react'
import { useFeatureContext } from '../../core'
import type { Habit } from '../../routines'
import { Button } from '../../ui/Button'
import { shellWeekdays } from '../calmRecords'
import { EmptyState } from '../controls/EmptyState'
import { Panel } from '../controls/Panel'
import { useCalm } from '../useCalm'
import { HabitIcon } from './ShellHabitList'

/**
 * Filters the weekday table rather than the habit's own list, so the text follows the table's
 * order: [3, 1] and [1, 3] read the same. A habit without scheduled days gives an empty text. The
 * row puts the word for week in front once, for all labels together.
 */
const daysOf = ({ scheduledDays = [] }: Habit) =>
  shellWeekdays
    .filter(({ day }) => scheduledDays.includes(day))
    .map(({ label }) => label)
    .join('、')

/** All habits that the user keeps, to be changed. */
export function YearHabits() {
  // With none left, the hint is shown and the list stays in place, empty.
  const { activeHabits: kept } = useFeatureContext()
  const { openDialog } = useCalm()
  return (
    <Panel
      title="我的习惯"
      end={
        <Button look="primary" className="-my-2 shrink-0" onClick={() => openDialog({ type: 'habit' })}>
          <Plus size={18} aria-hidden />
          添加习惯
        </Button>
      }
    >
      {kept.length === 0 && <EmptyState icon={Leaf}>从一个愿意重复的小动作开始。</EmptyState>}
      <ul className="-mx-2 grid grid-cols-1 lg:grid-cols-2">
        {kept.map(habit => (
          <li key={habit.id} data-row>
            <button
              type="button"
              onClick={() => openDialog({ type: 'habit', habit })}
              className="flex w-full items-center gap-3 rounded-md p-2 text-left -outline-offset-2 transition-colors hover:bg-well/60"
            >
              <HabitIcon habit={habit} />
              <span className="min-w-0">
                <span className="block wrap-anywhere">{habit.name}</span>
                <span className="block text-sm text-soft">
                  周{daysOf(habit)}&nbsp;· <span className="whitespace-nowrap">目标 {habit.target || 1} 次</span>
                </span>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </Panel>
  )
}
