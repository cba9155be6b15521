import type { Habit } from './habits'

// How a habit's count looks as a ring.

const blue = '#3b82f6'

/** The names that a habit's colour can have, in the order of the habit form. */
export const habitColorPalette: Record<string, string> = {
  blue,
  green: '#22c55e',
  red: '#ef4444',
  amber: '#f59e0b',
  purple: '#a855f7',
  pink: '#ec4899',
  cyan: '#06b6d4',
  orange: '#f97316',
}

export const habitColor = (habit: Pick<Habit, 'color'>) => habitColorPalette[habit.color] ?? blue

interface HabitRing {
  /** How much of the ring is filled, from 0 to 1. */
  progress: number
  color: string
}

export function habitRing(habit: Habit, count: number): HabitRing {
  const { type, target } = habit
  if (type === 'limit') return { progress: 1, color: count <= target ? '#22c55e' : '#ef4444' }
  return { progress: target > 0 ? Math.min(1, count / target) : 0, color: habitColor(habit) }
}
