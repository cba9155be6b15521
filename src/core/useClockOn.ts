import { useMemo } from 'react'
import { dayAtNoon } from '../lib/civilDate'
import { useAppContext } from './contexts'

/** The clock for what stands on a date. Only on today does the time of day matter, and only there does it draw again. */
export function useClockOn(date: string | null | undefined): Date {
  const app = useAppContext()
  const { today } = app
  const noon = useMemo(() => dayAtNoon(today), [today])
  return date === today ? app.thisMinute : noon
}
