/*
 * Keeps everybody's day windows in one shared map and offers the part that the present reader
 * sees. Reads go through that part, while changes are made on it and then written back into the
 * whole map by withSeenWindows. What arrives from elsewhere is merged into the whole map, entry by
 * entry.
 */
import { useCallback, useMemo } from 'react'
import { fromSync, jsonSlice, useCommands, useSharedState } from '../../core'
import type { DayWindow } from '../../lib/dayWindow'
import type { NotesReader } from '../../tasks'
import {
  type DayWindowMap,
  dayWindowOf,
  mergeDayWindows,
  normalizeDayWindows,
  seenWindows,
  withDayWindow,
  withoutDayWindow,
  withSeenWindows,
} from './dayWindows'

interface DayWindowsInput {
  /** Who uses this device, where several share the planner. */
  notesReader: NotesReader
}

export function useDayWindows(input: DayWindowsInput) {
  const { notesReader } = input
  const [stored, setDayWindows] = useSharedState<DayWindowMap>({})
  /** The date whose window is being edited. */
  const [dayWindowMenuDate, setDayWindowMenuDate] = useSharedState<string | null>(null)
  // Memoized so that getDayWindow changes only along with the windows or the reader.
  const dayWindows = useMemo(() => seenWindows(stored, notesReader), [stored, notesReader])
  const getDayWindow = useCallback((date: string) => dayWindowOf(dayWindows, date), [dayWindows])

  const change = (next: (windows: DayWindowMap) => DayWindowMap) =>
    setDayWindows(windows => withSeenWindows(windows, input.notesReader, next))
  const commands = useCommands({
    // A side left out becomes null, so a caller who changes one end must pass the other too.
    setDayWindow: (date: string, { start = null, stop = null }: Partial<DayWindow>) =>
      change(windows => withDayWindow(windows, date, { start, stop }, new Date())),
    clearDayWindow: (date: string) => change(windows => withoutDayWindow(windows, date, new Date())),
    applyRemoteDayWindows(remote: unknown) {
      const merged = mergeDayWindows(setDayWindows.now(), remote)
      // The merge gives back the same map when nothing is newer, and then nothing is set.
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
