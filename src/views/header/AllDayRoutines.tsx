import { useAppContext, useFeatureContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { AllDayRoutineChip } from '../cards/AllDayRoutineChip'

interface AllDayRoutinesProps {
  date: string
  isToggle?: boolean
  isSmall?: boolean
}

/** Today's routines without a time. */
export function AllDayRoutines({ date, ...chip }: AllDayRoutinesProps) {
  const { currentTime } = useAppContext()
  const { routinesEnabled, todayRoutines } = useFeatureContext()
  if (!routinesEnabled || date !== toDateKey(currentTime)) return null
  return todayRoutines
    .filter(routine => routine.isAllDay)
    .map(routine => <AllDayRoutineChip key={routine.id} routine={routine} {...chip} />)
}
