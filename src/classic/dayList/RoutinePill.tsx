/*
 * Shows one routine as a pill that works as a toggle: the completions in the shared context decide
 * how it looks, and a press changes them there, so it keeps no state of its own.
 */
import { useFeatureContext } from '../../core'
import { formatDuration } from '../../lib/durationText'
import type { TodayRoutine } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'

/** One of today's routines; a press ticks it off. */
export function RoutinePill({ routine, className }: { routine: TodayRoutine; className: string }) {
  const { t } = useTranslation()
  const { routineCompletions, toggleRoutineCompletion } = useFeatureContext()
  // The completions are keyed by routine id, and a missing entry means not done.
  const isDone = Boolean(routineCompletions[routine.id])
  // A missing duration and one of 0 are treated alike: no time is shown.
  return (
    <button
      type="button"
      aria-pressed={isDone}
      onClick={() => toggleRoutineCompletion(routine.id)}
      className={`flex max-w-full items-center gap-1.5 rounded-full border border-teal-500/40 bg-teal-500/20 px-3 ${isDone ? 'line-through opacity-50' : ''} ${className}`}
    >
      <span className="truncate">{routine.name}</span>
      {routine.duration ? (
        <span className="ml-auto shrink-0 text-xs">{formatDuration(routine.duration, t)}</span>
      ) : null}
    </button>
  )
}
