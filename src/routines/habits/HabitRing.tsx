import { Check, Target, X } from 'lucide-react'
import { ProgressRing } from '../../ui/ProgressRing'
import { habitIconMap } from './habitIcons'
import type { Habit } from './habits'
import { habitRing } from './ringLook'

const badge = 'absolute -right-0.5 -bottom-0.5 rounded-full p-0.5 text-white'

/** How far a habit got on one day. */
export function HabitRing({ habit, count }: { habit: Habit; count: number }) {
  const { progress, color } = habitRing(habit, count)
  const Icon = habitIconMap[habit.icon] ?? Target
  const isOver = habit.type === 'limit' && count > habit.target
  const isDone = progress === 1 && !isOver
  return (
    <div className="grid justify-items-center">
      <div className="relative grid size-11 place-items-center">
        <ProgressRing
          size={44}
          radius={16.7}
          strokeWidth={3}
          progress={progress}
          color={color}
          className="absolute inset-0"
        />
        <Icon
          size={18}
          className={isDone ? 'text-green' : 'text-soft'}
          style={{ color: isDone || !progress ? undefined : color }}
        />
        {isDone && <Check size={14} strokeWidth={3} className={`${badge} bg-green-600`} />}
        {isOver && <X size={14} strokeWidth={3} className={`${badge} bg-red-600`} />}
      </div>
      <span className="text-xs text-soft">
        {count}/{habit.target}
      </span>
    </div>
  )
}
