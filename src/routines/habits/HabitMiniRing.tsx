import { ProgressRing } from '../../ui/ProgressRing'
import type { Habit } from './habits'
import { habitRing } from './ringLook'

/** A habit's day where there is room for little. */
export const HabitMiniRing = ({ habit, count = 0 }: { habit: Habit; count?: number }) => (
  <ProgressRing size={16} radius={5.5} strokeWidth={2} {...habitRing(habit, count)} />
)
