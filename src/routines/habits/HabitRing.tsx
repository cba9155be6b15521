/*
 * Draws a habit's icon inside a ring that shows the day's progress, with or without the figures
 * below. habitRing gives progress and colour; the badge is decided here: a check when done, a
 * cross above a ceiling.
 */
import { Check, Target, X } from 'lucide-react'
import { ProgressRing } from '../../ui/ProgressRing'
import { habitIconMap } from './habitIcons'
import type { Habit } from './habits'
import { habitRing } from './ringLook'

interface HabitRingProps {
  habit: Habit
  count: number
}

const badge = 'absolute -right-0.5 -bottom-0.5 rounded-full p-0.5 text-white'

/** How far a habit got on one day. */
export const HabitRing = ({ habit, count }: HabitRingProps) => (
  <div className="grid justify-items-center">
    <HabitFace habit={habit} count={count} size={44} />
    <span className="text-xs text-soft">
      {count}/{habit.target}
    </span>
  </div>
)

/** The same without figures. `size`: in pixels. */
export function HabitFace({ habit, count, size }: HabitRingProps & { size: number }) {
  const { progress, color } = habitRing(habit, count)
  const Icon = habitIconMap[habit.icon] ?? Target
  // With a ceiling of 2, a count of 2 is not over and 3 is. A goal that is passed does not count
  // as over.
  const isOver = habit.type === 'limit' && count > habit.target
  // Leaves out isOver so that check and cross do not show together.
  const isDone = progress === 1 && !isOver
  // An inline colour would beat the class, so it is undefined when the habit is done or has no
  // progress; then text-green or text-soft decides.
  return (
    <div className="relative grid place-items-center" style={{ width: size, height: size }}>
      <ProgressRing
        size={size}
        radius={size * 0.38}
        strokeWidth={3}
        progress={progress}
        color={color}
        className="absolute inset-0 each:transition-[stroke-dasharray] each:duration-300 motion-reduce:each:transition-none"
      />
      <Icon
        size={Math.round(size * 0.4)}
        className={isDone ? 'text-green' : 'text-soft'}
        style={{ color: isDone || !progress ? undefined : color }}
      />
      {isDone && <Check size={14} strokeWidth={3} className={`${badge} bg-green-600`} />}
      {isOver && <X size={14} strokeWidth={3} className={`${badge} bg-red-600`} />}
    </div>
  )
}
