import { useCallback } from 'react'
import { fromSync, jsonSlice, useCommands, useSharedState } from '../../core'
import type { DayWindow } from '../../lib/dayWindow'
import {
  type DayWindowMap,
  dayWindowOf,
  mergeDayWindows,
  normalizeDayWindows,
  withDayWindow,
  withoutDayWindow,
} from './dayWindows'

export function useDayWindows() {
  const [dayWindows, setDayWindows] = useSharedState<DayWindowMap>({})
  /** The date whose window is being edited. */
  const [dayWindowMenuDate, setDayWindowMenuDate] = useSharedState<string | null>(null)
  const getDayWindow = useCallback((date: string) => dayWindowOf(dayWindows, date), [dayWindows])

  const commands = useCommands({
    setDayWindow: (date: string, { start = null, stop = null }: Partial<DayWindow>) =>
      setDayWindows(windows => withDayWindow(windows, date, { start, stop }, new Date())),
    clearDayWindow: (date: string) => setDayWindows(windows => withoutDayWindow(windows, date, new Date())),
    applyRemoteDayWindows(remote: unknown) {
      const merged = mergeDayWindows(setDayWindows.now(), remote)
      if (merged !== setDayWindows.now()) setDayWindows(fromSync(merged))
    },
  })

  return {
    dayWindows,
    getDayWindow,
    dayWindowMenuDate,
    setDayWindowMenuDate,
    ...commands,
    slices: [jsonSlice('dar-adarave-day-windows', setDayWindows, { complete: normalizeDayWindows })],
  }
}
