/*
 * Shows today's routines as chips that can be marked done or given a start time. One time picker
 * serves the whole row: a chip asks for it through pickTime, the row remembers that routine, and
 * the chosen time goes to scheduleRoutineAt with the routine's id. Completion takes the shorter
 * way, from the chip straight to the feature context.
 */
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { TimePickerDialog } from '../../editing'
import { type RoutineItem, routinesForDate } from '../../lib/routineItems'
import { useLongPress } from '../../ui/useLongPress'
import { useTranslation } from '../../ui/useTranslation'

/** Today's routines. */
export function ScheduleRoutineChips() {
  const { today, isTablet, use24HourClock } = useAppContext()
  const { routinesEnabled, todayRoutines, routinesDate, routineCompletions, scheduleRoutineAt } = useFeatureContext()
  // The routine whose time is being picked, or null while the picker is closed. Its start time
  // gives the picker's value, with 09:00 for a routine that has none.
  const [timed, setTimed] = useState<RoutineItem | null>(null)
  const routines = routinesForDate({ todayRoutines, routinesDate, routineCompletions }, today)
  // The hooks have to stay above this return, as React needs the same ones in the same order on
  // each render.
  if (!routinesEnabled || !routines.length) return null
  return (
    <div className="flex flex-wrap gap-2">
      {routines.map(routine => (
        <RoutineChip key={routine.id} routine={routine} pickTime={() => setTimed(routine)} />
      ))}
      {timed && (
        <TimePickerDialog
          value={timed.startTime ?? '09:00'}
          onChange={time => scheduleRoutineAt(timed.id, time)}
          onClose={() => setTimed(null)}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </div>
  )
}

function RoutineChip({ routine, pickTime }: { routine: RoutineItem; pickTime(): void }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { toggleRoutineCompletion } = useFeatureContext()
  const { id, name, startTime, completed } = routine
  // Both actions go through this hook, and the button takes its handlers by spreading them. A
  // separate onClick for the toggle would bypass that.
  const press = useLongPress(() => toggleRoutineCompletion(id), pickTime)
  return (
    <button
      type="button"
      title={t('sched.routineTapHint')}
      aria-pressed={completed}
      className={`min-h-8 max-w-full truncate rounded-full border border-teal-500 bg-teal-500/15 px-3 text-sm select-none hover:bg-teal-500/25 pointer-coarse:min-h-touch ${completed ? 'line-through opacity-75' : ''}`}
      {...press}
    >
      {startTime && `${formatTime(startTime)} · `}
      {name}
    </button>
  )
}
