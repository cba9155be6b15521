/*
 * Draws a routine as a rounded chip that is struck through once its id is marked in the shared
 * completions. A mouse drags it through the native drag events, while a finger is handed to the
 * app's own touch handler. Depending on the props it is a small label, a plain chip or a toggle
 * button.
 */
import { useAppContext, useFeatureContext } from '../../core'
import type { TodayRoutine } from '../../routines'
import { useFingers } from './useFingers'

interface AllDayRoutineChipProps {
  routine: TodayRoutine
  /** Whether a press says that it is done. */
  isToggle?: boolean
  /** In the narrow columns of a week: too small for a finger. */
  isSmall?: boolean
}

const defaultMinutes = 15

/** One of today's routines without a time. */
export function AllDayRoutineChip({ routine, isToggle, isSmall }: AllDayRoutineChipProps) {
  const isTouched = useFingers()
  const { handleDragStart, handleDragEnd, handleMobileTaskTouchStart } = useAppContext()
  const { routineCompletions, toggleRoutineCompletion } = useFeatureContext()
  const isDone = Boolean(routineCompletions[routine.id])
  // Zero counts as missing here: a duration of 0 or undefined becomes 15, while 30 stays 30. The
  // mouse drag carries this value in a copy, so the routine itself is left unchanged.
  const duration = routine.duration || defaultMinutes
  const className = `max-w-full truncate rounded-full px-2 text-white bg-[color-mix(in_srgb,var(--color-teal-600),black_20%)] ${isSmall ? 'text-[0.625rem]/4' : 'text-xs/5'} ${isDone ? 'line-through opacity-75' : ''}`
  const byMouse = {
    draggable: !isTouched,
    onDragStart: (event: React.DragEvent) => handleDragStart({ ...routine, duration }, 'routine', event),
    onDragEnd: handleDragEnd,
  }
  // Returns before isToggle is looked at, so a small chip neither toggles nor starts a touch drag.
  if (isSmall) {
    return (
      <span className={`${className} ${isTouched ? '' : 'cursor-grab'}`} {...byMouse}>
        {routine.name}
      </span>
    )
  }

  const chip = {
    className: `${className} select-none [-webkit-touch-callout:none] ${isTouched ? 'touch-none' : 'cursor-grab'}`,
    ...byMouse,
    onTouchStart: (event: React.TouchEvent<HTMLElement>) =>
      isTouched && handleMobileTaskTouchStart(event, routine, 'routine'),
  }
  if (!isToggle) return <span {...chip}>{routine.name}</span>
  return (
    <button type="button" aria-pressed={isDone} onClick={() => toggleRoutineCompletion(routine.id)} {...chip}>
      {routine.name}
    </button>
  )
}
