/*
 * Reads the device's calendar events for the dates on screen and for the lasting ones, and lays
 * them among the tasks. Both reads end in `show`, which turns the days into tasks under the
 * present filter, caches them and puts them in place of what those days held. `reload` reads
 * nothing itself: it raises a shared key on which both loading effects depend. Until the window is
 * seen, the data loaded and the calendars known, both date lists are empty and `load` returns at
 * once.
 */
import { useEffect, useState } from 'react'
import { fromSync, onForeground, type SharedSetter, useCommands, useSharedState } from '../../core'
import { desktopBridge } from '../../platform/bridges'
import { isTrayWindow } from '../../platform/trayWindow'
import type { Task } from '../../tasks'
import { emptyProjectionCache, loadProjectionCache, saveProjectionCache, writeProjectionDays } from '../projection'
import { datesOnScreen, lastingDates, type ShownDays } from './datesToLoad'
import { type DeviceDays, nativeEventsToTasks, withDeviceItems } from './deviceItems'
import { datesMovedFrom, readDeviceOverrides } from './deviceOverrides'
import { readDeviceDays } from './readDevice'
import { useDeviceCalendars } from './useDeviceCalendars'
import { useDeviceEventEditor } from './useDeviceEventEditor'

export interface DeviceEventsInput extends ShownDays {
  dataLoaded: boolean
  calendarFilter: string[]
  setCalendarFilter: SharedSetter<string[]>
  setTasks: SharedSetter<Task[]>
}

const datesPerTurn = 7
const freshMs = 5 * 60_000
const none: string[] = []

/** The tray's window lies hidden most of the day, and loads nothing then. */
function useIsSeen() {
  const [isSeen, setIsSeen] = useState(() => !isTrayWindow())
  useEffect(() => (isTrayWindow() ? desktopBridge()?.onTrayVisibility?.(setIsSeen) : undefined), [])
  return isSeen
}

/** Where the device has calendars of its own, their events stand among the tasks. Nothing of them is stored. */
export function useDeviceEvents(input: DeviceEventsInput) {
  const { dataLoaded, calendarFilter, setCalendarFilter, setTasks } = input
  const { areCalendarsKnown, noteCalendarsIn, ...calendars } = useDeviceCalendars(setCalendarFilter)
  /** Raised to have everything read again. */
  const [nativeCalendarKey, setNativeCalendarKey] = useSharedState(0)
  // One mutable record for the life of the component, so writing to it draws nothing anew.
  // `filter` is null until a first read has been shown.
  const [last] = useState({ read: 0, filter: null as string[] | null })
  const isActive = useIsSeen() && dataLoaded && areCalendarsKnown
  const onScreen = isActive ? datesOnScreen(input) : none
  const lasting = isActive ? lastingDates(input) : none

  const { load, reload } = useCommands({
    load(dates: string[]) {
      if (dates.length === 0) return
      const all = [...dates, ...datesMovedFrom(dates, readDeviceOverrides())]
      // Parts of a read are passed over, and only the whole is shown.
      return readDeviceDays(all, datesPerTurn, (days, isWhole) => isWhole && show(days))
    },
    reload: () => setNativeCalendarKey(key => key + 1),
  })

  function show(days: DeviceDays) {
    last.read = Date.now()
    noteCalendarsIn(days)
    // The present filter, not that of the render in which the read began.
    const filter = setCalendarFilter.now()
    const items = nativeEventsToTasks(days, filter, readDeviceOverrides())
    // The other days may hold events of a calendar that is hidden now.
    const told = last.filter && last.filter !== filter ? emptyProjectionCache : loadProjectionCache()
    // Set only after the comparison above, which goes by identity: a new array with equal entries
    // empties the cache too.
    last.filter = filter
    saveProjectionCache(writeProjectionDays(told, [...days.keys()], items, { now: new Date() }))
    const wanted = new Set([...onScreen, ...lasting])
    setTasks(tasks => {
      const shown = withDeviceItems(tasks, items, { dates: days, isWanted: date => wanted.has(date) })
      return shown === tasks ? tasks : fromSync(shown)
    })
  }

  // The device tells local times: in another time zone, they are others.
  const reasons = [load, calendarFilter, nativeCalendarKey, new Date().getTimezoneOffset()]
  // The dates are compared as joined text, since a new array with the same dates would start
  // another read.
  useEffect(() => load(onScreen), [onScreen.join(), ...reasons])
  useEffect(() => load(lasting), [lasting.join(), ...reasons])
  useEffect(
    () =>
      onForeground(() => {
        // Coming back four minutes after the last showing reads nothing, after five it does.
        // `last.read` starts at 0, which counts as stale.
        if (Date.now() - last.read >= freshMs) reload()
      }),
    [last, reload],
  )
  return { ...calendars, ...useDeviceEventEditor({ setTasks, reload }) }
}
