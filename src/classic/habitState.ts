import { type Habit, habitColor, habitRing } from '../routines'

/** Grey until something is done. */
const habitRingColor = (habit: Habit, count: number) =>
  habit.type !== 'limit' && count === 0 ? '#d1d5db' : habitRing(habit, count).color

/** What the shells show of a habit outside the page. */
export const habitState = (habit: Habit, count: number) => ({
  id: habit.id,
  name: habit.name,
  colorHex: habitColor(habit),
  ringColorHex: habitRingColor(habit, count),
  count,
  target: habit.target,
  type: habit.type ?? 'doMore',
})
