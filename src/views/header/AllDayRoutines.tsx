/*
 * Turns the all-day routines into chips for one day's cell, and hands the caller's look options on
 * to each chip.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { AllDayRoutineChip } from '../cards/AllDayRoutineChip'

interface AllDayRoutinesProps {
  date: string
  isToggle?: boolean
  isSmall?: boolean
}

/** Today's routines without a time. */
export function AllDayRoutines({ date, ...chip }: AllDayRoutinesProps) {
  const { today } = useAppContext()
  const { routinesEnabled, todayRoutines } = useFeatureContext()
  // The list holds today's routines alone, so other dates get none.
  if (!routinesEnabled || date !== today) return null
  return todayRoutines
    .filter(routine => routine.isAllDay)
    .map(routine => <AllDayRoutineChip key={routine.id} routine={routine} {...chip} />)
}
