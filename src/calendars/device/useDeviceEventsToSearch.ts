/*
 * Reads the device's events over the searched dates and hands out the list as it grows, turn by
 * turn. Where the device has no calendars the list stays empty.
 */
import { useEffect, useState } from 'react'
import { useAppContext } from '../../core'
import { hasDeviceCalendars } from '../../platform/bridges'
import type { Task } from '../../tasks'
import { searchedDates } from './datesToLoad'
import { closestOfEach, nativeEventsToTasks } from './deviceItems'
import { readDeviceOverrides } from './deviceOverrides'
import { readDeviceDays } from './readDevice'

const datesPerTurn = 30
const none: Task[] = []

/** The events of the device's calendars for an open search, as they are being read. */
export function useDeviceEventsToSearch(): Task[] {
  const { today, calendarFilter } = useAppContext()
  const [events, setEvents] = useState(none)
  useEffect(() => {
    if (!hasDeviceCalendars()) return
    // Read once per run, so that all its turns go by the same overrides.
    const overrides = readDeviceOverrides()
    return readDeviceDays(searchedDates(today), datesPerTurn, days =>
      setEvents(closestOfEach(nativeEventsToTasks(days, calendarFilter, overrides), today)),
    )
  }, [today, calendarFilter])
  return events
}
